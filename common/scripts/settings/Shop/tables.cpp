/*
 * Lists the tables about the shop, currently only SummonType.
 */
#include "settings/any_table.hpp"

#include "settings/Shop/SummonType.hpp"

namespace kx::settings {

Tables shopTables() { return listOf(SummonType); }

}  // namespace kx::settings
