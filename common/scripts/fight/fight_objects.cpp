/*
 * Makes the kung fu and fighters of a battle, and picks the factory that supplies them: the one
 * set in the current layer's services, or else this `FightObjects`.
 */
#include "fight/fight_objects.hpp"

#include "base/layer.hpp"
#include "fight/fight_object.hpp"
#include "fight/kongfu_obj.hpp"
#include "settings/Host/Kongfu.hpp"

namespace kx::fight {

std::unique_ptr<platform::FightKongfu> FightObjects::newKongfu(const platform::KongfuRecord& record,
                                                              const Wielder* player) {
  // The constructor of `CKongfuObj` indexes the table with this id, so an unknown one must stop
  // here. Callers get null for it.
  if (settings::Kongfu.find(record.typeId) == nullptr) return nullptr;
  return std::make_unique<CKongfuObj>(record, player);
}

std::unique_ptr<platform::Fighter> FightObjects::newFighter(platform::FighterRecord record, egame::ObjType idx) {
  return std::make_unique<CFightObject>(std::move(record), idx);
}

platform::FightObjects& fightObjects() {
  platform::FightObjects* const ofHost = Layer::current().services().fightObjects;
  return ofHost != nullptr ? *ofHost : state<FightObjects>();
}

}  // namespace kx::fight
