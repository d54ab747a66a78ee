#include "settings/Player/MenPaiKongfu.hpp"

#include "settings/Kongfu/Art.hpp"
#include "settings/shown.hpp"

namespace kx::settings {

void MenPaiKongfuRow::complete() {
  if (befKongufId && !befKongufLv) convert::wrongValue("befKongufId needs befKongufLv");
  if (kongfuName.empty()) kongfuName = Text(Art[kongfuId].title);
}

Value MenPaiKongfuRow::toValue() const { return shownWithout(*this, {"class", "position"}); }

}  // namespace kx::settings
