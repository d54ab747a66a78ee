#include "settings/Item/BreakItem.hpp"

#include "settings/Item/Item.hpp"
#include "settings/Item/params.hpp"
#include "settings/Story/numbering.hpp"

#include <boost/algorithm/string/erase.hpp>
#include <fmt/core.h>

namespace kx::settings {

using namespace egame;

/// The difference between the ids of a break item and its fragment.
static constexpr int kToItem = 16'000;

/// The last two digits of the id determine the kind of kung fu. Higher numbers are items that aren't in use.
static std::string_view kindOf(int id) {
  static constexpr std::pair<int, std::string_view> kKindsByLastPlace[] = {
      {4, "轻功"}, {9, "内功"}, {13, "外功"}, {18, "杂学"}, {22, "刀法"}, {26, "剑法"}, {30, "拳法"}, {34, "奇门"}};
  for (const auto& [last, kind] : kKindsByLastPlace)
    if (id % 100 <= last) return kind;
  return {};
}

bool isBreakItem(const ItemRow& item) {
  return hasParams<BreakParams>(item.scriptId.value_or(0)) && !kindOf(item.id).empty();
}

static std::string effectOf(const ItemRow& item) {
  const int value = paramsOf<BreakParams>(item.params).value_or(BreakParams()).value;
  return value < 0 ? tr("【内力】消耗降低【%s】点；", -value) : tr("武学【威力】提高【%s】点；", value);
}

static std::string purposeOf(const ItemRow& item) { return tr("可用于突破【%s】武学；", tr(kindOf(item.id))); }

/// The story level that drops the item, or its fragment if it isn't white: "（第11关）".
static std::string placeOf(const ItemRow& item) {
  if (item.originInfo.empty()) return {};
  const int level = item.originInfo.front().param1;
  const std::string place = isElite(level) ? tr("精英第%d关", numberOf(level)) : tr("第%d关", level);
  return item.quality == Quality::White ? tr("（%s）", place) : tr("（残卷在%s）", place);
}

/// Corresponding levels of the tiers drop the same item in increasing quality.
static std::vector<ItemOrigin> originOf(const ItemRow& item, const ItemRow& white) {
  std::vector<ItemOrigin> origin = white.originInfo;
  for (ItemOrigin& level : origin) level.param1 += kLevelsOfTier * (code(item.quality) - code(Quality::White));
  return origin;
}

/// If the fragment has a row, its `name` and `desc` are used as the names of the item.
static void completeFragment(ItemRow& fragment, const ItemRow& item) {
  const int quality = code(item.quality);
  const std::string title = fragment.desc.empty() ? tr(item.name) : fragment.desc.shown;
  if (fragment.name.empty()) fragment.name = boost::erase_all_copy(item.name, "·");
  fragment.id = item.id - kToItem;
  fragment.class_ = ItemType::Broken;
  makeFrom(Item, fragment, [&] { followQuality(fragment, item.quality); });
  if (fragment.icon.empty()) fragment.icon = propIcon(9'532'000 + 100 * quality);
  if (fragment.price == 0) fragment.price = 100 * quality;
  if (fragment.source.empty()) fragment.source = "突破";
  if (!fragment.point) fragment.point = -1;
  if (!fragment.needNum) fragment.needNum = 5;
  fragment.produceId = item.id;
  fragment.desc.shown = purposeOf(item) + "\n" + tr("%s残卷；\n集齐【%s】卷可合成完整的一部", title, *fragment.needNum);
}

void completeBreakItems(std::vector<ItemRow>& items) {
  std::vector<ItemRow> added;
  for (ItemRow& item : items) {
    if (!isBreakItem(item)) continue;
    ItemRow* fragment = findRow(items, item.id - kToItem);
    if (fragment == nullptr) fragment = &added.emplace_back();
    completeFragment(*fragment, item);

    const int quality = code(item.quality);
    if (item.quality != Quality::White) {
      item.fuseItemId = item.id - kToItem;
      if (const ItemRow* white = findRow(items, item.id - 100 * (quality - 1)))
        item.originInfo = originOf(item, *white);
    }
    item.name = tr(item.name);
    item.desc.shown = effectOf(item) + "\n" + purposeOf(item) + "\n" + item.desc.shown + placeOf(item);
    if (item.icon.empty()) item.icon = fmt::format("images/icon/itemkongfu/tupo0{}.png", quality);
  }
  std::ranges::move(added, std::back_inserter(items));
}

}  // namespace kx::settings
