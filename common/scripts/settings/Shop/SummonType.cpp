#include "settings/Shop/SummonType.hpp"

#include "base/format.hpp"
#include "settings/Kongfu/Art.hpp"

namespace kx::settings {

void SummonTypeRow::complete() {
  typeId = id;
  if (!kongfuId.empty()) desc.shown = fillIn(desc.shown, Text(Art[kongfuId.front()].title).shown);
}

}  // namespace kx::settings
