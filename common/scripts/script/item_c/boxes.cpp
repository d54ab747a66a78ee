#include "script/base/numbered.hpp"
#include "script/item/row.hpp"
#include "script/item_c/held_item.hpp"

/// Items that hold others.
namespace kx::item_c::boxes {

/// A reward package, which may take keys to open.
class CScItem003 : public Numbered<CScItem003, HeldItem> {
 public:
  CScItem003() : Numbered(item::kBoxParams) {}

 protected:
  Check check(const Player::Item& box) const override {
    int count = box.count;
    if (const auto keys = item::keysOf(*this, box.typeId)) {
      const int held = getBagPropCount(keys->typeId);
      if (held < keys->count) return {eopr::UseItemNumLess};
      count = std::min(count, held / keys->count);
    }
    if (item::packageOf(*this, box.typeId) == nullptr) return {eopr::UseItemError};
    return {.count = count};
  }
};

/// One of up to five items. The player chooses it by its position.
class CScItem008 : public Numbered<CScItem008, HeldItem> {
 public:
  CScItem008() : Numbered(item::kChoiceParams) {}

 protected:
  Check check(const Player::Item&) const override { return {.hasChoice = true}; }
};

}  // namespace kx::item_c::boxes
