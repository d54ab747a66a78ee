#pragma once

#include <cstdint>
#include <map>

namespace kx::platform {

/// Draws that remember what a player has had, so that long runs of bad luck are rare.
class PseudoRandomManager {
 public:
  virtual ~PseudoRandomManager() = default;
  /// Adds the items that a reward package gives the player now, by id.
  virtual void chapterRandom(std::int64_t playerId, int priceId, std::map<int, int>& items) = 0;
};

}  // namespace kx::platform
