#include "settings/Scene/Price.hpp"

namespace kx::settings {

static void closeRange(const char* name, std::optional<int> low, std::optional<int>& high) {
  if (!high) high = low;
  if (high && (!low || *low > *high)) convert::wrongValue(std::string(name) + " has no lower end, or a higher one");
}

void PriceRow::complete() {
  closeRange("money", money, maxMoney);
  closeRange("point", point, maxPoint);
  closeRange("yueliExp", yueliExp, maxYueliExp);
  closeRange("rmb", rmb, maxRmb);
}

}  // namespace kx::settings
