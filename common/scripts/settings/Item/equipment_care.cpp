#include "global/GameSet.hpp"
#include "settings/Item/EquipChangeAttrs.hpp"
#include "settings/Item/EquipReCreate.hpp"
#include "settings/Item/ItemAttrs.hpp"
#include "settings/Item/ItemAttrsRate.hpp"
#include "settings/Item/ItemForge.hpp"

/// The tables for improving equipment, all generated from a few numbers:
///
/// - Prices are proportional to the tier, as players' income is.
/// - Extra attributes grow from tier to tier like the base attributes, and the maximum of a red piece is twice that of
///   a white one, so the next tier is always an improvement.
namespace kx::settings {

using namespace egame;
using global::GameSet;

namespace {

constexpr int kTiers = 6;
constexpr std::array kQualities{Quality::White, Quality::Green, Quality::Blue,
                                Quality::Purple, Quality::Gold, Quality::Red};

/// The slots in order of price, the cheapest first.
constexpr std::array kSlots{EquipPoint::Weapon, EquipPoint::Ring,     EquipPoint::Coat,   EquipPoint::Girdle,
                            EquipPoint::Bangle, EquipPoint::Necklace, EquipPoint::Amulet, EquipPoint::Shoes};

/// Adds a row for each tier, quality and slot: make(tier, quality, slot, index of the slot in `kSlots`).
template <class Row, class Make>
void addForEach(std::vector<Row>& rows, Make make) {
  for (int tier = 1; tier <= kTiers; ++tier)
    for (const Quality quality : kQualities)
      for (int step = 0; step < int(kSlots.size()); ++step) rows.push_back(make(tier, quality, kSlots[step], step));
}

}  // namespace

void EquipChangeAttrsRow::finish(std::vector<EquipChangeAttrsRow>& rows) {
  addForEach(rows, [](int tier, Quality colour, EquipPoint slot, int step) {
    EquipChangeAttrsRow row{tier, colour, slot, {}};
    int price = tier * (100 + 400 * (code(colour) - 1) + 50 * step);
    for (int locks = 0; locks < GameSet::MaxEquipAttrs; ++locks, price *= 2) row.money[locks] = price;
    return row;
  });
}

void EquipReCreateRow::finish(std::vector<EquipReCreateRow>& rows) {
  constexpr int kOpeningItem = 9548101;
  addForEach(rows, [](int tier, Quality colour, EquipPoint slot, int step) {
    const int grade = tier * code(colour);
    EquipReCreateRow row{tier, colour, slot, {kOpeningItem}, 1, grade * (150 + 10 * step), {}};
    for (int locks = 0; locks < GameSet::MaxEquipAttrs; ++locks)
      row.reCreateInfo[locks] = {{GameSet::recastPropId}, 1 << locks, grade * (locks + 1) * (100 + 20 * step)};
    return row;
  });
}

/// The maximum of an extra attribute of a white piece of the first tier in its preferred slot. In other slots it is a
/// third of that.
struct Reach {
  PlayerAttr attr;
  int max;
  EquipPoint favouredBy;
};
static constexpr std::array kReaches{
    Reach{PlayerAttr::Hp, 139, EquipPoint::Coat},          Reach{PlayerAttr::Mp, 97, EquipPoint::Girdle},
    Reach{PlayerAttr::Attk, 23, EquipPoint::Weapon},       Reach{PlayerAttr::Def, 14, EquipPoint::Coat},
    Reach{PlayerAttr::Hit, 23, EquipPoint::Ring},          Reach{PlayerAttr::Dodge, 15, EquipPoint::Shoes},
    Reach{PlayerAttr::HpRegeneracy, 12, EquipPoint::Amulet}, Reach{PlayerAttr::MpRegeneracy, 12, EquipPoint::Bangle},
    Reach{PlayerAttr::Carom, 15, EquipPoint::Necklace},    Reach{PlayerAttr::Crit, 23, EquipPoint::Weapon}};

/// Per cent of the first tier's base attributes.
static constexpr std::array kTierGrowth{100, 138, 188, 274, 393, 558};

void ItemAttrsRow::finish(std::vector<ItemAttrsRow>& rows) {
  addForEach(rows, [](int tier, Quality colour, EquipPoint slot, int) {
    ItemAttrsRow row{tier, colour, slot, {}};
    const int growth = kTierGrowth[tier - 1] * (code(colour) + 4);  // in 500ths
    for (const Reach& reach : kReaches) {
      const int parts = reach.favouredBy == slot ? 1 : 3;
      row.attrs.push_back({reach.attr, 1, (2 * reach.max * growth / parts + 500) / 1000});
    }
    return row;
  });
}

void ItemAttrsRateRow::finish(std::vector<ItemAttrsRateRow>& rows) {
  using Part = std::pair<int, int>;
  constexpr Part kUsual{0, 500};
  constexpr std::array kFirst{kUsual, kUsual, kUsual, Part{500, 700}, Part{700, 900}, Part{900, 1000}};
  constexpr Part kSecondOfRed{400, 700};
  for (int tier = 1; tier <= kTiers; ++tier)
    for (const Quality quality : kQualities)
      for (int position = 1; position <= GameSet::MaxEquipAttrs; ++position) {
        const auto [min, max] = position == 1                               ? kFirst[code(quality) - 1]
                                : position == 2 && quality == Quality::Red ? kSecondOfRed
                                                                            : kUsual;
        rows.push_back({tier, quality, position, min, max});
      }
}

/// Each level adds a tenth of the base attributes and needs slightly more points. A consumed piece is worth points for
/// its quality, plus a tenth of those spent on it.
void ItemForgeRow::finish(std::vector<ItemForgeRow>& rows) {
  ItemForgeRow level;
  level.getPoint = {{10, 20, 60, 100, 500, 1000}};
  rows.push_back(level);
  const int highest = GameSet::MaxForgeLv[kTiers][code(Quality::Red)];
  while (level.lv < highest) {
    ++level.lv;
    const int needPoint = (46 + 4 * level.lv + 5) / 10 * 10;
    level.needPoint.figures.fill(needPoint);
    for (int& points : level.getPoint.figures) points += needPoint / 10;
    level.money = 60;
    level.val.figures.fill(1000 * level.lv);
    rows.push_back(level);
  }
}

}  // namespace kx::settings
