/*
 * Opens reward packages and choice boxes on the server. The checks refuse a use if keys, a valid
 * reward or bag space are missing, and only then may `use` run, since it reads the same parameters
 * again without handling their absence. Rewards are added to the player in `use` and returned as
 * the price of the result.
 */
#include "base/log.hpp"
#include "common_fun/bag.hpp"
#include "script/base/numbered.hpp"
#include "script/item/row.hpp"
#include "script/item_s/used_item.hpp"

/// Items that contain others.
namespace kx::item_s::boxes {

/// A reward package, which may require keys.
class CScItem003 : public Numbered<CScItem003, With<settings::BoxParams, UsedItem>> {
 protected:
  Check check(const Player& plr, int typeId, const Value&) const override {
    const settings::BoxParams box = paramsOf(typeId).value();
    const int keys = item::keysFor(box);
    // The key count is tested first, so a box without a lock never reads `NeedItemId`, which is
    // empty in that case.
    if (keys > 0 && plr.getItemCountByTypeId(*box.NeedItemId) < keys) return {eopr::UseItemNumLess};
    const settings::PriceRow* package = item::packageOf(box, typeId);
    if (package == nullptr) return {eopr::UseItemError};
    const auto& draws = package->numRate.rateInfo;
    // The last key of the draw table is taken as the largest number of draws. It counts only if
    // the package has an item rate and the table isn't empty, as `rbegin` on an empty table is
    // invalid.
    const int most = package->itemRate > 0 && !draws.empty() ? draws.rbegin()->first : 0;
    // A single draw can yield more than one stack.
    const int needed = std::max(most, common_fun::getPriceMaxGrid({package}, plr));
    // The number of slots needed goes back with the refusal.
    if (plr.getFreeSpace() < needed) return {eopr::UseItemNoSpace, {needed}};
    return {};
  }

  Used use(Player& plr, int typeId, const Value&) const override {
    const settings::BoxParams box = paramsOf(typeId).value();
    // One use spends the keys for one box. The box itself has already been removed by
    // `UsedItem::useItem`.
    if (const int keys = item::keysFor(box)) plr.removeItemByTypeId(*box.NeedItemId, keys, LogItem::Use);
    return {.price = plr.addPrice(common_fun::getPriceInfo(*box.PriceId), kUseItemGet)};
  }
};

/// A choice of up to five items, by position.
class CScItem008 : public Numbered<CScItem008, With<settings::ChoiceParams, UsedItem>> {
 protected:
  Check check(const Player& plr, int typeId, const Value& choice) const override {
    const auto item = chosen(typeId, choice);
    if (!item) return {eopr::UseItemError};
    const int needed = plr.getNeedSpace(item->typeId, item->count);
    if (plr.getFreeSpace() < needed) return {eopr::UseItemNoSpace, {needed}};
    return {};
  }

  Used use(Player& plr, int typeId, const Value& choice) const override {
    // `value` throws if the choice names no item, so this relies on the check having accepted the
    // same choice.
    const Player::Item item = chosen(typeId, choice).value();
    return {.price = plr.addPrice({.item = {{item.typeId, item.count}}}, kUseItemGet)};
  }

 private:
  /// Nothing for a position without an item, which is logged as an error.
  std::optional<Player::Item> chosen(int typeId, const Value& choice) const {
    // The position becomes the suffix of the parameter names: choice 3 reads "ItemId3" and
    // "ItemCount3".
    const std::string position = std::to_string(sc_item::numberOf(choice));
    const auto number = [&](const std::string& param) {
      // A missing or unreadable parameter counts as 0, which the test below rejects.
      return readNumber(getParam(typeId, param + position).value_or("")).value_or(0);
    };
    const double id = number("ItemId"), count = number("ItemCount");
    if (id > 0 && count > 0) return Player::Item{static_cast<int>(id), static_cast<int>(count)};
    log::error("道具脚本8，获得的道具编号为0, getItemId=%s,getItemCount%s", numberText(id), numberText(count));
    return {};
  }
};

}  // namespace kx::item_s::boxes
