#include "settings/Shop/SummonType.hpp"

#include "settings/Kongfu/Art.hpp"
#include "settings/places.hpp"

namespace kx::settings {

void SummonTypeRow::complete() {
  typeId = id;
  if (!(oneMoney && tenMoney) && !(oneRmb && tenRmb)) convert::wrongValue("one draw has a price, and ten have one");
  if (!kongfuId.empty()) fill(desc, Text(Art[kongfuId.front()].title).shown);
}

}  // namespace kx::settings
