/*
 * Checks and completes the written item rows, and derives further ones from other tables.
 * `complete` looks at a single row: it checks the parameters and the rules of its class, and fills
 * a book from its kung fu. `finish` works on the whole table: it adds needles, boxes and
 * placeholders, fills fragments from what they compose, translates equipment names and then
 * completes the break items. Fragments copy the quality and the untranslated name of what they
 * compose, so `finish` needs rows that have been through `complete`, and its own steps must keep
 * their order.
 */
#include "settings/Item/Item.hpp"

#include "global/GameSet.hpp"
#include "settings/Item/BreakItem.hpp"
#include "settings/Item/Needle.hpp"
#include "settings/Item/Placeholder.hpp"
#include "settings/Item/TierBox.hpp"
#include "settings/Item/params.hpp"
#include "settings/Kongfu/Art.hpp"
#include "settings/Player/MenPaiKongfu.hpp"
#include "settings/params_check.hpp"
#include "settings/placeholders.hpp"

#include <fmt/core.h>

namespace kx::settings {

using namespace egame;

AttrRange AttrRange::from(const Json& json) {
  AttrRange range;
  if (isRecord(json)) {
    readFields(json, range);
    // Without this, a record with just one of the two would silently leave the other at 0. A plain
    // 5 takes the other branch and gives 5 to 5.
    if (sizeOf(json) != 2) convert::wrongValue("a range needs min and max");
    if (range.min > range.max) convert::wrongValue("min is above max");
  } else {
    read(json, range.min);
    range.max = range.min;
  }
  return range;
}

AddAttrNumRate AddAttrNumRate::from(const Json& json) {
  auto [sum, rates] = readWeights(json, 0, global::GameSet::MaxEquipAttrs);
  return {sum, std::move(rates)};
}

/// The requirements for learning a kung fu, from the list of the sect that teaches it.
static std::vector<KongfuNeed> needOf(int kongfuId) {
  // If several rows teach the same kung fu, the first one counts.
  const auto taught =
      std::ranges::find(MenPaiKongfu, kongfuId, [](const MenPaiKongfuRow& row) { return row.kongfuId.id; });
  // A kung fu that no sect teaches, or whose row names no earlier kung fu, has no requirements. A
  // missing level counts as 0.
  if (taught == MenPaiKongfu.end() || !taught->befKongufId) return {};
  return {{*taught->befKongufId, taught->befKongufLv.value_or(0)}};
}

void followQuality(ItemRow& item, Quality quality) {
  // White is the default of the field, so a written white can't be told from a missing quality and
  // is replaced. Writing the derived quality itself is accepted too.
  if (item.quality != Quality::White && item.quality != quality)
    convert::wrongValue("quality follows from what it teaches or composes: leave it out");
  item.quality = quality;
}

/// Fills in what the row of a book leaves out from its kung fu. If the book has a name of its own, its description is
/// the kung fu's title.
static void completeBook(ItemRow& book) {
  const ArtRow& art = Art[*book.kongfuId];
  if (art.title.empty()) convert::wrongValue(fmt::format("Art {}, which this book teaches, has no title", art.id));
  // The title goes to one field at most: a book with neither name nor description gets the name,
  // and its description stays empty.
  if (book.name.empty())
    book.name = art.title;
  else if (book.desc.empty())
    book.desc = Text(art.title);
  followQuality(book, art.quality);
  book.kongfuType = art.attrType;
  const int quality = code(art.quality);
  // For quality 3 this gives 45 points, and a price of 150 below. The points are optional fields,
  // so a written 0 is kept, while a price of 0 counts as left out.
  if (!book.point) book.point = 5 * quality * quality;
  // The source is compared in Chinese, so this has to run before `complete` translates it.
  if (!book.goldenCopiesPoint) book.goldenCopiesPoint = art.quality == Quality::Gold && book.source == "野外" ? 10 : 0;
  if (book.price == 0) book.price = 50 * quality;
  if (book.icon.empty()) book.icon = fmt::format("images/icon/itemkongfu/kongfuicon_0{}.png", code(art.attrType));
  if (book.need.empty()) book.need = needOf(art.id);
}

std::string propIcon(int id) { return fmt::format("images/icon/prop/{}.png", id); }

/// Checks the parameters that a row gives its script.
static void checkParams(const ItemRow& item, const Visitor& visitor = {}) {
  // Parameters go by position, so an empty text is a gap and not an error.
  for (const std::string& text : item.params)
    if (!text.empty() && !readNumber(text)) convert::wrongValue("expected a number, not " + text);
  const int script = item.scriptId.value_or(0);
  checkParams(ItemParams(), script, item.params, visitor);
  // Items and counts alternate, so both of a pair must be filled or both empty. `at + 1` stays in
  // bounds because the number of parameters, 10, is even.
  for (std::size_t at = 0; hasParams<ChoiceParams>(script) && at < item.params.size(); at += 2)
    if (item.params[at].empty() != item.params[at + 1].empty())
      convert::wrongValue("each item needs a count, and each count an item");
}

void ItemRow::eachReference(const CheckReference& check) const {
  checkParams(*this, {.reference = [&](std::string_view table, int row) { check("params", table, row); }});
  // The key of a title consists of two parameters together, so it is checked here as a pair.
  if (hasParams<TitleParams>(scriptId.value_or(0))) {
    const TitleParams title = paramsOf<TitleParams>(params).value();
    check("params", "Title", {title.TitleId, title.TitleLv});
  }
  for (const ItemOrigin& origin : originInfo)
    check("originInfo", origin.type == propOriginType::Chapter ? "Chapter" : "Scene", origin.param1);
}

/// The names of fragments and the sources of fragments and props aren't translated, nor is the source "0". The names of
/// equipment and break items are translated in `finish`, after their fragments have been named after them.
void ItemRow::complete() {
  using enum ItemType;
  if (!scriptId && std::ranges::any_of(params, std::not_fn(&std::string::empty)))
    convert::wrongValue("params need a scriptId");
  convert::within("params", [&] { checkParams(*this); });
  if (class_ == Equip && (!equipPoint || !limitLv)) convert::wrongValue("equipment needs equipPoint and limitLv");
  // This compares two truths: having a weapon type, and being in the weapon slot.
  // `equipmentFragmentIcon` relies on it when it reads the weapon type without a check.
  if (equipPoint && weaponType.has_value() != (equipPoint == EquipPoint::Weapon))
    convert::wrongValue("a weapon needs weaponType, and only a weapon can have it");
  if (class_ == ItemType::Kongfu && !kongfuId) convert::wrongValue("a book needs kongfuId");
  if (class_ == Equip && maxCount != 1) convert::wrongValue("maxCount must be 1 for equipment");
  // Pieces for the forge slot are exempt, since they aren't worn.
  if (class_ == Equip && equipPoint != EquipPoint::Forge && (attrs.empty() || addAttrNumRate.allRate == 0))
    convert::wrongValue("equipment that can be worn needs attrs and addAttrNumRate");
  // Break items are passed over here and for the name below, because `completeBreakItems` handles
  // them in `finish`.
  if (icon.empty() && class_ == Prop && !isBreakItem(*this)) icon = propIcon(id);
  if (icon.empty() && class_ == Equip) icon = fmt::format("images/icon/equip/{}.png", id);
  // This must precede the translations below: it compares the source in Chinese, and can set the
  // name to a title that still has to be translated.
  if (kongfuId) completeBook(*this);
  if (class_ != Broken && class_ != Equip && !isBreakItem(*this)) name = Text(name).shown;
  if (class_ != Broken && class_ != Prop && source != "0") source = Text(source).shown;
}

/// The fragments for one book are worth as many points as the book. The description can have placeholders for the title
/// and the number: "《%s》秘籍的残本；\n集齐【%s】本可合成完整的秘籍".
static void completeBookFragment(ItemRow& fragment, const ItemRow& book) {
  const ArtRow& art = Art[*book.kongfuId];
  const int quality = code(book.quality);
  if (fragment.name.empty()) fragment.name = art.title;
  followQuality(fragment, book.quality);
  // For a blue book, quality 3, this asks for 15 fragments of 3 points each: the 45 points that
  // `completeBook` gives the book by default.
  if (!fragment.needNum) fragment.needNum = 5 * quality;
  if (!fragment.point) fragment.point = quality;
  if (fragment.price == 0) fragment.price = 50 * quality * quality;
  if (fragment.icon.empty()) fragment.icon = fmt::format("images/icon/broken/brokenicon_0{}.png", code(art.attrType));
  fill(fragment.desc, Text(art.title).shown, *fragment.needNum);
}

// Weapons have a picture for each weapon type, armour one for each slot, counted from the coat.
// Slots beyond the ring have none, so their fragments must name an icon themselves.
static std::string equipmentFragmentIcon(const ItemRow& equipment) {
  constexpr std::array weapons{95338603, 95338601, 95338602, 95338604};
  constexpr std::array armour{"yifu", "yaodai", "xiezi", "xianglian", "hufu", "hushou", "jiezhi"};
  if (equipment.equipPoint == EquipPoint::Weapon) return propIcon(weapons.at(code(*equipment.weaponType) - 1));
  if (*equipment.equipPoint > EquipPoint::Ring) convert::wrongValue("icon is missing");
  return fmt::format("images/icon/prop/{}sui.png", armour.at(code(*equipment.equipPoint) - code(EquipPoint::Coat)));
}

/// Gold equipment needs more fragments with each tier, red equipment only in the highest ones.
static void completeEquipmentFragment(ItemRow& fragment, const ItemRow& equipment) {
  const bool isWeapon = equipment.equipPoint == EquipPoint::Weapon;
  const bool isRed = equipment.quality == Quality::Red;
  const int tier = *equipment.limitLv;
  // The last digit of the equipment's id sets the prices of armour fragments slightly apart.
  const int variant = equipment.id % 10;
  if (fragment.name.empty()) fragment.name = equipment.name + "碎片";
  followQuality(fragment, equipment.quality);
  if (!fragment.point) fragment.point = -1;
  // Gold of tier 4 needs 8. At tier 5, a red weapon still needs 10 but red armour already 15.
  if (!fragment.needNum) fragment.needNum = !isRed ? 2 * tier : tier < (isWeapon ? 6 : 5) ? 10 : 15;
  // Gold armour of tier 4 whose id ends in 3 gives 400 + 250 + 15 = 665.
  if (fragment.price == 0) fragment.price = 100 * tier + (isRed ? 300 : 250) + (isWeapon ? 0 : 5 * variant);
  if (fragment.icon.empty()) fragment.icon = equipmentFragmentIcon(equipment);
  // The equipment's name is still untranslated at this point, hence `tr`.
  fill(fragment.desc, *fragment.needNum, tierWord(tier), tr(equipment.name));
}

// Finds the row that a generated or completed item depends on by reversing the id arithmetic:
// needle 1235 belongs to kind 123, and box 95404010 to kind 10. Fragments point to what they
// compose.
RowReference ItemRow::followsFrom() const {
  if (class_ == ItemType::Plaster) return {"Needle", RowKey(id / 10)};
  if (class_ == ItemType::Broken) return {"Item", RowKey(produceId.value_or(0).id)};
  return {"TierBox", RowKey(id % 1000)};
}

void ItemRow::finish(std::vector<ItemRow>& rows) {
  // A count rather than an iterator, because adding rows can reallocate the vector.
  const auto written = static_cast<std::ptrdiff_t>(rows.size());
  addNeedles(rows);
  addTierBoxes(rows);
  addPlaceholders(rows);
  std::ranges::sort(rows.begin() + written, rows.end(), {}, &ItemRow::id);
  // Merging needs both parts sorted, so the written rows must already be in order of id; just the
  // added ones are sorted above.
  std::ranges::inplace_merge(rows, rows.begin() + written, {}, &ItemRow::id);
  for (ItemRow& fragment : rows) {
    if (fragment.class_ != ItemType::Broken || fragment.produceId.value_or(0).id < 1) continue;
    // The pointer stays valid because this loop adds no rows.
    const ItemRow* made = findRow(rows, *fragment.produceId);
    makeFrom(Item, fragment, [&] {
      if (made == nullptr) convert::wrongValue(fmt::format("produceId: Item has no row {}", fragment.produceId->id));
      if (made->kongfuId) completeBookFragment(fragment, *made);
      if (made->equipPoint) completeEquipmentFragment(fragment, *made);
      // This also covers fragments of things that are neither book nor equipment, such as broken
      // needles, for which nothing is filled in here.
      if (fragment.needNum.value_or(0) < 1) convert::wrongValue("needNum must be positive");
    });
  }
  // Not before the loop above, which builds fragment names from the untranslated ones.
  for (ItemRow& item : rows)
    if (item.class_ == ItemType::Equip) item.name = Text(item.name).shown;
  completeBreakItems(rows);
  // Comes last so that names filled in above count, and added rows are checked too.
  for (const ItemRow& item : rows)
    if (item.name.empty()) throw RowError(Item, item, "name is missing");
}

// Starts from all the fields and then clears those that mean nothing for the class.
Value ItemRow::toValue() const {
  using enum ItemType;
  const Value all = convert::getFields(this, convert::gettersOf<ItemRow>());
  const auto leaveOut = [&](std::initializer_list<const char*> fields) {
    for (const char* field : fields) all.record()->set(field, {});
  };
  if (class_ != Equip) leaveOut({"sex", "attrs", "addAttrNumRate"});
  if (class_ != Kongfu) leaveOut({"need"});
  if (class_ == Equip || class_ == Kongfu) leaveOut({"originInfo"});
  if (!scriptId) leaveOut({"params"});
  return all;
}

}  // namespace kx::settings
