#include "base/log.hpp"
#include "common_fun/bag.hpp"
#include "script/base/numbered.hpp"
#include "script/item/row.hpp"
#include "script/item_s/used_item.hpp"

/// Items that hold others.
namespace kx::item_s::boxes {

/// A reward package, which may take keys to open.
class CScItem003 : public Numbered<CScItem003, UsedItem> {
 public:
  CScItem003() : Numbered(item::kBoxParams) {}

 protected:
  Check check(const Player& plr, int typeId, const Value&) const override {
    const auto keys = item::keysOf(*this, typeId);
    if (keys && plr.getItemCountByTypeId(keys->typeId) < keys->count) return {eopr::UseItemNumLess};
    const settings::PriceRow* package = item::packageOf(*this, typeId);
    if (package == nullptr) return {eopr::UseItemError};
    const auto& draws = package->numRate.rateInfo;
    const int needed = package->itemRate > 0 && !draws.empty() ? draws.rbegin()->first : 0;
    if (plr.getFreeSpace() < needed) return {eopr::UseItemNoSpace, {needed}};
    // One draw can bring more than a slot holds.
    const int most = common_fun::getPriceMaxGrid({package}, plr);
    if (plr.getFreeSpace() < most) return {eopr::UseItemNoSpace, {most}};
    return {};
  }

  Used use(Player& plr, int typeId, const Value&) const override {
    if (const auto keys = item::keysOf(*this, typeId)) plr.removeItemByTypeId(keys->typeId, keys->count, LogItem::Use);
    return {.price = plr.addPrice(common_fun::getPriceInfo(item::packageOf(*this, typeId)->id), kUseItemGet)};
  }
};

/// One of up to five items, which the player has chosen by its position.
class CScItem008 : public Numbered<CScItem008, UsedItem> {
 public:
  CScItem008() : Numbered(item::kChoiceParams) {}

 protected:
  Check check(const Player& plr, int typeId, const Value& choice) const override {
    const auto item = chosen(typeId, choice);
    if (!item) return {eopr::UseItemError};
    const int needed = plr.getNeedSpace(item->typeId, item->count);
    if (plr.getFreeSpace() < needed) return {eopr::UseItemNoSpace, {needed}};
    return {};
  }

  Used use(Player& plr, int typeId, const Value& choice) const override {
    const Player::Item item = chosen(typeId, choice).value();
    return {.price = plr.addPrice({.item = {{item.typeId, item.count}}}, kUseItemGet)};
  }

 private:
  /// Nothing, with an error line, for a position without an item.
  std::optional<Player::Item> chosen(int typeId, const Value& choice) const {
    const std::string position = std::to_string(sc_item::numberOf(choice));
    const double id = getNumber(typeId, "ItemId" + position).value_or(0);
    const double count = getNumber(typeId, "ItemCount" + position).value_or(0);
    if (id > 0 && count > 0) return Player::Item{static_cast<int>(id), static_cast<int>(count)};
    log::error("道具脚本8，获得的道具编号为0, getItemId=%s,getItemCount%s", numberText(id), numberText(count));
    return {};
  }
};

}  // namespace kx::item_s::boxes
