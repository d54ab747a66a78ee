#include "settings/Scene/Price.hpp"

namespace kx::settings {

static void closeRange(const char* name, std::optional<int> low, std::optional<int>& high) {
  if (!high) high = low;
  if (high && (!low || *low > *high)) convert::wrongValue(std::string(name) + " has no lower end, or a higher one");
}

PriceRow PriceRow::fromValue(const Value& value) {
  PriceRow row;
  readFields(convert::recordOf(value), row);
  closeRange("money", row.money, row.maxMoney);
  closeRange("point", row.point, row.maxPoint);
  closeRange("yueliExp", row.yueliExp, row.maxYueliExp);
  closeRange("rmb", row.rmb, row.maxRmb);
  return row;
}

}  // namespace kx::settings
