#include "settings/Player/MenPaiKongfu.hpp"

#include "settings/Kongfu/Art.hpp"
#include "settings/shown.hpp"

namespace kx::settings {

void MenPaiKongfuRow::complete() {
  if (befKongufId.has_value() != befKongufLv.has_value())
    convert::wrongValue("befKongufId and befKongufLv must be set together");
  if (kongfuName.empty()) kongfuName = Text(Art[kongfuId].title);
}

Value MenPaiKongfuRow::toValue() const { return shownWithout(*this, {"class", "position"}); }

}  // namespace kx::settings
