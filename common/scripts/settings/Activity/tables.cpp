/*
 * Lists the activity tables under one common type, so that a caller of `activityTables` needs none
 * of their row types.
 */
#include "settings/any_table.hpp"

#include "settings/Activity/Copies.hpp"
#include "settings/Activity/DailyActivity.hpp"
#include "settings/Activity/Gifts.hpp"
#include "settings/Activity/Title.hpp"
#include "settings/Activity/Tower.hpp"

namespace kx::settings {

Tables activityTables() {
  return listOf(Copies, DailyActivity, DengfengtowerCopies, DengfengtowerActivity, FightGift, LvGift, Sign, Title);
}

}  // namespace kx::settings
