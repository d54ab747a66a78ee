/*
 * Turns single JSON lines or hand-built rows into settings rows and checks the fields that are
 * derived on the way. readRow takes a line through the steps that need only that row, and a broken
 * rule surfaces there as an Error. Rules that span rows run separately: a test passes a vector to
 * the row type's static finish, which changes it in place. Some tests also read the loaded global
 * tables, so their outcome depends on the settings too.
 */
#include "settings/Player/AcupointServer.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Item/EquipChangeAttrs.hpp"
#include "settings/Item/EquipReCreate.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/ItemForge.hpp"
#include "settings/Kongfu/Art.hpp"
#include "settings/Kongfu/Skill.hpp"
#include "settings/Player/Acupoint.hpp"
#include "settings/Scene/Monster.hpp"
#include "settings/Scene/Price.hpp"
#include "settings/row_reader.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <boost/json/parse.hpp>
#include <fmt/core.h>
#include <gtest/gtest.h>

namespace kx::settings {
namespace {

// complete() comes after readFields because it works on the fields just read. finish isn't called
// here, so a test of anything that depends on other rows must call it itself.
template <class Row>
Row readRow(std::string_view line) {
  Row row;
  readFields(boost::json::parse(line), row);
  row.complete();
  return row;
}

TEST(Rows, PricesHaveTheSumOfTheirWeightsAndFullRanges) {
  const test::TestLayer layer;
  const auto price = readRow<PriceRow>(R"({"id":1,"money":500,"point":10,"maxPoint":20,"numRate":{"2":400,"10":600},
                                        "itemInfo":[{"id":9,"rate":3},{"id":[8,7],"count":2,"rate":4}]})");
  EXPECT_EQ(price.maxMoney, 500);
  EXPECT_EQ(price.maxPoint, 20);
  EXPECT_EQ(price.maxRmb, std::nullopt);
  EXPECT_EQ(price.numRate.allRate, 1000);
  // A list of ids becomes one entry per id, each with the full rate and count: 3 for id 9, 4 for
  // id 8 and 4 for id 7 make 11.
  EXPECT_EQ(price.itemInfo.allRate, 11);
  EXPECT_EQ(price.itemInfo.rateInfo.at(2).id, 7);
  EXPECT_EQ(price.itemInfo.rateInfo.at(2).count, 2);
  EXPECT_THROW(readRow<PriceRow>(R"({"id":1,"maxMoney":500})"), Error);
  EXPECT_THROW(readRow<PriceRow>(R"({"id":1,"itemInfo":[{"own":2,"rate":5}],"own":[9]})"), Error);
  // A range may not run backwards, here from 500 down to 5.
  EXPECT_THROW(readRow<PriceRow>(R"({"id":1,"money":500,"maxMoney":5})"), Error);
  EXPECT_THROW(readRow<PriceRow>(R"({"id":1,"itemInfo":[{"id":9}]})"), Error);
  EXPECT_THROW(readRow<PriceRow>(R"({"id":1,"itemRate":1000,"numRate":[1],"itemInfo":[{"id":[7,8,9],"rate":1}],
                                     "pseudoRandom":true})"), Error);
}

TEST(Rows, GeneratedPackagesKeepWhatTheirRowSets) {
  const test::TestLayer layer;
  std::vector rows{readRow<PriceRow>(R"({"id":2263,"money":10,"maxMoney":20,"rmb":3,"itemRate":70,"isCopy":true})")};
  PriceRow::finish(rows);
  const PriceRow& package = rows.front();
  EXPECT_EQ(package.maxMoney, 20);
  EXPECT_EQ(package.maxRmb, 3);
  // The line leaves point out, so finish supplies it. The loaded row 2263 serves as the expected
  // value.
  EXPECT_EQ(package.maxPoint, Price[2263].point);
  EXPECT_EQ(package.itemRate, 70);
  EXPECT_TRUE(package.isCopy);
}

TEST(Rows, KongfuIsInterpolatedBetweenTheListedLevels) {
  const test::TestLayer layer;
  // Levels between the listed ones are filled in linearly. From level 1 to 5 damage rises by 20 in
  // four steps, so level 4 has 10 + 3 * 5 = 25, and the attr has 1 + 3 * 2 = 7.
  const auto kongfu = readRow<KongfuGrowthRow>(
      R"({"kinds":"Body","quality":1,"lvList":{"1":{"mp":1,"damage":10,"attrs":[{"key":"Hand","val":1}]},
      "5":{"mp":1,"damage":30,"attrs":[{"key":"Hand","val":9}]},
      "120":{"mp":1,"damage":99,"attrs":[{"key":"Hand","val":9}]}},
      "powerInfo":{"1":{"weiliVal":5,"mpVal":-2},"3":{"weiliVal":15,"mpVal":-8},"26":{}}})");
  EXPECT_EQ(kongfu.lvList.size(), 120u);
  EXPECT_EQ(kongfu.lvList.at(4).damage, 25);
  EXPECT_EQ(kongfu.lvList.at(4).attrs.at(0).val, 7);
  EXPECT_EQ(kongfu.powerInfo.at(2).weiliVal, 10);
  EXPECT_EQ(kongfu.powerInfo.at(2).mpVal, -5);
  // Both ends must be listed: levels that start at 2 are refused, and so is a powerInfo that stops
  // at 25 instead of 26.
  EXPECT_THROW(readRow<KongfuGrowthRow>(R"({"kinds":"Body","quality":1,"lvList":{"2":{"mp":1},"120":{"mp":1}},
                                            "powerInfo":{"1":{},"26":{}}})"), Error);
  EXPECT_THROW(readRow<KongfuGrowthRow>(R"({"kinds":"Body","quality":1,"lvList":{"1":{"mp":1},"120":{"mp":1}},
                                            "powerInfo":{"1":{},"25":{}}})"), Error);
}

TEST(Rows, AKongfuCanDifferFromTheOneItIsBasedOn) {
  // Rows 2 and 3 take what they leave unset from row 1, which they name in after. A count then
  // shortens the lists: row 2 keeps two of the five inherited moves and two of its own three
  // skills.
  std::vector<ArtRow> arts{{.id = 1, .title = "甲", .icon = 6, .moves = std::vector<Text>(5)},
                           {.id = 2, .after = 1, .count = 2, .skills = {7, 8, 9}},
                           {.id = 3, .after = 1, .icon = 11}};
  ArtRow::finish(arts);
  EXPECT_EQ(arts[1].icon, 6);
  EXPECT_EQ(arts[1].moves.size(), 2u);
  EXPECT_EQ(arts[1].skills.size(), 2u);
  EXPECT_EQ(arts[2].icon, 11);
  EXPECT_EQ(arts[2].moves.size(), 5u);
}

TEST(Rows, HolidayHeroesCanHaveRates) {
  const auto heroes = readRow<EventNpcRow>(R"({"sceneId":1000,"type":6,"info":{"1":{"priceId":500,"name":"甲"},
                                               "2":{"priceId":500,"name":"乙","rate":40}}})");
  // A hero without a rate weighs 100, so the sum is 100 + 40.
  EXPECT_EQ(heroes.rate, 140);
  EXPECT_EQ(heroes.info.at(2).rate, 40);
}

// Skips complete(), so the Error expected below comes from readFields alone.
ItemForgeRow readForge(std::string_view line) {
  ItemForgeRow row;
  readFields(boost::json::parse(line), row);
  return row;
}

TEST(Rows, ItemForgeHasOneNumberForAllQualitiesOrSix) {
  const auto forge = readForge(R"({"lv":1,"needPoint":50,"getPoint":[15,25,65,105,505,1005]})");
  EXPECT_EQ(forge.needPoint[egame::Quality::Red], 50);
  EXPECT_EQ(forge.getPoint[egame::Quality::White], 15);
  EXPECT_EQ(forge.getPoint[egame::Quality::Red], 1005);
  EXPECT_THROW(readForge(R"({"lv":1,"needPoint":[1,2,3,4,5]})"), Error);
}

// Marks each text it translates, so that an expected string shows whether it went through the
// catalogue.
class Marking : public platform::Catalogue {
  void parse(const std::string&) override {}
  std::string tr(std::string_view text) override { return "tr:" + std::string(text); }
  void shutdown() override {}
};

TEST(Rows, ItemClassDecidesWhichTextsAreTranslated) {
  Marking catalogue;
  // The layer gets the catalogue's address, so the catalogue is declared first and destroyed last.
  const test::TestLayer layer(1, &catalogue);
  const struct {
    const char* itemClass;
    const char* name;
    const char* source;
  } cases[] = {{"Equip", "tr:a", "tr:c"},
               {"Kongfu", "tr:a", "tr:c"},
               {"Broken", "a", "c"},
               {"Prop", "tr:a", "c"},
               {"Plaster", "tr:a", "tr:c"}};
  for (const auto& [itemClass, name, source] : cases) {
    std::vector items{readRow<ItemRow>(
        fmt::format(R"({{"id":1,"name":"a","desc":"b","class":"{}","source":"c","attrs":{{"Hp":5}},"addAttrNumRate":[1],
                        "equipPoint":"Coat","limitLv":1,"maxCount":1,"kongfuId":1160361}})", itemClass))};
    ItemRow::finish(items);
    const ItemRow& item = items.front();
    EXPECT_EQ(item.name, name) << itemClass;
    EXPECT_EQ(item.source, source) << itemClass;
    EXPECT_EQ(item.attrs.at(egame::PlayerAttr::Hp).max, 5);
  }
}

TEST(Rows, FragmentsHaveTheUntranslatedNameOfTheirEquipment) {
  Marking catalogue;
  const test::TestLayer layer(1, &catalogue);
  // The fragment has no name of its own; finish builds it from the item in produceId. It uses the
  // original name, although the equipment's own name ends up translated, while the last %s of the
  // description receives the translated one.
  std::vector items{
      readRow<ItemRow>(R"({"id":1,"name":"剑","class":"Equip","equipPoint":"Coat","limitLv":1,"maxCount":1,)"
                       R"("attrs":{"Hp":5},"addAttrNumRate":[1]})"),
      readRow<ItemRow>(R"({"id":2,"desc":"%s%s%s","class":"Broken","produceId":1})")};
  ItemRow::finish(items);
  EXPECT_EQ(items[0].name, "tr:剑");
  EXPECT_EQ(items[1].name, "剑碎片");
  EXPECT_TRUE(items[1].desc.shown.ends_with("tr:剑"));
}

TEST(Rows, ListsByLocksAndBreaksAreShownFromZero) {
  using enum egame::Quality;
  using enum egame::EquipPoint;
  // These rows come from the loaded tables, so the keys must exist in the settings.
  const Value lists[] = {toValue(EquipChangeAttrs[{1, White, Coat}]),
                         toValue(EquipReCreate[{1, White, Coat}].reCreateInfo), toValue(Kongfu[1161411].breakInfo)};
  for (const Value& list : lists) EXPECT_FALSE(list.record()->get(0).isAbsent());
}

TEST(Rows, AnItemShowsTheFieldsOfItsClass) {
  const test::TestLayer layer;
  const struct {
    const char* fields;
    std::vector<const char*> shown;
    std::vector<const char*> hidden;
  } cases[] = {{R"("class":"Equip","equipPoint":"Forge","limitLv":1,"maxCount":1)", {"sex", "attrs", "addAttrNumRate"},
                {"originInfo", "need", "params"}},
               {R"("class":"Kongfu","kongfuId":1160361)", {"need"}, {"originInfo", "sex", "params"}},
               {R"("class":"Prop")", {"originInfo"}, {"attrs", "need", "params", "point"}},
               {R"("class":"Prop","scriptId":3)", {"originInfo", "params"}, {"addAttrNumRate"}}};
  for (const auto& [fields, shown, hidden] : cases) {
    // A field can be shown without being set: the Equip line gives no attrs. The two Prop cases
    // differ only in scriptId, which brings in params.
    const Value item = toValue(readRow<ItemRow>(fmt::format(R"({{"id":1,{}}})", fields)));
    for (const char* field : shown) EXPECT_FALSE(item.record()->get(field).isAbsent()) << fields << ' ' << field;
    for (const char* field : hidden) EXPECT_TRUE(item.record()->get(field).isAbsent()) << fields << ' ' << field;
  }
}

TEST(Rows, AcupointServerGroupsByMeridian) {
  // finish reads the global Acupoint table, not the vector, which starts empty. The rows are out
  // of order, yet meridian 1 must come first, with 101 before 102.
  const TestRows<AcupointRow> rows(Acupoint, {{.id = 201, .meridianId = 2},
                                              {.id = 102, .meridianId = 1},
                                              {.id = 101, .meridianId = 1}});
  std::vector<AcupointServerRow> meridians;
  AcupointServerRow::finish(meridians);
  ASSERT_EQ(meridians.size(), 2u);
  ASSERT_EQ(meridians[0].acupoints.size(), 2u);
  EXPECT_EQ(meridians[0].acupoints[1].id, 102);
  EXPECT_EQ(meridians[1].acupoints.size(), 1u);
}

}  // namespace
}  // namespace kx::settings
