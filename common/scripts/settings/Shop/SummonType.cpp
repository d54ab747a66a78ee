#include "settings/Shop/SummonType.hpp"

#include "settings/Kongfu/Art.hpp"
#include "settings/placeholders.hpp"
#include "settings/window.hpp"

namespace kx::settings {

void SummonTypeRow::complete() {
  typeId = id;
  const bool isForSilver = oneMoney && tenMoney, isForGold = oneRmb && tenRmb;
  if (isForSilver == isForGold || (isForSilver ? oneRmb || tenRmb : oneMoney || tenMoney))
    convert::wrongValue("set oneMoney and tenMoney, or oneRmb and tenRmb");
  if (freeTimes > 0 && freeType == 0) convert::wrongValue("freeTimes needs freeType");
  if (endTime) checkWindow(startTime, *endTime);
  if (!kongfuId.empty()) fill(desc, Text(Art[kongfuId.front()].title).shown);
}

}  // namespace kx::settings
