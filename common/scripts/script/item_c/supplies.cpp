#include "script/base/numbered.hpp"
#include "script/item_c/held_item.hpp"

/// Items that give energy or experience, or a temporary buff.
namespace kx::item_c::supplies {

struct CScItem001 : Numbered<CScItem001, With<settings::BuffParams, HeldItem>> {};

/// 5 and 6: an amount of energy, or of experience.
template <class Params>
class Amount : public With<Params, HeldItem> {
 protected:
  Check check(const Player::Item& item) const override {
    const auto [amount] = this->paramsOf(item.typeId).value();
    if (amount < 0) return {eopr::UseItemEnergyErr};
    return {.count = item.count};
  }
};

struct CScItem005 : Numbered<CScItem005, Amount<settings::EnergyParams>> {};
struct CScItem006 : Numbered<CScItem006, Amount<settings::YueliParams>> {};

}  // namespace kx::item_c::supplies
