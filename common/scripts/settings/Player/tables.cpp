#include "settings/any_table.hpp"

#include "settings/Player/Acupoint.hpp"
#include "settings/Player/MenPai.hpp"
#include "settings/Player/Meridian.hpp"
#include "settings/Player/YueliLv.hpp"

namespace kx::settings {

Tables playerTables() { return listOf(Acupoint, MenPai, Meridian, YueliLv); }

}  // namespace kx::settings
