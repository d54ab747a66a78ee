#pragma once

#include <cstdint>

namespace kx::common_fun {

struct FactionFightState {
  bool isOpen;
  std::int64_t time;  // of the next opening or closing
  friend bool operator==(const FactionFightState&, const FactionFightState&) = default;
};
/// Whether the weekly faction war is on.
FactionFightState getFactionFightIsOpen();

}  // namespace kx::common_fun
