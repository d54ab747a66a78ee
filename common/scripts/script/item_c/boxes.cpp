#include "script/files.hpp"
#include "script/item/row.hpp"
#include "script/item_c/held_item.hpp"

/// Items that hold others.
namespace kx::item_c {

/// A reward package, which may take keys to open.
class CScItem003 : public HeldItem {
 public:
  CScItem003() : HeldItem(item::kBoxParams) {}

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
class CScItem008 : public HeldItem {
 public:
  CScItem008() : HeldItem(item::kChoiceParams) {}

 protected:
  Check check(const Player::Item&) const override { return {.hasChoice = true}; }
};

ObjectRef boxes(int id) {
  switch (id) {
    case 3: return std::make_shared<CScItem003>();
    case 8: return std::make_shared<CScItem008>();
    default: return nullptr;
  }
}

}  // namespace kx::item_c
