#include "settings/any_table.hpp"

#include "settings/Player/Acupoint.hpp"
#include "settings/Player/Meridian.hpp"

namespace kx::settings {

Tables playerTables() { return listOf(Acupoint, Meridian); }

}  // namespace kx::settings
