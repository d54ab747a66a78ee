/*
 * Feeds broken rows to the tables and checks the reason that they are refused with, so that
 * whoever writes data learns what to change. Small rows go through problemOf, which returns the
 * text of the error, or "nothing". Where a check spans several tables, a TestRows object first
 * puts other rows into one table, and the table that depends on it is loaded afterwards, in some
 * tests from an empty text. The last tests look at files: those that are missing, those that no
 * table reads, and the folder that they are found in.
 */
#include "global/Arena.hpp"
#include "global/BagCount.hpp"
#include "settings/Activity/Copies.hpp"
#include "settings/Activity/DailyActivity.hpp"
#include "settings/Activity/Gifts.hpp"
#include "settings/Activity/Title.hpp"
#include "settings/Activity/Tower.hpp"
#include "settings/Host/FilterWord.hpp"
#include "settings/Host/KongfuBreaks.hpp"
#include "settings/Host/Npc.hpp"
#include "settings/Host/OpResult.hpp"
#include "settings/Host/Shop.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/Needle.hpp"
#include "settings/Item/TierBox.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/Art.hpp"
#include "settings/Kongfu/Buffer.hpp"
#include "settings/Kongfu/MoveSchedule.hpp"
#include "settings/Kongfu/Plaster.hpp"
#include "settings/Kongfu/Skill.hpp"
#include "settings/Player/Acupoint.hpp"
#include "settings/Player/MenPai.hpp"
#include "settings/Player/MenPaiKongfu.hpp"
#include "settings/Player/Meridian.hpp"
#include "settings/Player/YueliLv.hpp"
#include "settings/Scene/Event.hpp"
#include "settings/Scene/Monster.hpp"
#include "settings/Scene/Price.hpp"
#include "settings/Scene/Scene.hpp"
#include "settings/Shop/SummonType.hpp"
#include "settings/Story/Chapter.hpp"
#include "settings/Story/Mark.hpp"
#include "support/problem_of.hpp"
#include "support/test_layer.hpp"

#include <boost/json/value.hpp>
#include <gtest/gtest.h>

namespace kx::settings {
namespace {

// Each case names a table, the text of its rows and the message. The valid rows, with "nothing" as
// message, mark the limits of a check: itemRate may be 0 but not left out, and word may contain %[
// but not a bare set of Chinese characters.
TEST(Mistakes, AreReportedWithTheirReason) {
  const test::TestLayer layer;
  // A Chinese character has several bytes in UTF-8. A set that is matched byte by byte, such as
  // [管理], would fit pieces of other characters too, and a single . would fit whatever stands
  // there.
  constexpr const char* kMatchesOthers =
      "word matches characters that it doesn't contain. Put a % before special characters, and write a row for each "
      "Chinese character of a set";
  // In a pattern, G-M means an optional G before M, so it would match every text with an M, and V+
  // finds nothing that V doesn't. G%-M passes, because the % makes the hyphen an ordinary
  // character, and [Qq-]+ passes, because its sign follows a set.
  constexpr const char* kOptional =
      "the character before *, - or ? is optional, and a final + has no effect. Put a % before special characters. For "
      "an optional character, write two rows, or if it is a Latin letter, put it in brackets: http[s]?://";
  const struct {
    // A pointer to the instance of problemOf for one table, so that a single list can hold the
    // cases of all of them.
    std::string (*problemOf)(const std::string& row);
    const char* row;
    // A string rather than a pointer, because one of the messages is formatted at run time from
    // InitBagCount and needs an owner for as long as the cases are used.
    std::string problem;
  } cases[] = {
      {&problemOf<Shop>, R"({"id":1,"shopType":"Fight","itemId":64010,"price":5})", "nothing"},
      {&problemOf<Shop>, R"({"id":1,"shopType":"Fight","itemId":64010})", "price is missing"},
      {&problemOf<Shop>, R"({"id":1,"shopType":"Fight","itemId":64010,"price":-5})", "price: must be positive, not -5"},
      {&problemOf<SummonType>, R"({"id":1,"title":"甲","desc":"乙","specialTimes":5,"oneMoney":5})",
       "set oneMoney and tenMoney, or oneRmb and tenRmb"},
      {&problemOf<SummonType>, R"({"id":4,"title":"甲","desc":"乙","specialTimes":5,"oneRmb":5,"tenRmb":45})",
       "GameSet::SummonPseudoRandomLimit.pseudoRandom has no entry for this kind"},
      {&problemOf<SummonType>,
       R"({"id":3,"title":"甲","desc":"《%s》","specialTimes":5,"oneRmb":5,"tenRmb":45,"kongfuId":[1001]})",
       "no book in Item teaches kung fu 1001"},
      {&problemOf<MoveSchedule>, R"({"id":1,"position":1,"needMoney":0,"needInfo":[{"id":64010}]})",
       "needInfo[1]: num is missing"},
      {&problemOf<MoveSchedule>, R"({"id":1,"position":1,"needLv":0,"needMoney":0,"needInfo":[{"id":64010,"num":0}]})",
       "needInfo[1]: num can't be 0"},
      {&problemOf<Item>,
       R"({"id":1,"class":"Equip","equipPoint":"Coat","limitLv":1,"maxCount":1,"attrs":{"Def":{"min":34,"max":30}}})",
       "attrs[Def]: min is above max"},
      {&problemOf<Item>,
       R"({"id":9530,"class":"Broken","produceId":5})" "\n"
       R"({"id":5,"class":"Equip","equipPoint":"Forge","limitLv":1,"maxCount":1})", "icon is missing"},
      {&problemOf<Item>, R"({"id":1,"class":"Equip","equipPoint":"Coat","limitLv":1})",
       "maxCount must be 1 for equipment"},
      {&problemOf<Item>, R"({"id":0,"class":"Prop"})", "id must be positive"},
      {&problemOf<Item>, R"({"id":1,"class":"Kongfu"})", "a book needs kongfuId"},
      {&problemOf<Item>, R"({"id":1,"class":"Broken","produceId":64010,"needNum":0})", "needNum must be positive"},
      {&problemOf<Item>, R"({"id":1,"class":"Prop","params":["5"]})", "params need a scriptId"},
      {&problemOf<Item>, R"({"id":1,"class":"Prop","scriptId":999,"params":["5"]})",
       "params: script 999 takes none, or params.hpp lists no struct for them"},
      {&problemOf<Price>, R"({"id":1,"numRate":{"1":-3}})", "numRate[1]: -3 is negative"},
      {&problemOf<Price>, R"({"id":1,"numRate":[1],"itemInfo":[{"id":64010,"rate":-3}]})",
       "itemInfo[1].rate: must be positive, not -3"},
      {&problemOf<Price>, R"({"id":1,"itemInfo":[{"id":64010,"rate":3}]})",
       "numRate, the number of items drawn, is missing"},
      {&problemOf<Chapter>, R"({"id":181,"npc":[1]})", "the id must be 1 to 180, or 1001 to 1180 for an elite level"},
      {&problemOf<Chapter>, R"({"id":1,"npcs":[1]})", "unknown field \"npcs\""},
      {&problemOf<Chapter>, R"({"id":1,"name":"甲"})", "npc must list one opponent"},
      {&problemOf<Chapter>, R"({"id":1,"name":"甲","npc":[1],"battleMap":1})", "fight or battleMap is missing"},
      {&problemOf<Npc>, R"({"id":1,"name":"甲","kongfu":[{}]})", "kongfu[1]: kongfuId is missing"},
      {&problemOf<Copies>, R"({"id":1,"name":"甲","batNpc":1,"battleMap":22,"pricesId":1,"smpLv":8})",
       "battleMap: FightMap.list has no row 22"},
      {&problemOf<Item>, R"({"id":1,"name":"甲","class":"Prop","originInfo":[{"param1":5,"param2":-1}]})", "nothing"},
      // Fields that are computed
      {&problemOf<Chapter>, R"({"id":1,"npc":[1],"price":5})", "price is computed: leave it out"},
      {&problemOf<Chapter>, R"({"id":1001,"npc":[1]})",
       "desc, npc, times, energy and firstEnergy of an elite level are computed: leave them out"},
      {&problemOf<Npc>, R"({"id":1,"name":"甲","power":5000,"strength":120})",
       "strength and eliteStrength only count in the story: change power instead"},
      {&problemOf<Npc>, R"({"id":700001,"name":"甲","power":5000})",
       "power follows from the id in the arena: leave out power, strength and eliteStrength"},
      {&problemOf<Npc>, R"({"id":1,"name":"甲","strength":0})", "strength: must be positive, not 0"},
      {&problemOf<Item>, R"({"id":1,"class":"Kongfu","kongfuId":1160361,"quality":"Blue"})",
       "quality follows from what it teaches or composes: leave it out"},
      {&problemOf<Scene>, R"({"id":1004,"name":"甲","desc":"乙","dropList":[9512140]})",
       "a holiday scene has no cast and no dropList"},
      {&problemOf<Scenario>, R"({"id":1,"opening":"甲","endingsOf":1,"endings":[{"type":"Won","text":"乙"}]})",
       "set endings or endingsOf, not both"},
      // Lists of the wrong size
      {&problemOf<Scene>, R"({"id":101,"name":"甲","desc":"乙","dropList":[1,2,3,4,5]})",
       "dropList: expected at most 4 entries"},
      {&problemOf<Scene>, R"({"id":101,"name":"甲","desc":"乙","cast":["丙"]})", "cast must have 6 names"},
      {&problemOf<Scene>, R"({"id":602,"name":"甲","desc":"乙","cast":["丙","丁","戊","己","庚","辛"]})",
       "drop is missing: it is computed for tiers 1 to 5 only"},
      {&problemOf<DailyActivity>, R"({"id":1,"battleNum":5,"copiesList":[31,998]})",
       "copiesList: 32 must follow, not 998"},
      {&problemOf<Cast>, R"({"id":1,"encounters":["甲"]})", "encounters is empty or incomplete"},
      {&problemOf<Event>, R"({"id":2001,"text":"甲","text2":"乙","desc":"丙","dropList":[[1,2,3]]})",
       "dropList needs 3 items for each tier"},
      {&problemOf<Chapter>, R"({"id":1,"family":"甲"})", "unknown field \"family\""},
      {&problemOf<Acupoint>, R"({"id":203,"name":"甲","meridianId":1,"type":1,"needItemNum":5})",
       "the id must begin with meridianId"},
      {&problemOf<Title>,
       R"({"titleId":1,"titleLv":1,"name":"甲","conditionDesc":"乙",)"
       R"("activateType":"Active","conditionId":"AllPractice","needVal1":4,"buffId1":2000003})",
       "needVal2, the level of all practices, is missing"},
      // Missing prices
      {&problemOf<MoveSchedule>,
       R"({"id":1,"position":1,"needLv":20,"needMoney":0,"needInfo":[{"id":64010,"num":1}],"rate":150})",
       "needMoney must be positive: the move has a rate"},
      {&problemOf<Acupoint>, R"({"id":201,"name":"甲","meridianId":2,"type":1,"needItemNum":0})",
       "needItemNum must be positive: only acupoint 101 is free"},
      {&problemOf<Copies>, R"({"id":1,"name":"甲","batNpc":1,"battleMap":1,"pricesId":101,"smpLv":0})",
       "smpLv must be positive: the reward includes experience"},
      {&problemOf<Copies>,
       R"({"id":1,"name":"甲","batNpc":1,"battleMap":1,"pricesId":1,"smpLv":8,"openValue":3})",
       "openTerm and openValue must be set together"},
      // Periods that never begin
      {&problemOf<SummonType>,
       R"({"id":1,"title":"甲","desc":"乙","oneRmb":5,"tenRmb":45,"specialTimes":5,)"
       R"("startTime":1443628800,"endTime":1443628800})",
       "the end time must be after the start time"},
      {&problemOf<SummonType>,
       R"({"id":1,"title":"甲","desc":"乙","oneRmb":5,"tenRmb":45,"specialTimes":5,"startTime":1443628800000})",
       "times are in seconds since 1970: 1443628800 is 2015-10-01 in China"},
      {&problemOf<DailyActivity>, R"({"id":1,"battleNum":5,"copiesList":[1],"openTime":1443628800})",
       "openTime and closeTime must be set together"},
      {&problemOf<DailyActivity>,
       R"({"id":1,"battleNum":5,"copiesList":[1],"openTime":1443628800000,"closeTime":1444233599000})",
       "times are in seconds since 1970: 1443628800 is 2015-10-01 in China"},
      {&problemOf<DailyActivity>, R"({"id":1,"battleNum":5,"copiesList":[1],"openTime":20261221,"closeTime":20261231})",
       "times are in seconds since 1970: 1443628800 is 2015-10-01 in China"},
      {&problemOf<DailyActivity>, R"({"id":1,"battleNum":5,"copiesList":[1],"specialOpenTime":1443628800})",
       "the end time must be after the start time"},
      {&problemOf<DailyActivity>, R"({"id":1,"battleNum":5,"copiesList":[1],"specialNum":6})",
       "specialOpenTime, specialCloseTime and specialNum must be set together"},
      {&problemOf<Copies>,
       R"({"id":1,"name":"甲","batNpc":1,"battleMap":1,"pricesId":1,"smpLv":8,"specialCloseTime":1443628800})",
       "the start time is missing"},
      // What players would miss: items, currency, names and bonuses
      {&problemOf<Price>, R"({"id":1,"numRate":[1],"itemInfo":[{"id":64010,"rate":3}]})",
       "itemRate, the chance of getting items, is missing"},
      {&problemOf<Price>, R"({"id":1,"itemRate":0,"numRate":[1],"itemInfo":[{"id":64010,"rate":3}]})", "nothing"},
      {&problemOf<Price>, R"({"id":1,"numRate":{"1000":1}})",
       fmt::format("numRate: the numbers must be from 1 to {}, not 1000", global::BagCount::InitBagCount)},
      {&problemOf<Sign>, R"({"month":1,"day":1,"count":1,"rmb":50})",
       "rmb can only be 100, and money 101: the amount is count"},
      {&problemOf<FightGift>,
       R"({"id":1,"needFight":5,"item":[{"typeId":64010,"count":1},{"typeId":64010,"count":2}]})",
       "item: 64010 is listed twice"},
      {&problemOf<Item>, R"({"id":1,"class":"Prop"})", "name is missing"},
      {&problemOf<Item>, R"({"id":1,"name":"甲","class":"Equip","equipPoint":"Weapon","limitLv":1,"maxCount":1})",
       "a weapon needs weaponType, and only a weapon can have it"},
      {&problemOf<Item>,
       R"({"id":1,"name":"甲","class":"Equip","equipPoint":"Coat","limitLv":1,"maxCount":1,"attrs":{"Def":5}})",
       "equipment that can be worn needs attrs and addAttrNumRate"},
      {&problemOf<Chapter>, R"({"id":1,"npc":[1]})", "name is missing"},
      {&problemOf<Item>, R"({"id":1,"class":"Equip","addAttrNumRate":{"7":100}})",
       "addAttrNumRate: the numbers must be from 0 to 6, not 7"},
      {&problemOf<DengfengtowerActivity>,
       R"({"id":1,"name":"甲","text":"乙","dropText":"丙","battleNum":10,"copiesList":[1,7]})",
       "copiesList must list chambers from 1 to 6 in ascending order"},
      {&problemOf<DengfengtowerActivity>,
       R"({"id":1,"name":"甲","text":"乙","dropText":"丙","battleNum":10,"copiesList":[2,2]})",
       "copiesList must list chambers from 1 to 6 in ascending order"},
      // References without a row, and invalid codes
      {&problemOf<EventNpc>, R"({"sceneId":7777,"type":6,"info":{"1":{"priceId":500,"name":"甲"}}})",
       "sceneId: Scene has no row 7777"},
      {&problemOf<Acupoint>, R"({"id":201,"name":"甲","meridianId":2,"type":7,"needItemNum":5})",
       "type: must be at most 6, not 7"},
      {&problemOf<KongfuBreaks>, R"({"attrType":"Hand","each":[9548100],"inTurn":[9548200]})",
       "9548200 is no white break item"},
      {&problemOf<Item>, R"({"id":1,"class":"Broken","produceId":7777})", "produceId: Item has no row 7777"},
      {&problemOf<Item>, R"({"id":1,"name":"甲","class":"Prop","originInfo":[{"type":"Sence","param1":7777}]})",
       "originInfo: Scene has no row 7777"},
      {&problemOf<Item>, R"({"id":1,"class":"Kongfu","kongfuId":1160361,"need":[{"needId":7777,"needLv":5}]})",
       "need: Kongfu has no row 7777"},
      {&problemOf<FightGift>, R"({"id":1,"needFight":5,"item":[{"typeId":7777,"count":1}]})",
       "item: Item has no row 7777"},
      {&problemOf<Plaster>, R"({"id":1,"desc":"甲","bufferType":"StateDef","attrOne":22})",
       "attrOne or attrTwo is no valid code for this bufferType"},
      {&problemOf<Plaster>, R"({"id":1,"desc":"甲","bufferType":"ExMenpai","attrOne":2})",
       "attrOne or attrTwo is no valid code for this bufferType"},
      {&problemOf<Plaster>, R"({"id":1,"desc":"甲","bufferType":"ExMenpai","attrOne":11,"attrTwo":1})",
       "attrOne: MenPai has no row 11"},
      // What would lock out every new player
      {&problemOf<FilterWord>, R"({"list":"PlayerNameLimit","word":""})", "word matches every text"},
      {&problemOf<FilterWord>, R"({"list":"PlayerNameLimit","word":"%a*"})", "word matches every text"},
      {&problemOf<FilterWord>, R"({"list":"PlayerNameLimit","word":"."})", kMatchesOthers},
      {&problemOf<FilterWord>, R"({"list":"PlayerNameLimit","word":"[管理]"})", kMatchesOthers},
      {&problemOf<FilterWord>, R"({"list":"PlayerNameLimit","word":"[微威]信"})", kMatchesOthers},
      {&problemOf<FilterWord>, R"({"list":"PlayerNameLimit","word":"%[管理%]"})", "nothing"},
      {&problemOf<FilterWord>, R"({"list":"PlayerNameLimit","word":"[Gg]M","standsAlone":true})",
       "standsAlone has no effect on a word with special characters"},
      {&problemOf<FilterWord>, R"({"list":"PlayerNameLimit","word":"\uFE0F"})", "word matches every text"},
      {&problemOf<FilterWord>, R"({"list":"PlayerNameLimit","word":"G-M"})", kOptional},
      {&problemOf<FilterWord>, R"({"list":"PlayerNameLimit","word":"代练*"})", kOptional},
      {&problemOf<FilterWord>, R"({"list":"PlayerNameLimit","word":"V+"})", kOptional},
      {&problemOf<FilterWord>, R"({"list":"PlayerNameLimit","word":"https?://"})", kOptional},
      {&problemOf<FilterWord>, R"({"list":"PlayerNameLimit","word":"http[s]?://"})", "nothing"},
      {&problemOf<FilterWord>, R"({"list":"PlayerNameLimit","word":"G%-M"})", "nothing"},
      {&problemOf<FilterWord>, R"({"list":"PlayerNameLimit","word":"[Qq-]+%d*群[0-9]?.?号"})", "nothing"},
      // What no player could ever reach
      {&problemOf<MenPaiKongfu>,
       R"({"class":1,"position":1,"kongfuId":1161120,"studyLv":2,"befKongufId":1161110,"befKongufLv":121})",
       "befKongufLv: must be at most 120, not 121"},
      {&problemOf<MenPaiKongfu>,
       R"({"class":1,"position":1,"kongfuId":1161120,"studyLv":2,"befKongufId":1161120,"befKongufLv":40})",
       "befKongufId must be a kung fu that the sect teaches before this one"},
      {&problemOf<MoveSchedule>,
       R"({"id":1,"position":1,"needLv":121,"needMoney":0,"needInfo":[{"id":64010,"num":1}]})",
       "needLv must be at most 120"},
      {&problemOf<MoveSchedule>, R"({"id":1,"position":6,"needLv":90,"needMoney":0,"needInfo":[{"id":64010,"num":1}]})",
       "position must be at most 5: a kung fu has no more moves"},
      {&problemOf<Event>,
       R"({"id":1001,"desc":"甲","results":[{"id":1,"rate":1,"type":6,"desc":"乙"},)"
       R"({"id":2,"rate":1,"type":7,"desc":"丙"}]})",
       "results: type must be 1 to 6, or 10 to 26 in an encounter, not 7"},
      {&problemOf<LvGift>, R"({"id":1,"needLv":166,"item":[{"typeId":64010,"count":1}]})",
       "needLv: must be at most 165, not 166"},
      {&problemOf<Meridian>,
       R"({"id":1,"name":"甲","charLv":1,"quality":1,"passBuffId1":1,"passVal1":5,"passBuffId2":1,"passVal2":5,)"
       R"("needMeridianId":1})",
       "needMeridianId must be an earlier meridian"},
      // Two rows for one thing
      {&problemOf<Shop>,
       R"({"id":3,"shopType":"Fight","itemId":64010,"price":5})" "\n"
       R"({"id":2,"shopType":"Mysterious","itemId":64010,"price":5})" "\n"
       R"({"id":1,"shopType":"Fight","itemId":64010,"price":4})",
       "1.jsonl:3: shopType 3, itemId 64010 already exists at 1.jsonl:1"},
      {&problemOf<MenPaiKongfu>,
       R"({"class":1,"position":1,"kongfuId":1161120,"studyLv":2})" "\n"
       R"({"class":1,"position":2,"kongfuId":1161120,"studyLv":3})",
       "1.jsonl:2: class 1, kongfuId 1161120 already exists at 1.jsonl:1"},
      {&problemOf<EventNpc>, R"({"sceneId":1000,"type":6,"info":{"1111":{"priceId":500,"name":"甲"}}})",
       "hero 1111 belongs to scene 101 already"},
      // Errors in what is generated from a row
      {&problemOf<DailyActivity>, R"({"id":1,"battleNum":5,"copiesList":[500]})", "table Copies has no row 500"},
  };
  // Compares the whole message, and a row may break more than one rule, so the order of the checks
  // matters: the item with id 0 has no name either, but the id is reported. The row is printed
  // with a failure to tell the cases apart.
  for (const auto& [problemIn, row, problem] : cases) EXPECT_EQ(problemIn(row), problem) << row;
}

// A row that exists for the tests only. Its fields show what the types check by themselves: Id
// looks for a row in the table it names, Positive refuses 0 and below, and Tier refuses more than
// 6. The initial value and std::optional decide what may be left out.
struct OfferRow {
  // Fields that must be given. The price isn't listed and is still required, because a Positive
  // without an initial value has none that is valid. The count may be left out, since it begins at
  // 1.
  static constexpr std::string_view kNeeded[] = {"item"};
  // Fields that may be below 0: change takes -5. The field special isn't listed, so -5 is refused
  // there, while its initial value -1 passes.
  static constexpr std::string_view kSigned[] = {"change", "model"};

  int id = 0;
  Id<"Item"> item;
  // A plain Id that isn't needed takes 0 for no item, but 7777 must be a row.
  Id<"Item"> before;
  // An optional Id is left out when there is none, so 0 is an error here.
  std::optional<Id<"Item">> after;
  std::optional<Id<"Item">> model;
  // Each entry is checked, and the message counts from 1: a 0 in second place is gifts[2].
  std::vector<Id<"Item">> gifts;
  Positive price;
  Positive count = 1;
  std::optional<Positive> gold;
  Tier tier = 1;
  int special = -1;
  int change = 0;
};
// Boost.Describe knows the fields by this list only. A new field has to be added here, or code
// that goes through the described fields doesn't see it.
BOOST_DESCRIBE_STRUCT(OfferRow, (), (id, item, before, after, model, gifts, price, count, gold, tier, special,
                                   change))

constinit Table<OfferRow> Offer{"Shop/Offer"};

TEST(Mistakes, AreDetectedByTheTypeOfTheField) {
  const test::TestLayer layer;
  const struct {
    const char* fields;
    const char* problem;
  } cases[] = {
      {R"("item":9541542,"price":5)", "nothing"},
      {R"("price":5)", "item is missing"},
      {R"("item":0,"price":5)", "item: Item has no row 0"},
      {R"("item":-1,"price":5)", "item: Item has no row -1"},
      {R"("item":9541542)", "price is missing"},
      {R"("item":9541542,"price":0)", "price: must be positive, not 0"},
      {R"("item":9541542,"price":5,"count":0)", "count: must be positive, not 0"},
      {R"("item":9541542,"price":5,"gold":0)", "gold: must be positive, not 0"},
      {R"("item":9541542,"price":5,"gifts":[9541542,0])", "gifts[2]: Item has no row 0"},
      {R"("item":9541542,"price":5,"after":0)", "after: Item has no row 0"},
      {R"("item":9541542,"price":5,"before":0,"model":-1,"special":-1,"change":-5)", "nothing"},
      {R"("item":9541542,"price":5,"before":7777)", "before: Item has no row 7777"},
      {R"("item":9541542,"price":5,"tier":7)", "tier: must be at most 6, not 7"},
      {R"("item":9541542,"price":5,"special":-5)", "special: -5 is negative"},
  };
  // The doubled braces come out of fmt::format as single ones. The id can be the same in every
  // case, as only one row is loaded at a time.
  for (const auto& [fields, problem] : cases)
    EXPECT_EQ(problemOf<Offer>(fmt::format(R"({{"id":1,{}}})", fields)), problem) << fields;
}

TEST(Mistakes, ReferencesToNoRowAreAlike) {
  OfferRow offer;
  read(boost::json::value{{"id", 1}, {"item", 9541542}, {"price", 5}, {"before", -1}, {"model", -1}}, offer);
  // In a plain Id, -1 and 0 both mean no item, so -1 is stored as 0 and later code has one value
  // to compare with. The optional model keeps its -1, which kSigned permits.
  EXPECT_EQ(offer.before, 0);
  EXPECT_EQ(offer.model, -1) << "as `kx dump` shows it";
}

/// Numbers shown by `kx dump` can be copied into rows.
template <class Row, auto... Keys>
void expectWritable(const Table<Row, Keys...>& table) {
  // Reads each number that a getter shows back through the type of its field. A type that refuses
  // a value which the table itself holds would make a copied row unusable.
  for (const Row& row : table)
    for (std::size_t at = 0; at < fieldsOf<Row>().size(); ++at) {
      const Field& field = fieldsOf<Row>()[at];
      // Getters and fields share their order, so one index serves both.
      const Value shown = convert::gettersOf<Row>()[at].get(&row);
      // Values that aren't numbers, such as texts, are passed over.
      if (shown.number() == nullptr) continue;
      // A fresh row for each field, so that only the check of the field's type counts, not the
      // rest of the row.
      Row copy;
      EXPECT_NO_THROW(field.type->read(boost::json::value(*shown.number()), field.of(&copy)))
          << table.name() << "." << field.name << ": " << *shown.number();
    }
}

TEST(Mistakes, AreNotFoundInDumpedRows) {
  const test::TestLayer layer;
  // The fold calls expectWritable for each table in turn. The tables are listed by hand, so a new
  // one is only covered once it is added below.
  const auto all = [](const auto&... tables) { (expectWritable(tables), ...); };
  all(Acupoint, Art, Buffer, Chapter, Copies, DailyActivity, DengfengtowerCopies, DengfengtowerActivity, FightGift,
      Item, LvGift, MenPai, MenPaiKongfu, Meridian, MoveSchedule, Needle, Npc, OpResult, Plaster, Shop, Sign, Skill,
      StudyTourLv, SummonType, TierBox, Title, YueliLv);
}

TEST(Mistakes, MissingRowsAreDetected) {
  const test::TestLayer layer;
  // All levels have the same exp and playerLv, so that only the numbering can be wrong.
  const auto level = [](int lv) { return fmt::format(R"({{"lv":{},"exp":5,"playerLv":1}})", lv) + "\n"; };
  const auto acupoint = [](int id) {
    // The hundreds of an acupoint's id are its meridian: 201 / 100 = 2 in whole numbers.
    return fmt::format(R"({{"id":{},"name":"甲","meridianId":{},"type":1,"needItemNum":5}})", id, id / 100) + "\n";
  };
  // The order of the lines doesn't matter: levels 3, 2, 1 are complete. Without level 3, the error
  // is at 4, and a table that begins with 2 lacks 1.
  EXPECT_EQ(problemOf<StudyTourLv>(level(3) + level(2) + level(1)), "nothing");
  const auto missing = [](int row) {
    return fmt::format("row {} is missing before this one. Rows keep their numbers, and new ones come last", row);
  };
  EXPECT_EQ(problemOf<StudyTourLv>(level(4) + level(2) + level(1)), missing(3));
  EXPECT_EQ(problemOf<StudyTourLv>(level(2)), missing(1));
  // Equal values of playerLv are allowed, as in the complete table above, but not a fall from 2 to
  // 1.
  EXPECT_TRUE(problemOf<StudyTourLv>(R"({"lv":1,"exp":5,"playerLv":2})" "\n" + level(2) + level(3))
                  .ends_with("1.jsonl:2: playerLv is below that of the previous level"));
  // For exp even an equal value is refused: level 2 needs more than the 0 of level 1.
  EXPECT_TRUE(problemOf<YueliLv>(R"({"lv":1,"exp":0,"name":"甲","attrs":{"Hp":1}})" "\n"
                                 R"({"lv":2,"exp":0,"name":"甲","attrs":{"Hp":1}})" "\n"
                                 R"({"lv":3,"exp":5,"name":"甲","attrs":{"Hp":1}})")
                  .ends_with("1.jsonl:2: exp must be above that of the previous level"));
  // Numbers are counted within a meridian, so 201 may follow 101. With 201 and 203, 202 is
  // missing.
  EXPECT_EQ(problemOf<Acupoint>(acupoint(101) + acupoint(201) + acupoint(202)), "nothing");
  EXPECT_EQ(problemOf<Acupoint>(acupoint(203) + acupoint(201)), missing(202));
}

TEST(Mistakes, DuplicatesOfGeneratedRowsAreDetected) {
  const test::TestLayer layer;
  // This id belongs to a row that is generated, so writing it is refused though no other line has
  // it.
  EXPECT_EQ(problemOf<Item>(R"({"id":95401010,"name":"甲","class":"Prop"})"), "a generated row has this key already");
  constexpr int weakest = global::Arena::MatchNpc.MinNpcId, last = global::Arena::MatchNpc.MaxNpcId;
  const std::string opponents =
      fmt::format("{{\"id\":{},\"name\":\"甲\"}}\n{{\"id\":{},\"name\":\"乙\"}}", weakest, last + 1);
  EXPECT_TRUE(problemOf<Npc>(opponents).ends_with(fmt::format("1.jsonl:2: the arena's last opponent is {}", last)));
}

TEST(Mistakes, AStoryLevelNeedsAnOpponentOfItsOwn) {
  const test::TestLayer layer;
  // Opponents 1 and 2 are ordinary, 3 has a power of his own, and 4 is missing. The cases make
  // each of them the opponent of level 2.
  const std::string opponents =
      R"({"id":1,"name":"甲"})" "\n"
      R"({"id":2,"name":"乙"})" "\n"
      R"({"id":3,"name":"丙","power":5000})" "\n" +
      fmt::format(R"({{"id":{},"name":"丁"}})", global::Arena::MatchNpc.MinNpcId);
  const std::pair<int, const char*> cases[] = {{2, "nothing"},
                                               {1, "Chapter 2: npc: 1 is the opponent of level 1 already"},
                                               {3, "Chapter 2: npc: 3 has a power of his own, for other battles"},
                                               {4, "Chapter 2: npc: Npc has no row 4"}};
  for (const auto& [opponent, problem] : cases) {
    // The levels are set before Npc is loaded, because loading Npc is what checks them. Level 1
    // has opponent 1 in every case, so he can't serve level 2 as well.
    const TestRows<ChapterRow> levels(Chapter, {{.id = 1, .npc = {1}, .fight = 1300},
                                                {.id = 2, .npc = {opponent}, .fight = 1450}});
    EXPECT_EQ(problemOf<Npc>(opponents), problem);
  }
}

TEST(Mistakes, AMeridianNeedsAcupoints) {
  const test::TestLayer layer;
  // Without any acupoint, meridian 1 has nothing to open. The first that it looks for is 1 * 100 +
  // 1 = 101.
  const TestRows<AcupointRow> acupoints(Acupoint, {});
  EXPECT_EQ(problemOf<Meridian>(R"({"id":1,"name":"甲","charLv":1,"quality":1,)"
                                R"("passBuffId1":100,"passVal1":5,"passBuffId2":101,"passVal2":5})"),
            "id: Acupoint has no row 101");
}

TEST(Mistakes, EventsNeedResults) {
  const test::TestLayer layer;
  const TestRows<EventRow> events(Event, {{.id = 1001}, {.id = 2001}});  // scenarios happen on roads only
  // EventTwo gets no line of its own, because its rows come from the results of Event. Event 1001
  // has no results either, but the error names 2001.
  EXPECT_EQ(problemOf<EventTwo>(""), "Event 2001: results is missing, or all their rates are 0");

  std::string scenarios;
  for (int id = 1; id <= 9; ++id)
    scenarios += fmt::format(R"({{"id":{},"opening":"甲","endingsOf":1}})", id) + "\n";
  EXPECT_TRUE(problemOf<Scenario>(scenarios).ends_with("1.jsonl:9: at most 8 scenarios"));
}

TEST(Mistakes, SummonsNeedABookFromEveryDraw) {
  const test::TestLayer layer;
  // Copies all packages and changes one, so that no other missing package can cause the error.
  std::vector<PriceRow> packages(Price.begin(), Price.end());
  const int books = bookPackage(egame::Quality::Gold);
  // A chance of 999 is already too low, since it leaves some draws without an item.
  std::ranges::find(packages, books, &PriceRow::id)->itemRate = 999;
  const TestRows<PriceRow> rows(Price, packages);
  EXPECT_EQ(problemOf<SummonType>(""),
            fmt::format("Price {}: summons need an item from every draw of this package", books));
}

TEST(Mistakes, ABookMovesWithItsQuality) {
  const test::TestLayer layer;
  constexpr int kPurpleBook = 9520140;
  std::vector<PriceRow> packages(Price.begin(), Price.end());
  const int books = bookPackage(egame::Quality::Gold);
  // Adds a purple book to the gold package. The message must name the row for the book's own
  // quality, so that it can be moved there.
  std::ranges::find(packages, books, &PriceRow::id)->itemInfo.rateInfo.push_back({kPurpleBook, 1, 1});
  const TestRows<PriceRow> rows(Price, packages);
  EXPECT_EQ(problemOf<SummonType>(""),
            fmt::format("Price {}: itemInfo: the quality of book {} is Purple: move it to row {}", books, kPurpleBook,
                        bookPackage(egame::Quality::Purple)));
}

TEST(Mistakes, ASectNeedsItsBuff) {
  const test::TestLayer layer;
  // The sect below is complete, so with an empty Buffer the only thing that it lacks is its buff.
  const TestRows<BufferRow> buffs(Buffer, {});
  const std::string sect = R"({"id":1,"name":"甲","desc":"乙","bossName":"丙 · 丁",)"
                           R"("lvDesc":["1","2","3","4","5","6"],"pvpDesc":"戊","attrs":{"Hp":1},)"
                           R"("kongfu":[1161411],"icon":"shaolin"})";
  EXPECT_EQ(problemOf<MenPai>(sect), "id: Buffer has no row 1010010");
  // The buff is still missing here, but bossName is checked first. The call to erase_first_copy
  // leaves sect itself unchanged.
  EXPECT_EQ(problemOf<MenPai>(boost::erase_first_copy(sect, " · 丁")),
            "bossName must be a rank and a name, such as \"方丈 · 拾叶\"");
}

TEST(Mistakes, ArtsCanNotBeBasedOnDerivedOnes) {
  const test::TestLayer layer;
  const auto art = [](int id, int after) {
    return fmt::format(R"({{"id":{},"after":{},"attrType":"Hand","quality":"White"}})", id, after) + "\n";
  };
  // Art 3 is based on 2 and 2 on 1, but inheritance goes one step only. The 0 of art 1 means that
  // it is based on none.
  EXPECT_EQ(problemOf<Art>(art(3, 2) + art(2, 1) + art(1, 0)), R"(its "after" names 2, which has an "after" itself)");
}

TEST(Mistakes, SuperfluousNamesOfMovesAreDetected) {
  const test::TestLayer layer;
  // Seven names for five moves: the schedule isn't set, so the initial one, 1, counts. Action is
  // loaded from an empty text, since its rows come from Art and MoveSchedule.
  const TestRows<ArtRow> arts(Art, {{.id = 7, .title = "甲", .moves = std::vector<Text>(7)}});
  EXPECT_EQ(problemOf<Action>(""), "Art 7: schedule 1 gives it 5 moves, but it has more names or skills");
}

TEST(Mistakes, ANewSectNeedsForms) {
  const test::TestLayer layer;
  // Sect 11 stands alone in MenPai, and the forms come from row 3 of Mark, so a name that they
  // don't include is noticed when Mark is loaded.
  const TestRows<MenPaiRow> sects(MenPai, {{.id = 11, .name = Text("药王谷"), .bossName = Text("谷主 · 半夏")}});
  EXPECT_EQ(problemOf<Mark>(R"({"id":3})"), "sect has no forms for 药王谷");
}

TEST(Mistakes, MissingAndUnreadFilesAreDetected) {
  const test::TestLayer layer;
  const test::TestFolder folder;
  // Turns the exception of requireAllRows into text, so that the results can be compared like
  // those above.
  const auto missed = [&](const std::string& data) {
    try {
      host::requireAllRows(data);
      return std::string("nothing");
    } catch (const Error& error) {
      return std::string(error.what());
    }
  };
  EXPECT_EQ(missed(folder / "data"),
            folder / "data: this folder is missing: copy kx/data from your build there, or name it in KX_DATA");
  // Lists the files that must exist, relative to the folder. Of these two, only the first is
  // written at once.
  folder.write("rows.txt", "a/Item/Item/1.jsonl\na/Item/Item/2.jsonl\n");
  folder.write("a/Item/Item/1.jsonl", "{\"id\":1}\n");
  // A misspelt folder: the file is there, but under no table's path.
  folder.write("a/Item/Itme/2.jsonl", "");
  const std::string problem = folder / "a/Item/Item/2.jsonl: this file of a table is missing or empty. "
                                       "If you renamed or deleted it, run make build";
  EXPECT_EQ(missed(folder.path()), problem);
  // An empty file counts as missing, so the same message is expected.
  folder.write("a/Item/Item/2.jsonl", "");
  EXPECT_EQ(missed(folder.path()), problem);
  // The search goes the other way here, from the files to the tables, so it finds the misspelt
  // folder and passes over the empty file of Item.
  EXPECT_EQ(filesThatNoTableReads({folder / "a"}), Mistakes{folder / "a/Item/Itme/2.jsonl: no table reads this file"});
}

TEST(GameFile, IsInTheNamedFolder) {
  const test::TestFolder folder;
  // Must exist, because std::filesystem::equivalent fails for files that don't.
  folder.write("rows.txt", "");
  // The working directory belongs to the whole process, so it is kept here and restored at the
  // end.
  const std::filesystem::path start = std::filesystem::current_path();
  // The path is relative to the directory at the start. When the second round runs in /, the same
  // relative path leads elsewhere, so gameFile must still find the folder as seen from the start.
  setenv("KX_DATA", std::filesystem::proximate(folder.path()).c_str(), 1);
  for (const std::filesystem::path& current : {start, std::filesystem::path("/")}) {
    std::filesystem::current_path(current);
    const std::string rows = host::gameFile("rows.txt");
    // An EXPECT lets the test go on after a failure, so the directory and the variable are reset
    // for the tests that follow.
    EXPECT_TRUE(std::filesystem::equivalent(rows, folder / "rows.txt")) << rows;
  }
  std::filesystem::current_path(start);
  unsetenv("KX_DATA");
}

}  // namespace
}  // namespace kx::settings
