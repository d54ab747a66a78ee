#pragma once

#include <cstdint>

namespace kx::common_fun {

struct FactionFightState {
  bool isOpen;
  std::int64_t time;  // when that changes
  friend bool operator==(const FactionFightState&, const FactionFightState&) = default;
};
/// Whether the weekly war of the factions is being fought now.
FactionFightState getFactionFightIsOpen();

}  // namespace kx::common_fun
