/*
 * Checks the loaded settings themselves: rows that are generated from others, the texts built for
 * them and the references between tables. Expected numbers and texts mirror the settings, so a
 * change there can require one here. Two tests control their input instead: one loads its own
 * packages from a temporary folder, with a replaced IdlePay table, and the other decides through a
 * callback which rows count as missing.
 */
#include "settings/Host/Kongfu.hpp"
#include "settings/Item/BreakItem.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/Needle.hpp"
#include "settings/Player/MenPai.hpp"
#include "settings/Player/YueliLv.hpp"
#include "settings/Scene/IdlePay.hpp"
#include "settings/Scene/Price.hpp"
#include "settings/Story/Chapter.hpp"
#include "settings/any_table.hpp"
#include "support/test_folder.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

#include <set>

namespace kx::settings {
namespace {

TEST(Tables, ContainGeneratedRows) {
  // The row follows from MenPai[3]: it shares the icon, and its head image is the same file name
  // with _hk before the extension.
  const MenPaiStudyTourRow& women = MenPaiStudyTour[3];
  EXPECT_EQ(women.bossId, 10026);
  EXPECT_EQ(women.maleHead, "");
  EXPECT_EQ(women.femaleHead, "images/icon/renwu/emei_nv_t_hk.png");
  EXPECT_EQ(women.icon, MenPai[3].icon);
  EXPECT_EQ(MenPai[3].femaleHead, "images/icon/renwu/emei_nv_t.png");
  for (const MenPaiRow& sect : MenPai) {
    // Images are empty exactly when the sect is limited to the other sex; with any other value of
    // sex both sets must be filled.
    for (const std::string* file : {&sect.maleHead, &sect.maleImage, &sect.malePicture, &sect.maleMod})
      EXPECT_EQ(file->empty(), sect.sex == egame::Sex::Female) << sect.id;
    for (const std::string* file : {&sect.femaleHead, &sect.femaleImage, &sect.femalePicture, &sect.femaleMod})
      EXPECT_EQ(file->empty(), sect.sex == egame::Sex::Male) << sect.id;
  }
  EXPECT_EQ(StudyTourLv[166].name.shown, StudyTourLv[165].name.shown);
  EXPECT_NE(StudyTourLv[16].info.shown, "");
  EXPECT_EQ(StudyTourLv[165].info.shown, "");
}

TEST(Tables, NeedlesExistInAllQualities) {
  // Ids continue by quality, so quality 4 is item 64013 and uses values[3]. Values are tenths of a
  // percent, hence the division by 10.0.
  for (const int quality : {4, 6})
    EXPECT_EQ(Item[64009 + quality].desc.shown,
              "对全真弟子命中提高" + numberText(Needle[6401].values[quality - 1] / 10.0) + "%");
  EXPECT_EQ(Item[64013].comRate, 10);
  EXPECT_EQ(Item[64014].comId, 64015);
  EXPECT_EQ(Item[64014].comRate, std::nullopt);
  EXPECT_EQ(Item[64015].comId, std::nullopt);
  // The id of a fragment here is 95300000 plus the id of the needle it produces.
  EXPECT_EQ(Item[95364010].produceId, 64010);
  EXPECT_EQ(Item.find(95363050), nullptr);  // no broken needles of this kind
}

TEST(Tables, FragmentsDependOnTheirEquipment) {
  const struct {
    int id;
    int needNum;
    int price;
    const char* icon;
  } cases[] = {{95338132, 10, 400, "95338604"},    // a qimen that is worn as a hand weapon
               {95338512, 10, 800, "95338601"},    {95338601, 15, 900, "95338601"}, {95338624, 12, 850, "95338604"},
               {953384501, 10, 705, "xiangliansui"}, {953385202, 15, 810, "yifusui"}, {953381805, 2, 360, "jiezhisui"}};
  for (const auto& [id, needNum, price, icon] : cases) {
    const ItemRow& fragment = Item[id];
    EXPECT_EQ(fragment.needNum, needNum) << id;
    EXPECT_EQ(fragment.price, price) << id;
    EXPECT_EQ(fragment.icon, fmt::format("images/icon/prop/{}.png", icon)) << id;
    EXPECT_NE(fragment.desc.shown.find(Item[*fragment.produceId].name), std::string::npos) << id;
  }
}

TEST(Tables, BreakItemsDropWhereTheirTextsSay) {
  int found = 0;
  for (const ItemRow& item : Item) {
    if (!isBreakItem(item) || item.originInfo.empty()) continue;
    ++found;
    // Where an item is fused from another one, it is that other one that drops.
    const int dropped = item.fuseItemId ? item.fuseItemId->id : item.id;
    // The path runs from the item's origin to a chapter, from there to its price package and then
    // to the drop pool. The dropped id must occur there exactly once, so a double entry fails as
    // well.
    const auto& pool = Price[Chapter[item.originInfo.front().param1].price].itemInfo.rateInfo;
    EXPECT_EQ(std::ranges::count(pool, dropped, [](const PriceItem& drop) { return drop.id.id; }), 1) << item.id;
  }
  // Keeps the test from passing when the filter above skips nearly everything.
  EXPECT_GE(found, 210);
}

TEST(Tables, EveryDroppedBreakItemHasAUse) {
  // Collects what the break steps need, but only for a Kongfu that some item refers to. A break
  // item with an origin must be in this set; one without an origin can't be obtained this way and
  // is let through.
  std::set<int> needed;
  for (const ItemRow& book : Item)
    if (book.kongfuId)
      for (const auto& [done, step] : Kongfu[*book.kongfuId].breakInfo)
        needed.insert(step.needInfo.begin(), step.needInfo.end());
  for (const ItemRow& item : Item)
    EXPECT_TRUE(needed.contains(item.id) || item.originInfo.empty() || !isBreakItem(item)) << item.id;
}

TEST(Tables, BreakItemsDependOnTheirIdAndFragmentsOnThem) {
  const struct {
    int id;
    int level;
    const char* purpose;
    const char* fragment;
  } cases[] = {{9548131, 13, "可用于突破【奇门】武学；", "流星锤护头篇"},
               {9548519, 133, "可用于突破【刀法】武学；", "坠星刀谱"},
               {9548525, 140, "可用于突破【剑法】武学；", "《沧海剑诀》"},
               {9548604, 1177, "可用于突破【轻功】武学；", "上古纵云书"}};
  for (const auto& [id, level, purpose, name] : cases) {
    const ItemRow& item = Item[id];
    // Item 9548131 has the fragment 9532131, for example.
    const ItemRow& fragment = Item[id - 16000];
    EXPECT_EQ(item.originInfo.at(0).param1, level) << id;
    EXPECT_NE(item.desc.shown.find(purpose), std::string::npos) << id;
    EXPECT_TRUE(fragment.desc.shown.starts_with(purpose)) << id;
    EXPECT_EQ(fragment.name, name) << id;
    EXPECT_EQ(fragment.produceId, id);
  }
  EXPECT_TRUE(Item[9548131].desc.shown.ends_with("（第13关）"));
  // Level 1177 is shown as elite level 177, so 1000 is taken off, whereas 13 above is shown
  // unchanged.
  EXPECT_TRUE(Item[9548604].desc.shown.ends_with("（残卷在精英第177关）"));
  EXPECT_EQ(Item[9548134].fuseItemId, std::nullopt);
  EXPECT_EQ(Item[9548200].fuseItemId, 9532200);
  EXPECT_EQ(Item.find(9532135), nullptr);  // its item isn't in use
}

TEST(Tables, PackagesAreGeneratedAndKeepWhatTheirRowSets) {
  const test::TestLayer layer;
  const test::TestFolder folder;
  folder.write("Scene/Price/1.jsonl", R"({"id":1310,"money":70}
{"id":2110,"itemRate":0,"itemInfo":[{"id":64010,"rate":1}]}
{"id":100001,"money":400,"point":100}
{"id":100002,"money":400,"point":100,"rmb":50}
{"id":100502,"point":9}
)");
  // Has to be in place before loadNow, since the generated packages take their money, point and
  // itemRate from here.
  const TestRows<IdlePayRow> meetings(
      IdlePay, {{.id = 10, .name = "胜", .money = ByGrade{{35, 58}}, .point = {{5, 6}}, .itemRate = 200}});
  Table<PriceRow> packages("Scene/Price");
  const TestRows rows(packages, {});
  loadNow(listOf(packages), {folder.path()});
  const struct {
    int id;
    // In these cases the first digit of a four-digit id selects the grade: 1210 gets 35 and 5,
    // 2110 gets 58 and 6. The itemRate 0 of 2110 counts as set and isn't replaced by 200. Package
    // 100501 has no line and is derived from 100001, with 400 becoming 700 and 100 becoming 150.
    std::optional<int> money, point, rmb;
    int itemRate;
  } cases[] = {{1210, 35, 5, {}, 200},
               {1310, 70, 5, {}, 200},
               {2110, 58, 6, {}, 0},
               {100501, 700, 150, {}, 0},
               {100502, 700, 9, 100, 0}};
  for (const auto& [id, money, point, rmb, itemRate] : cases) {
    const PriceRow& row = packages[id];
    EXPECT_EQ(std::tuple(row.money, row.point, row.rmb), std::tuple(money, point, rmb)) << id;
    EXPECT_EQ(row.maxMoney, money) << id;
    EXPECT_EQ(row.itemRate, itemRate) << id;
  }
}

TEST(Tables, ReferencesInSettingsAreChecked) {
  Mistakes mistakes;
  // The callback claims that all rows exist except five, so the exact comparison below also shows
  // that no other checked setting refers to these.
  checkGlobalReferences(
      [](std::string_view table, const RowKey& key) {
        const auto isMissing = [&](int id) { return key == RowKey(id); };
        return table == "Buffer" ? !isMissing(4000005) && !isMissing(4000031)
                                 : !isMissing(9540042) && !isMissing(9540012) && !isMissing(12017);
      },
      mistakes);
  EXPECT_EQ(mistakes, (Mistakes{"DailyTasks.prize: Item has no row 9540042",
                                "FactionFight.NervePlrBuff: Buffer has no row 4000005",
                                "FactionFight.AltarBuff: Buffer has no row 4000031",
                                "GameSet.GoldBox: Item has no row 9540012",
                                "SpecialHero.list: EventNpc.info has no row 12017"}));
}

}  // namespace
}  // namespace kx::settings
