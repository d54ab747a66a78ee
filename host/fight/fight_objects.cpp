/*
 * Creates the fighters and kung fu of a battle behind the platform's factory interface. A kung fu
 * is made only where the settings have a row for its type, and callers must expect null otherwise.
 */
#include "host/fight/fight_object.hpp"
#include "host/fight/kongfu_obj.hpp"
#include "host/services.hpp"
#include "settings/Host/Kongfu.hpp"

namespace kx::host {

namespace {

class FightObjects : public platform::FightObjects {
 public:
  std::unique_ptr<platform::Kongfu> newKongfu(const platform::KongfuRecord& record, const Wielder* player) override {
    // CKongfuObj's constructor reads this row without a check of its own.
    if (settings::Kongfu.find(record.typeId) == nullptr) return nullptr;
    return std::make_unique<CKongfuObj>(record, player);
  }
  std::unique_ptr<platform::Fighter> newFighter(platform::FighterRecord record, egame::ObjType idx) override {
    return std::make_unique<CFightObject>(std::move(record), idx);
  }
};

}  // namespace

std::unique_ptr<platform::FightObjects> makeFightObjects() { return std::make_unique<FightObjects>(); }

}  // namespace kx::host
