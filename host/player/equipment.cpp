/*
 * Rolls the attributes of equipment and carries out what a player does with it: wearing, forging,
 * inheriting levels and changing extra attributes. An operation copies the pieces into `Piece`,
 * refuses what isn't allowed, takes payment if it has a price, edits the copies and writes them
 * back with `setItem`. `forge` consumes items before a payment that may be refused, so it has to
 * run in `Player::attempt`, which discards the changes of a refused operation. Operations that
 * draw random numbers refuse before the first draw and return `Outcome::rolled`, as `attempt`
 * demands.
 */
#include "host/player/equipment.hpp"

#include "base/layer.hpp"
#include "global/EquipMoney.hpp"
#include "global/GameSet.hpp"
#include "global/YueliLvFunc.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/ItemAttrs.hpp"
#include "settings/Item/ItemAttrsRate.hpp"
#include "settings/Item/ItemForge.hpp"

namespace kx::host {

using namespace egame;
using common_fun::EquipAttrs;
using global::EquipMoney;
using global::YueliLvFunc;
using settings::ItemRow;

// Rolls

static int rollCount(const settings::AddAttrNumRate& counts) {
  if (counts.allRate == 0) return 0;
  const auto drawn = Layer::current().random().pick(counts.rates, counts.allRate, &std::pair<const int, int>::second);
  return drawn == counts.rates.end() ? 0 : drawn->first;
}

/// Each position of an extra attribute has its own part of the attribute's range.
static double rollAmount(const ItemRow& row, const settings::ExtraAttr& attr, int position) {
  const settings::ItemAttrsRateRow& part = settings::ItemAttrsRate[{*row.limitLv, row.quality, position}];
  // The part is in thousandths of the range: from 100 to 200, a roll of 400 gives 100 + 100 * 400
  // / 1000 = 140.
  return attr.min + (attr.max - attr.min) * roll(part.min, part.max) / 1000;
}

static std::span<const settings::ExtraAttr> poolOf(const ItemRow& row) {
  const auto* pool = settings::ItemAttrs.find({row.limitLv.value(), row.quality, row.equipPoint.value()});
  return pool == nullptr ? std::span<const settings::ExtraAttr>() : pool->attrs;
}

static bool has(const EquipAttrs& attrs, PlayerAttr attr) {
  return std::ranges::find(attrs, attr, &global::EquipAttr::key) != attrs.end();
}

/// Rolls an attribute that isn't among `others`; nothing if the pool has no other.
static std::optional<global::EquipAttr> rollExtraAttr(const ItemRow& row, const EquipAttrs& others, int position) {
  // Filters before drawing, so one draw is enough, however many attributes are taken. Nothing is
  // drawn if none is left.
  std::vector<settings::ExtraAttr> left;
  for (const settings::ExtraAttr& attr : poolOf(row))
    if (!has(others, attr.id)) left.push_back(attr);
  if (left.empty()) return {};
  const settings::ExtraAttr& drawn = left[roll(0, static_cast<int>(left.size()) - 1)];
  return global::EquipAttr{drawn.id, rollAmount(row, drawn, position)};
}

// The new attribute goes to the end, so its position is one more than the current number: the
// third is rolled with the part of the range for position 3. Adds nothing if the pool has no other
// attribute.
static void addExtraAttr(const ItemRow& row, EquipAttrs& attrs) {
  if (const auto rolled = rollExtraAttr(row, attrs, static_cast<int>(attrs.size()) + 1)) attrs.push_back(*rolled);
}

BagItem newItem(int typeId) {
  BagItem made{.typeId = typeId};
  const ItemRow* row = settings::Item.find(typeId);
  // Items that aren't equipment have only their type and draw no random numbers.
  if (row == nullptr || !row->equipPoint) return made;
  for (const auto& [attr, range] : row->attrs) made.attrs.push_back({attr, double(roll(range.min, range.max))});
  for (int left = rollCount(row->addAttrNumRate); left > 0; --left) addExtraAttr(*row, made.addAttrs);
  return made;
}

// `attrs` keeps the amounts as rolled and the level is applied on reading, so forging and
// inheriting change only `lv` and `exp`. Empty for an unknown item type.
EquipAttrs baseAttrsOf(const BagItem& piece) {
  const ItemRow* row = settings::Item.find(piece.typeId);
  return row == nullptr ? EquipAttrs() : common_fun::getEquipAddAttrs(piece.lv, piece.attrs, row->quality);
}

// Wearing

static Outcome paySilver(Player& player, double silver) {
  // The conversion drops a fraction: a price of 12.9 costs 12.
  return player.pay({{global::GameSet::moneyItemId, static_cast<int>(silver)}}, elog::LogItem::Equip);
}

/// A piece of equipment and its row. False if the slot holds none; forging materials don't count.
struct Piece {
  // A copy: edits take effect only when it is passed to `setItem`, and it survives changes of the
  // slot.
  BagItem item;
  const ItemRow* row = nullptr;

  Piece(const Player& player, const EquipPlace& at) {
    const BagItem* found = player.findItem(at.bagType, at.idx);
    if (found == nullptr) return;
    const ItemRow* of = settings::Item.find(found->typeId);
    if (of == nullptr || !of->equipPoint || of->equipPoint == EquipPoint::Forge) return;
    item = *found;
    row = of;
  }
  explicit operator bool() const { return row != nullptr; }
  int tier() const { return *row->limitLv; }
  Quality quality() const { return row->quality; }
  int maxForgeLv() const { return common_fun::getEquipMaxForgeLv(quality(), tier()); }
};

Outcome wear(Player& player, int slot) {
  const Piece piece(player, {BagType::Item, slot});
  if (!piece) return {results::EquipNone};
  if (piece.tier() > player.info().lv) return {results::TierLess, {piece.tier()}};
  if (piece.row->sex != Sex::None && piece.row->sex != player.info().sex) return {results::EquipSex};
  // The equip point is also the slot in the bag of worn equipment, so there is one piece for each
  // point.
  const int point = code(*piece.row->equipPoint);
  const BagItem* worn = player.findItem(BagType::Equip, point);
  // Copied, because `setItem` overwrites the entry that `worn` points to. If nothing was worn, the
  // empty item clears the bag slot.
  const BagItem before = worn == nullptr ? BagItem() : *worn;
  player.setItem(BagType::Equip, point, piece.item, elog::LogItem::Equip);
  player.setItem(BagType::Item, slot, before, elog::LogItem::Equip);
  return {};
}

Outcome takeOff(Player& player, EquipPoint point) {
  const Piece piece(player, {BagType::Equip, code(point)});
  if (!piece) return {results::EquipNone};
  const int slot = player.emptySlot();
  if (slot == 0) return {eopr::UseItemNoSpace, {1}};
  player.setItem(BagType::Item, slot, piece.item, elog::LogItem::Equip);
  player.setItem(BagType::Equip, code(point), {}, elog::LogItem::Equip);
  return {};
}

// Forging

/// The forge points that a piece lacks to its maximum level.
static int neededPoints(const Piece& piece) {
  // Points already collected count. Example: level 2 of 4 with 30 points, where levels 3 and 4
  // need 100 and 200, gives -30 + 100 + 200 = 270.
  int points = -piece.item.exp;
  for (int lv = piece.item.lv; lv < piece.maxForgeLv(); ++lv)
    points += settings::ItemForge[lv + 1].needPoint[piece.quality()];
  return points;
}

/// Consumes the equipment in these slots, except for pieces that aren't needed: the most valuable ones are spared
/// first. Returns the forge points of what is consumed, or nothing if a slot holds no equipment.
static std::optional<int> consume(Player& player, const Piece& into, const std::set<int>& slots) {
  std::multimap<int, int, std::greater<>> offered;  // slots by forge points
  int points = 0;
  for (const int slot : slots) {
    const BagItem* item = player.findItem(BagType::Item, slot);
    const ItemRow* row = item == nullptr ? nullptr : settings::Item.find(item->typeId);
    // Nothing has been consumed yet, so one bad slot leaves the bag as it is. Unlike in `Piece`,
    // forging materials are accepted.
    if (row == nullptr || !row->equipPoint) return {};
    const int worth = common_fun::getEquipFrogePoint(into.tier(), *row->limitLv, item->lv, row->quality);
    offered.emplace(worth, slot);
    points += worth;
  }
  const int needed = neededPoints(into);
  // From the highest worth down, a piece is spared if the rest still suffices. Example: 80, 50 and
  // 30 are offered and 100 are needed. Without the 80 only 80 remain, so it is consumed; without
  // the 50, 110 remain, so it is spared; the 30 is consumed, and 110 is returned.
  for (const auto& [worth, slot] : offered)
    if (points - worth >= needed)
      points -= worth;
    else
      player.setItem(BagType::Item, slot, {}, elog::LogItem::Equip);
  return points;
}

static void addForgePoints(BagItem& item, int points, Quality quality, int maxLv) {
  item.exp += points;
  // `exp` counts from the current level. Example: level 2 with 30 points gets 150; level 3 needs
  // 100, so the piece ends at level 3 with 80, if level 4 needs more. The level is checked first,
  // so no row above the maximum is read.
  while (item.lv < maxLv && item.exp >= settings::ItemForge[item.lv + 1].needPoint[quality])
    item.exp -= settings::ItemForge[++item.lv].needPoint[quality];
  if (item.lv == maxLv) item.exp = 0;
}

Outcome forge(Player& player, const EquipPlace& at, const std::set<int>& consumed) {
  if (Outcome refusal = player.checkLv(&YueliLvFunc::isSmithyStrLv); !refusal.isOk()) return refusal;
  if (consumed.empty()) return {eopr::UseItemNumLess};
  Piece piece(player, at);
  // A piece can't be consumed for itself. For a worn piece `idx` is an equip point, which may
  // equal a bag slot by chance.
  if (!piece || (at.bagType == BagType::Item && consumed.contains(at.idx))) return {results::EquipNone};
  const int maxLv = piece.maxForgeLv();
  if (piece.item.lv >= maxLv) return {results::ForgeLvMost};
  // Before the payment, because the price depends on the points of what is really consumed.
  const std::optional<int> points = consume(player, piece, consumed);
  if (!points) return {results::EquipNone};
  const double silver =
      common_fun::getEquipFrogeMoney(piece.item.lv, piece.tier(), *points, piece.item.exp, piece.quality());
  if (Outcome paid = paySilver(player, silver); !paid.isOk()) return paid;
  addForgePoints(piece.item, *points, piece.quality(), maxLv);
  player.setItem(at.bagType, at.idx, piece.item, elog::LogItem::Equip);
  return {};
}

/// The maximum forge points that a piece can hold without reaching the next level.
static int maxForgeExp(const Piece& piece) {
  const int lv = piece.item.lv;
  return lv >= piece.maxForgeLv() ? 0 : settings::ItemForge[lv + 1].needPoint[piece.quality()] - 1;
}

Outcome inherit(Player& player, const EquipPlace& from, const EquipPlace& to) {
  if (Outcome refusal = player.checkLv(&YueliLvFunc::isSmithyRecLv); !refusal.isOk()) return refusal;
  Piece giver(player, from), heir(player, to);
  if (!giver || !heir) return {results::EquipNone};
  // Also refuses the same place given twice, since its levels are equal.
  if (giver.item.lv <= heir.item.lv) return {results::InheritNone};
  if (giver.item.lv > heir.maxForgeLv()) return {results::InheritMost};
  const double silver = EquipMoney::Inherit(code(giver.quality()), giver.tier(), giver.item.lv, code(heir.quality()),
                                            heir.tier());
  if (Outcome paid = paySilver(player, silver); !paid.isOk()) return paid;
  std::swap(giver.item.lv, heir.item.lv);
  std::swap(giver.item.exp, heir.item.exp);
  // The points for a level depend on the quality, so swapped points may be too many. Example: 150
  // points on a piece whose next level needs 120 become 119; at the maximum level they become 0.
  for (Piece* piece : {&giver, &heir}) piece->item.exp = std::min(piece->item.exp, maxForgeExp(*piece));
  player.setItem(from.bagType, from.idx, giver.item, elog::LogItem::Equip);
  player.setItem(to.bagType, to.idx, heir.item, elog::LogItem::Equip);
  return {};
}

// Extra attributes

Outcome fuse(Player& player, const EquipPlace& from, const EquipPlace& to, int position) {
  if (Outcome refusal = player.checkLv(&YueliLvFunc::isSmithyConLv); !refusal.isOk()) return refusal;
  Piece giver(player, from), taker(player, to);
  // The giver is cleared at the end, so the two places have to differ.
  if (!giver || !taker || std::tie(from.bagType, from.idx) == std::tie(to.bagType, to.idx)) return {results::EquipNone};
  if (position < 1 || position > std::ssize(giver.item.addAttrs)) return {results::ExtraAttrNone};
  const global::EquipAttr& attr = giver.item.addAttrs[position - 1];
  EquipAttrs& attrs = taker.item.addAttrs;
  if (taker.item.fused) return {results::ExtraAttrFused};
  if (std::ssize(attrs) >= global::GameSet::MaxEquipAttrs) return {results::ExtraAttrMost};
  if (has(attrs, attr.key)) return {results::ExtraAttrHas};
  if (Outcome paid = paySilver(player, EquipMoney::Fusion(code(taker.quality()), taker.tier())); !paid.isOk())
    return paid;
  attrs.push_back(attr);
  // Remembers which attribute `fuseBack` has to remove, and blocks a second fusion. The key is
  // enough, because no other attribute of the taker has it.
  taker.item.fused = attr.key;
  player.setItem(from.bagType, from.idx, {}, elog::LogItem::Equip);
  player.setItem(to.bagType, to.idx, taker.item, elog::LogItem::Equip);
  return {.more = {{"newIdx", to.idx}}};
}

Outcome fuseBack(Player& player, const EquipPlace& at) {
  Piece piece(player, at);
  if (!piece) return {results::EquipNone};
  if (!piece.item.fused) return {results::ExtraAttrNone};
  if (Outcome paid = paySilver(player, EquipMoney::FusionBack(code(piece.quality()), piece.tier())); !paid.isOk())
    return paid;
  // Attributes behind the removed one move down a position. The comparison still needs `fused`, so
  // it is reset afterwards.
  std::erase_if(piece.item.addAttrs, [&](const global::EquipAttr& attr) { return attr.key == piece.item.fused; });
  piece.item.fused.reset();
  player.setItem(at.bagType, at.idx, piece.item, elog::LogItem::Equip);
  return {};
}

/// The positions that aren't locked, counted from 1. Empty if all are locked, or if a locked one doesn't exist.
static std::vector<int> openPositions(const BagItem& item, const std::set<int>& locked) {
  std::vector<int> open;
  for (int position = 1; position <= std::ssize(item.addAttrs); ++position)
    if (!locked.contains(position)) open.push_back(position);
  // A locked position that doesn't exist makes the sum too large: with 3 attributes, locking 2
  // gives 2 + 1 = 3, but locking 5 gives 3 + 1 = 4.
  return open.size() + locked.size() == item.addAttrs.size() ? open : std::vector<int>();
}

Outcome rollExtraAttrs(Player& player, const EquipPlace& at, const std::set<int>& locked) {
  Piece piece(player, at);
  if (!piece) return {results::EquipNone};
  const std::vector<int> open = openPositions(piece.item, locked);
  if (open.empty()) return {results::ExtraAttrNone};
  const int silver = common_fun::getEquipChangeAttrMoney(piece.tier(), piece.quality(), *piece.row->equipPoint,
                                                         static_cast<int>(locked.size()));
  // Paid before the first draw, because `attempt` throws if an operation refuses after drawing.
  if (Outcome paid = paySilver(player, silver); !paid.isOk()) return paid;
  for (const int position : open) {
    global::EquipAttr& attr = piece.item.addAttrs[position - 1];
    const auto pool = poolOf(*piece.row);
    attr.val = rollAmount(*piece.row, *std::ranges::find(pool, attr.key, &settings::ExtraAttr::id), position);
  }
  player.setItem(at.bagType, at.idx, piece.item, elog::LogItem::Equip);
  return Outcome::rolled({});
}

static Outcome payItem(Player& player, common_fun::NeededItem item, int silver) {
  return player.pay({{item.id, item.count}, {global::GameSet::moneyItemId, silver}}, elog::LogItem::Equip);
}

Outcome recreateExtraAttrs(Player& player, const EquipPlace& at, const std::set<int>& locked) {
  Piece piece(player, at);
  if (!piece) return {results::EquipNone};
  const std::vector<int> open = openPositions(piece.item, locked);
  if (open.empty()) return {results::ExtraAttrNone};
  const auto price = std::tuple(piece.tier(), piece.quality(), *piece.row->equipPoint, static_cast<int>(locked.size()));
  if (Outcome paid = payItem(player, std::apply(common_fun::getEquipReCreateItem, price),
                             std::apply(common_fun::getEquipReCreateMoney, price));
      !paid.isOk())
    return paid;

  EquipAttrs& attrs = piece.item.addAttrs;
  // Starts with the locked attributes and grows with each new one, so none is drawn twice.
  // Example: with position 2 of 3 locked, position 1 avoids the attribute at 2, and position 3
  // avoids those at 1 and 2.
  EquipAttrs others;
  for (const int position : locked) others.push_back(attrs[position - 1]);
  for (const int position : open)
    others.push_back(attrs[position - 1] = rollExtraAttr(*piece.row, others, position).value());
  // The fused attribute may have been replaced; then the piece can be fused again. The mark stays
  // if its position was locked or the same attribute was drawn.
  if (piece.item.fused && !has(attrs, *piece.item.fused)) piece.item.fused.reset();
  player.setItem(at.bagType, at.idx, piece.item, elog::LogItem::Equip);
  return Outcome::rolled({});
}

Outcome openExtraAttr(Player& player, const EquipPlace& at) {
  Piece piece(player, at);
  if (!piece) return {results::EquipNone};
  if (std::ssize(piece.item.addAttrs) >= global::GameSet::MaxEquipAttrs) return {results::ExtraAttrMost};
  const auto grade = std::tuple(piece.tier(), piece.quality(), *piece.row->equipPoint);
  if (Outcome paid = payItem(player, std::apply(common_fun::getEquipOpenAttrItem, grade),
                             std::apply(common_fun::getEquipOpenAttrMoney, grade));
      !paid.isOk())
    return paid;
  // Appends, so the existing attributes keep their positions and amounts.
  addExtraAttr(*piece.row, piece.item.addAttrs);
  player.setItem(at.bagType, at.idx, piece.item, elog::LogItem::Equip);
  return Outcome::rolled({});
}

}  // namespace kx::host
