#include "settings/Player/MenPaiKongfu.hpp"

#include "settings/Kongfu/Art.hpp"

namespace kx::settings {

void MenPaiKongfuRow::complete() {
  if (befKongufId && !befKongufLv) convert::wrongValue("it has befKongufId, but no befKongufLv");
  if (kongfuName.empty()) kongfuName = Text(Art[kongfuId].title);
}

}  // namespace kx::settings
