#include "script/base/numbered.hpp"
#include "script/item/row.hpp"
#include "script/item_c/held_item.hpp"

/// Items that strengthen the player at once or for a while.
namespace kx::item_c::supplies {

struct CScItem001 : Numbered<CScItem001, HeldItem> {
  CScItem001() : Numbered(item::kBuffParams) {}
};

/// 5 and 6: so much energy, or experience.
class Amount : public HeldItem {
 public:
  explicit Amount(const char* param) : HeldItem({param}), mParam(param) {}

 protected:
  Check check(const Player::Item& item) const override {
    if (getNumber(item.typeId, mParam).value_or(-1) < 0) return {eopr::UseItemEnergyErr};
    return {.count = item.count};
  }

 private:
  const char* mParam;
};

struct CScItem005 : Numbered<CScItem005, Amount> {
  CScItem005() : Numbered("Energy") {}
};
struct CScItem006 : Numbered<CScItem006, Amount> {
  CScItem006() : Numbered("Yueli") {}
};

}  // namespace kx::item_c::supplies
