#include "script/base/numbered.hpp"
#include "script/item/row.hpp"
#include "script/item_c/held_item.hpp"

/// Items that contain others.
namespace kx::item_c::boxes {

/// A reward package, which may require keys.
class CScItem003 : public Numbered<CScItem003, With<settings::BoxParams, HeldItem>> {
 protected:
  Check check(const Player::Item& item) const override {
    const settings::BoxParams box = paramsOf(item.typeId).value();
    int count = item.count;
    if (const int keys = item::keysFor(box)) {
      const int held = getBagPropCount(*box.NeedItemId);
      if (held < keys) return {eopr::UseItemNumLess};
      count = std::min(count, held / keys);
    }
    if (item::packageOf(box, item.typeId) == nullptr) return {eopr::UseItemError};
    return {.count = count};
  }
};

/// A choice of up to five items, by position.
class CScItem008 : public Numbered<CScItem008, With<settings::ChoiceParams, HeldItem>> {
 protected:
  Check check(const Player::Item&) const override { return {.hasChoice = true}; }
};

}  // namespace kx::item_c::boxes
