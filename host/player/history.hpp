#pragma once

#include <boost/container/flat_map.hpp>

#include <cstdint>

/// A pseudo-random distribution: draws depend on the player's history, so that the wait for a hit is limited. The
/// history is part of the player, so it is rolled back together with a failed change.
namespace kx::host {

/// By `pseudoRandom` package: the number of draws until its rarer item comes.
using Waits = boost::container::flat_map<int, int>;

/// In its scope, this thread's draws for the player use his history.
class OpenHistory {
 public:
  OpenHistory(std::int64_t playerId, Waits& waits);
  ~OpenHistory();
  OpenHistory(const OpenHistory&) = delete;
  OpenHistory& operator=(const OpenHistory&) = delete;

 private:
  std::int64_t mPlayerId;
  Waits& mWaits;
  OpenHistory* mBefore;
  friend class Histories;
};

}  // namespace kx::host
