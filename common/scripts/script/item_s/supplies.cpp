#include "script/base/numbered.hpp"
#include "script/item/row.hpp"
#include "script/item_s/used_item.hpp"

/// Items that strengthen the player at once or for a while.
namespace kx::item_s::supplies {

/// Raises what rewards pay, for a while.
class CScItem001 : public Numbered<CScItem001, UsedItem> {
 public:
  CScItem001() : Numbered(item::kBuffParams) {}

 protected:
  Used use(Player& plr, int typeId, const Value&) const override {
    const auto number = [&](const char* param) { return getNumber(typeId, param).value_or(0); };
    plr.addItemBuff(number("AddType"), number("ContinueTime"), number("ValueType"), number("Value"));
    return {};
  }
};

struct CScItem002 : Numbered<CScItem002, CScItem001> {};

/// 5 and 6: so much energy, or experience.
class Amount : public UsedItem {
 public:
  explicit Amount(const char* param) : UsedItem({param}), mParam(param) {}

 protected:
  double amountOf(int typeId) const { return getNumber(typeId, mParam).value(); }
  Check check(const Player&, int typeId, const Value&) const final {
    if (getNumber(typeId, mParam).value_or(-1) < 0) return {eopr::UseItemEnergyErr};
    return {};
  }

 private:
  const char* mParam;
};

class CScItem005 : public Numbered<CScItem005, Amount> {
 public:
  CScItem005() : Numbered("Energy") {}

 protected:
  Used use(Player& plr, int typeId, const Value&) const override {
    const double energy = amountOf(typeId);
    plr.addEnergy(energy, elog::LogValue::UseItem);
    return {.price = {.energy = energy}};
  }
};

class CScItem006 : public Numbered<CScItem006, Amount> {
 public:
  CScItem006() : Numbered("Yueli") {}

 protected:
  Used use(Player& plr, int typeId, const Value&) const override {
    const double yueli = amountOf(typeId);
    plr.addYueliExp(yueli);
    return {.price = {.yueliExp = yueli}};
  }
};

}  // namespace kx::item_s::supplies
