#include "settings/any_table.hpp"

#include "settings/Scene/IdlePay.hpp"
#include "settings/Scene/Price.hpp"
#include "settings/Scene/SceneCL.hpp"

namespace kx::settings {

Tables sceneTables() { return listOf(IdlePay, Price, SceneCL); }

}  // namespace kx::settings
