#include "consts/eopr.hpp"
#include "settings/Activity/Copies.hpp"
#include "settings/Activity/DailyActivity.hpp"
#include "settings/Activity/Title.hpp"
#include "settings/Host/FilterWord.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Host/Npc.hpp"
#include "settings/Host/OpResult.hpp"
#include "settings/Host/Shop.hpp"
#include "settings/Item/EquipChangeAttrs.hpp"
#include "settings/Item/EquipReCreate.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/ItemAttrs.hpp"
#include "settings/Item/ItemAttrsRate.hpp"
#include "settings/Item/ItemForge.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/Buffer.hpp"
#include "settings/Kongfu/Plaster.hpp"
#include "settings/Kongfu/Skill.hpp"
#include "settings/Player/Acupoint.hpp"
#include "settings/Player/AcupointServer.hpp"
#include "settings/Player/MenPai.hpp"
#include "settings/Player/Meridian.hpp"
#include "settings/Scene/Price.hpp"
#include "settings/Scene/SceneCL.hpp"
#include "settings/Story/Chapter.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

#include <charconv>
#include <set>

namespace kx::settings {
namespace {

/// Rows that are still being written, so that what names them can't be checked.
struct Awaited {
  std::string_view table;
  int first;
  int last;
  bool isNamed = false;
};
Awaited gAwaited[] = {
    {"Skill", 7110397, 9220076},
    {"Chapter", 16, 1180},        // the levels that pay break items
    {"Item", 9532200, 9532634},   // fragments of break items
    {"Price", 1000090, 1000093},  // the books inside the book boxes
};

bool isAwaited(std::string_view table, int id) {
  for (Awaited& rows : gAwaited)
    if (rows.table == table && rows.first <= id && id <= rows.last) return rows.isNamed = true;
  return false;
}

/// Follows the fields through lists, maps and optional values to the ids at their end.
template <class T, class Visit>
void eachId(const T& part, Visit visit) {
  if constexpr (convert::IsOptional<T>::value) {
    if (part) eachId(*part, visit);
  } else if constexpr (convert::IsVector<T>::value || convert::IsArray<T>::value) {
    for (const auto& element : part) eachId(element, visit);
  } else if constexpr (convert::IsMap<T>::value) {
    for (const auto& [key, element] : part) eachId(element, visit);
  } else {
    visit(part);
  }
}
template <class T, class Visit, class Field, class... Fields>
void eachId(const T& part, Visit visit, Field field, Fields... fields) {
  eachId(part, [&](const auto& element) { eachId(std::invoke(field, element), visit, fields...); });
}

/// Every id at the end of the fields names a row of `to`, once that table has rows. 0 and -1 stand for none.
template <class From, class To, class... Fields>
void refers(const From& from, const To& to, Fields... fields) {
  if (to.size() == 0) return;
  std::set<int> missing;
  for (const auto& row : from)
    eachId(row, [&](int id) {
      if (id > 0 && to.find(id) == nullptr && !isAwaited(to.name(), id)) missing.insert(id);
    }, fields...);
  EXPECT_TRUE(missing.empty()) << from.name() << " names rows that " << to.name() << " doesn't have: "
                               << fmt::format("{}", fmt::join(missing, ", "));
}

std::optional<int> number(const std::string& text) {
  int found = 0;
  const auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), found);
  return fault == std::errc() && end == text.data() + text.size() ? std::optional(found) : std::nullopt;
}

/// A parameter of the items, or the skills, with this script; positions count from 1.
auto itemParam(int scriptId, std::size_t position) {
  return [=](const ItemRow& row) { return row.scriptId == scriptId ? number(row.params[position - 1]) : std::nullopt; };
}
auto skillParam(int scriptId, std::size_t position) {
  return [=](const SkillRow& row) {
    return row.scriptId == scriptId ? number(row.scriptParam[position - 1].text) : std::nullopt;
  };
}

TEST(Tables, EveryReferenceFindsItsRow) {
  test::TestLayer layer;
  loadTables();

  refers(Acupoint, Meridian, &AcupointRow::meridianId);
  refers(Acupoint, Item, &AcupointRow::needItemId);
  refers(Action, Item, &ActionRow::needInfo, &ItemCost::id);
  refers(Action, Skill, &ActionRow::skills);
  refers(Buffer, Skill, &BufferRow::touchInfo);
  refers(Chapter, Chapter, &ChapterRow::needId);
  refers(Chapter, Price, &ChapterRow::firstPrice);
  refers(Chapter, Price, &ChapterRow::price);
  refers(Chapter, Item, &ChapterRow::price1);
  refers(Chapter, Item, &ChapterRow::price2);
  refers(Copies, Price, &CopiesRow::pricesId);
  refers(DailyActivity, Copies, &DailyActivityRow::copiesList);
  refers(EquipReCreate, Item, &EquipReCreateRow::openNeedId);
  refers(EquipReCreate, Item, &EquipReCreateRow::reCreateInfo, &ReCreateCost::needId);
  refers(Item, Item, &ItemRow::produceId);
  refers(Item, Item, &ItemRow::fuseItemId);
  refers(Item, Item, &ItemRow::comId);
  refers(Item, Chapter, &ItemRow::originInfo, &ItemOrigin::param1);
  refers(Item, Price, itemParam(3, 1));
  refers(Item, Item, itemParam(3, 2));
  for (const std::size_t position : {1, 3, 5, 7, 9}) refers(Item, Item, itemParam(8, position));
  refers(Item, Plaster, itemParam(9, 1));
  refers(MenPai, Item, &MenPaiRow::item);
  refers(Meridian, Meridian, &MeridianRow::needMeridianId);
  refers(Meridian, Plaster, &MeridianRow::passBuffId1);
  refers(Meridian, Plaster, &MeridianRow::passBuffId2);
  refers(Price, Item, &PriceRow::itemInfo, &PriceItems::rateInfo, &PriceItem::id);
  refers(SceneCL, Item, &SceneCLRow::dropList);
  refers(Skill, Skill, skillParam(11, 4));
  refers(Skill, Skill, skillParam(15, 2));
  refers(Skill, Skill, skillParam(15, 4));
  refers(Skill, Skill, skillParam(20, 2));
  refers(Title, Buffer, &TitleRow::buffId1);
  refers(Title, Buffer, &TitleRow::buffId2);

  // The small host has kung fu and opponents for a part of the game only: what the tables above ask of it (the kung fu
  // of books, the opponents of story levels and copies) isn't checked.
  refers(Kongfu, Action, &KongfuRow::action);
  refers(Kongfu, Item, &KongfuRow::breakInfo, &KongfuBreak::needInfo);
  refers(Kongfu, Kongfu, &KongfuRow::activeId);
  refers(Npc, Kongfu, &NpcRow::kongfu, &NpcKongfu::kongfuId);
  refers(Shop, Item, &ShopRow::itemId);

  for (const Awaited& rows : gAwaited)
    EXPECT_TRUE(rows.isNamed) << "The rows " << rows.first << " to " << rows.last << " of " << rows.table
                              << " stand now, as far as they are named: take them out of the list above";
}

TEST(Tables, EveryOperationResultHasACode) {
  test::TestLayer layer;
  loadTables();
  std::map<int, std::string> names;
  for (const OpResultRow& row : OpResult) names[row.code] = row.id;
  eopr::init(names);

  using namespace eopr;
  for (const Result& result :
       {Ok, CheckNameTooLess, CheckNameTooLong, CheckNameFilter, LoginPlayerReName, FactionRepeatName,
        FactionNameNoNumber, FactionNameFilter, FactionDescFilter, UseItemLess, UseItemNumLess, UseItemError,
        UseItemEnergyErr, UseItemNoSpace, ItemCanNotUse, TitleHas, HeroMaxNum})
    EXPECT_NO_THROW(result.code()) << result.name;
}

}  // namespace
}  // namespace kx::settings
