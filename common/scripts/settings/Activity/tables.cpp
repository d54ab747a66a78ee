#include "settings/any_table.hpp"

#include "settings/Activity/Copies.hpp"
#include "settings/Activity/DailyActivity.hpp"
#include "settings/Activity/Gifts.hpp"
#include "settings/Activity/Title.hpp"
#include "settings/Activity/Tower.hpp"
#include "settings/Shop/SummonType.hpp"

namespace kx::settings {

Tables activityTables() {
  return listOf(Copies, DailyActivity, DengfengtowerCopies, DengfengtowerActivity, FightGift, LvGift, Sign, Title,
                SummonType);
}

}  // namespace kx::settings
