#include "script/files.hpp"
#include "script/item/row.hpp"
#include "script/item_s/used_item.hpp"

/// Items that strengthen the player at once or for a while.
namespace kx::item_s {

namespace {

/// 1 and 2.
class Buff : public UsedItem {
 public:
  Buff() : UsedItem(item::kBuffParams) {}

 protected:
  void use(Player& plr, int typeId, const Value&, Used& used) const override {
    const auto number = [&](const char* param) { return getNumber(typeId, param).value_or(0); };
    used.sync = plr.addItemBuff(number("AddType"), number("ContinueTime"), number("ValueType"), number("Value"));
  }
};

/// 5 and 6: so much energy, or experience.
class Amount : public UsedItem {
 public:
  explicit Amount(const char* param) : UsedItem({param}), mParam(param) {}

 protected:
  int amountOf(int typeId) const { return static_cast<int>(getNumber(typeId, mParam).value_or(0)); }
  Check check(const Player&, int typeId, const Value&) const final {
    if (getNumber(typeId, mParam) < 0) return {eopr::UseItemEnergyErr};
    return {};
  }

 private:
  const char* mParam;
};

class CScItem005 : public Amount {
 public:
  CScItem005() : Amount("Energy") {}

 protected:
  void use(Player& plr, int typeId, const Value&, Used& used) const override {
    used.energy = amountOf(typeId);
    used.sync = plr.addEnergy(*used.energy, elog::LogValue::UseItem);
  }
};

class CScItem006 : public Amount {
 public:
  CScItem006() : Amount("Yueli") {}

 protected:
  void use(Player& plr, int typeId, const Value&, Used& used) const override {
    used.price.yueliExp = amountOf(typeId);
    used.sync = plr.addYueliExp(*used.price.yueliExp);
  }
};

}  // namespace

ObjectRef supplies(int id) {
  switch (id) {
    case 1:
    case 2: return std::make_shared<Buff>();
    case 5: return std::make_shared<CScItem005>();
    case 6: return std::make_shared<CScItem006>();
    default: return nullptr;
  }
}

}  // namespace kx::item_s
