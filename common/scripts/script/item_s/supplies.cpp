#include "script/files.hpp"
#include "script/item/row.hpp"
#include "script/item_s/used_item.hpp"

/// Items that strengthen the player at once or for a while.
namespace kx::item_s {

/// Raises what rewards pay, for a while.
class CScItem001 : public UsedItem {
 public:
  CScItem001() : UsedItem(item::kBuffParams) {}

 protected:
  Used use(Player& plr, int typeId, const Value&) const override {
    const auto number = [&](const char* param) { return getNumber(typeId, param).value_or(0); };
    plr.addItemBuff(number("AddType"), number("ContinueTime"), number("ValueType"), number("Value"));
    return {};
  }
};

struct CScItem002 : CScItem001 {};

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

class CScItem005 : public Amount {
 public:
  CScItem005() : Amount("Energy") {}

 protected:
  Used use(Player& plr, int typeId, const Value&) const override {
    const double energy = amountOf(typeId);
    plr.addEnergy(energy, elog::LogValue::UseItem);
    return {.price = {.energy = energy}};
  }
};

class CScItem006 : public Amount {
 public:
  CScItem006() : Amount("Yueli") {}

 protected:
  Used use(Player& plr, int typeId, const Value&) const override {
    const double yueli = amountOf(typeId);
    plr.addYueliExp(yueli);
    return {.price = {.yueliExp = yueli}};
  }
};

ObjectRef supplies(int id) {
  switch (id) {
    case 1: return std::make_shared<CScItem001>();
    case 2: return std::make_shared<CScItem002>();
    case 5: return std::make_shared<CScItem005>();
    case 6: return std::make_shared<CScItem006>();
    default: return nullptr;
  }
}

}  // namespace kx::item_s
