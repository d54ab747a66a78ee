/*
 * Lists the host tables under one common type, both the written ones and `Kongfu`, whose rows are
 * generated.
 */
#include "settings/any_table.hpp"

#include "settings/Host/FilterWord.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Host/Npc.hpp"
#include "settings/Host/OpResult.hpp"
#include "settings/Host/Shop.hpp"

namespace kx::settings {

Tables hostTables() { return listOf(FilterWord, KongfuBreaks, KongfuGrowth, Kongfu, Npc, OpResult, Shop); }

}  // namespace kx::settings
