#pragma once

#include <cstdint>
#include <map>

namespace kx::platform {

/// Draws that take a player's previous ones into account, so that long runs of bad luck are rare.
class PseudoRandomManager {
 public:
  virtual ~PseudoRandomManager() = default;
  /// Draws from a reward package and adds the items, by id.
  virtual void chapterRandom(std::int64_t playerId, int priceId, std::map<int, int>& items) = 0;
};

}  // namespace kx::platform
