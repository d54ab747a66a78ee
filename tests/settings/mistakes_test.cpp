#include "global/Arena.hpp"
#include "settings/Activity/Copies.hpp"
#include "settings/Activity/Gifts.hpp"
#include "settings/Activity/Title.hpp"
#include "settings/Host/Npc.hpp"
#include "settings/Host/Shop.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Kongfu/Art.hpp"
#include "settings/Kongfu/MoveSchedule.hpp"
#include "settings/Kongfu/Plaster.hpp"
#include "settings/Player/Acupoint.hpp"
#include "settings/Player/MenPai.hpp"
#include "settings/Player/YueliLv.hpp"
#include "settings/Scene/Event.hpp"
#include "settings/Scene/Price.hpp"
#include "settings/Scene/Scene.hpp"
#include "settings/Shop/SummonType.hpp"
#include "settings/Story/Chapter.hpp"
#include "settings/Story/Mark.hpp"
#include "support/problem_of.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::settings {
namespace {

TEST(Mistakes, StopTheStartWithTheirReason) {
  const test::TestLayer layer;
  const struct {
    std::string (*problemOf)(std::string_view path, const std::string& row);
    const char* path;
    const char* row;
    const char* problem;
  } cases[] = {
      {&problemOf<ShopRow>, "Host/Shop", R"({"id":1,"shopType":"Fight","itemId":64010,"price":5})", "nothing"},
      {&problemOf<ShopRow>, "Host/Shop", R"({"id":1,"shopType":"Fight","itemId":64010})", "it has no price"},
      {&problemOf<ShopRow>, "Host/Shop", R"({"id":1,"shopType":"Fight","itemId":64010,"price":-5})",
       "price: -5 is less than nothing"},
      {&problemOf<SummonTypeRow>, "Shop/SummonType", R"({"id":1,"title":"甲","desc":"乙","oneMoney":5})",
       "one draw has a price, and ten have one"},
      {&problemOf<MoveScheduleRow, &MoveScheduleRow::id, &MoveScheduleRow::position>, "Kongfu/MoveSchedule",
       R"({"id":1,"position":1,"needMoney":0,"needInfo":[{"id":64010}]})", "needInfo[1]: it has no num"},
      {&problemOf<ItemRow>, "Item/Item",
       R"({"id":1,"class":"Equip","equipPoint":"Coat","limitLv":1,"attrs":{"Def":{"min":34,"max":30}}})",
       "attrs[Def]: a range runs upwards"},
      {&problemOf<ItemRow>, "Item/Item",
       R"({"id":9530,"class":"Broken","produceId":5})" "\n"
       R"({"id":5,"class":"Equip","equipPoint":"Weapon","limitLv":1})",
       "a number in it leads nowhere"},
      {&problemOf<PriceRow>, "Scene/Price", R"({"id":1,"numRate":{"1":-3}})", "numRate[1]: -3 is less than nothing"},
      {&problemOf<PriceRow>, "Scene/Price", R"({"id":1,"numRate":[1],"itemInfo":[{"id":64010,"rate":-3}]})",
       "itemInfo[1].rate: -3 is less than nothing"},
      {&problemOf<PriceRow>, "Scene/Price", R"({"id":1,"itemInfo":[{"id":64010,"rate":3}]})",
       "it doesn't say how many items are drawn"},
      {&problemOf<ChapterRow>, "Story/Chapter", R"({"id":1,"npcs":[1]})", "unknown field \"npcs\""},
      {&problemOf<ChapterRow>, "Story/Chapter", R"({"id":1})", "a level has one opponent"},
      {&problemOf<ChapterRow>, "Story/Chapter", R"({"id":1,"npc":[1],"battleMap":1})", "a level has fight and battleMap"},
      {&problemOf<NpcRow>, "Host/Npc", R"({"id":1,"name":"甲","kongfu":[{}]})", "kongfu[1]: it has no kongfuId"},
      {&problemOf<CopiesRow>, "Activity/Copies",
       R"({"id":1,"name":"甲","batNpc":1,"battleMap":22,"pricesId":1,"smpLv":8})",
       "battleMap: FightMap.list has no row 22"},
      // A list that has too much or too little
      {&problemOf<SceneRow>, "Scene/Scene", R"({"id":101,"name":"甲","desc":"乙","dropList":[1,2,3,4,5]})",
       "dropList: at most 4 entries are wanted"},
      {&problemOf<SceneRow>, "Scene/Scene", R"({"id":101,"name":"甲","desc":"乙","cast":["丙"]})",
       "a scene has a cast of six"},
      {&problemOf<CastRow>, "Scene/Cast", R"({"id":1,"encounters":["甲"]})", "it has no encounters"},
      {&problemOf<EventRow>, "Scene/Event", R"({"id":2001,"desc":"甲","dropList":[[1,2,3]]})",
       "an encounter may give three things in each tier"},
      {&problemOf<ChapterRow>, "Story/Chapter", R"({"id":1,"family":"甲"})", "unknown field \"family\""},
      {&problemOf<AcupointRow>, "Player/Acupoint",
       R"({"id":203,"name":"甲","meridianId":1,"quality":1,"type":1,"needItemNum":5})", "its id is another meridian's"},
      {&problemOf<TitleRow, &TitleRow::titleId, &TitleRow::titleLv>, "Activity/Title",
       R"({"titleId":1,"titleLv":1,"name":"甲","conditionDesc":"乙",)"
       R"("activateType":"Active","conditionId":"AllPractice","needVal1":4})",
       "it has no needVal2, the level of all practices"},
      // A number that says nothing
      {&problemOf<ItemRow>, "Item/Item", R"({"id":1,"class":"Kongfu","need":[{"needId":7777,"needLv":5}]})",
       "need: Kongfu has no row 7777"},
      {&problemOf<FightGiftRow>, "Activity/FightGift",
       R"({"id":1,"needFight":5,"item":[{"typeId":7777,"count":1}]})", "item: Item has no row 7777"},
      {&problemOf<PlasterRow>, "Kongfu/Plaster", R"({"id":1,"desc":"甲","bufferType":"StateDef","attrOne":22})",
       "attrOne and attrTwo don't say what it applies to"},
      {&problemOf<PlasterRow>, "Kongfu/Plaster", R"({"id":1,"desc":"甲","bufferType":"ExMenpai","attrOne":2})",
       "attrOne and attrTwo don't say what it applies to"},
      {&problemOf<PlasterRow>, "Kongfu/Plaster", R"({"id":1,"desc":"甲","bufferType":"ExMenpai","attrOne":11,"attrTwo":1})",
       "attrOne: MenPai has no row 11"},
      // What follows from a row, and can't be made
      {&problemOf<StudyTourLvRow, &StudyTourLvRow::lv>, "Player/StudyTourLv", R"({"lv":500,"exp":5,"playerLv":6})",
       "table YueliLv has no row 499"},
  };
  for (const auto& [problemIn, path, row, problem] : cases) EXPECT_EQ(problemIn(path, row), problem) << row;
}

TEST(Mistakes, NoRowHidesAnother) {
  const test::TestLayer layer;
  EXPECT_EQ(problemOf<ItemRow>("Item/Item", R"({"id":95401010,"name":"甲","class":"Prop"})"),
            "a row of this key follows from others");
  constexpr int weakest = global::Arena::MatchNpc.MinNpcId, last = global::Arena::MatchNpc.MaxNpcId;
  const std::string opponents = fmt::format("{{\"id\":{},\"name\":\"甲\"}}\n{{\"id\":{},\"name\":\"乙\"}}", weakest, last + 1);
  EXPECT_TRUE(problemOf<NpcRow>("Host/Npc", opponents).ends_with("1.jsonl:2: the arena ends before him"));
}

TEST(Mistakes, AnArtGoesBackToOneThatStandsForItself) {
  const test::TestLayer layer;
  const auto art = [](int id, int after) {
    return fmt::format(R"({{"id":{},"after":{},"attrType":"Hand","quality":"White"}})", id, after) + "\n";
  };
  EXPECT_EQ(problemOf<ArtRow>("Kongfu/Art", art(3, 2) + art(2, 1) + art(1, 0)),
            "2, after which it comes, comes after another");
}

TEST(Mistakes, AnEleventhSectNeedsItsWords) {
  const test::TestLayer layer;
  const TestRows<MenPaiRow> sects(MenPai, {{.id = 11, .name = Text("药王谷"), .bossName = Text("谷主 · 半夏")}});
  EXPECT_EQ(problemOf<MarkRow>("Story/Mark", R"({"id":3})"), "there are no words for 药王谷");
}

TEST(Mistakes, EveryFileOfRowsIsThereAndRead) {
  const test::TestLayer layer;
  const test::TestFolder folder;
  folder.write("rows.txt", "a/Item/Item/1.jsonl\na/Item/Item/2.jsonl\n");
  folder.write("a/Item/Item/1.jsonl", "");
  folder.write("a/Item/Itme/2.jsonl", "");
  try {
    host::requireAllRows(folder.path());
    ADD_FAILURE() << "nothing is missed";
  } catch (const Error& error) {
    EXPECT_EQ(error.what(), folder / "a/Item/Item/2.jsonl: this file of a table is missing");
  }
  EXPECT_EQ(filesThatNoTableReads({folder / "a"}), Mistakes{folder / "a/Item/Itme/2.jsonl: no table reads this file"});
}

}  // namespace
}  // namespace kx::settings
