#include "settings/any_table.hpp"

#include "settings/Activity/Copies.hpp"
#include "settings/Activity/DailyActivity.hpp"
#include "settings/Activity/Title.hpp"

namespace kx::settings {

Tables activityTables() { return listOf(Copies, DailyActivity, Title); }

}  // namespace kx::settings
