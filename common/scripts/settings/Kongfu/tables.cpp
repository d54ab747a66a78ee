/*
 * Lists the tables of kung fu, with `MoveSchedule` and `Art` ahead of `Action`, which is generated
 * from them.
 */
#include "settings/any_table.hpp"

#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/Art.hpp"
#include "settings/Kongfu/Buffer.hpp"
#include "settings/Kongfu/Plaster.hpp"
#include "settings/Kongfu/Skill.hpp"

namespace kx::settings {

Tables kongfuTables() { return listOf(MoveSchedule, Art, Action, Buffer, Plaster, Skill); }

}  // namespace kx::settings
