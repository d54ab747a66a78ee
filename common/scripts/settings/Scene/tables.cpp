/*
 * Gathers the tables about scenes, whose row types differ, into one list. A table belongs to this
 * list only if it is named in the call below.
 */
#include "settings/any_table.hpp"

#include "settings/Scene/Event.hpp"
#include "settings/Scene/FactionRunBusinessNpc.hpp"
#include "settings/Scene/IdlePay.hpp"
#include "settings/Scene/Monster.hpp"
#include "settings/Scene/Price.hpp"
#include "settings/Scene/Scene.hpp"
#include "settings/Scene/SceneCL.hpp"

namespace kx::settings {

Tables sceneTables() {
  return listOf(IdlePay, Price, Scene, SceneCL, Cast, Monster, MonsterCL, EventNpc, Event, Scenario, EventOne,
                EventOneCL, EventTwo, EventTwoCL, FactionRunBusinessNpc);
}

}  // namespace kx::settings
