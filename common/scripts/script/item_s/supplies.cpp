/*
 * Applies buffs, energy and experience to the player on the server. The amount scripts share one
 * check that refuses negative values, and each then adds its amount and reports the same number as
 * the price. The buff scripts have no check of their own, so the base class's tests are the only
 * ones.
 */
#include "script/base/numbered.hpp"
#include "script/item_s/used_item.hpp"

/// Items that give energy or experience, or a temporary buff.
namespace kx::item_s::supplies {

/// Raises rewards for a limited time.
class CScItem001 : public Numbered<CScItem001, With<settings::BuffParams, UsedItem>> {
 protected:
  Used use(Player& plr, int typeId, const Value&) const override {
    const auto [addType, time, valueType, value] = paramsOf(typeId).value();
    plr.addItemBuff(code(addType), time, code(valueType), value);
    return {};
  }
};

// Number 2 runs the code of number 1 but is registered under its own id.
struct CScItem002 : Numbered<CScItem002, CScItem001> {};

/// 5 and 6: an amount of energy, or of experience.
template <class Params>
class Amount : public With<Params, UsedItem> {
 protected:
  double amountOf(int typeId) const {
    const auto [amount] = this->paramsOf(typeId).value();
    return amount;
  }
  // An amount of 0 passes, as only negative values are refused. The check is final, so derived
  // scripts can't loosen it.
  Check check(const Player&, int typeId, const Value&) const final {
    if (amountOf(typeId) < 0) return {eopr::UseItemEnergyErr};
    return {};
  }
};

class CScItem005 : public Numbered<CScItem005, Amount<settings::EnergyParams>> {
 protected:
  Used use(Player& plr, int typeId, const Value&) const override {
    const double energy = amountOf(typeId);
    plr.addEnergy(energy, elog::LogValue::UseItem);
    // The energy has already been added above; the price tells the caller how much.
    return {.price = {.energy = energy}};
  }
};

class CScItem006 : public Numbered<CScItem006, Amount<settings::YueliParams>> {
 protected:
  Used use(Player& plr, int typeId, const Value&) const override {
    const double yueli = amountOf(typeId);
    plr.addYueliExp(yueli);
    return {.price = {.yueliExp = yueli}};
  }
};

}  // namespace kx::item_s::supplies
