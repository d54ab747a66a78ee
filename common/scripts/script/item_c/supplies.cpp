#include "script/files.hpp"
#include "script/item/row.hpp"
#include "script/item_c/held_item.hpp"

/// Items that strengthen the player at once or for a while.
namespace kx::item_c {

struct CScItem001 : HeldItem {
  CScItem001() : HeldItem(item::kBuffParams) {}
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

struct CScItem005 : Amount {
  CScItem005() : Amount("Energy") {}
};
struct CScItem006 : Amount {
  CScItem006() : Amount("Yueli") {}
};

ObjectRef supplies(int id) {
  switch (id) {
    case 1: return std::make_shared<CScItem001>();
    case 5: return std::make_shared<CScItem005>();
    case 6: return std::make_shared<CScItem006>();
    default: return nullptr;
  }
}

}  // namespace kx::item_c
