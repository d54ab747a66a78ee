#pragma once

#include <boost/container/flat_map.hpp>

#include <cstdint>

/// Draws that go by a player's history, so that nobody waits for ever. The history is part of the player: it is kept
/// with a change of him and undone with it.
namespace kx::host {

/// By `pseudoRandom` package: in how many draws its rarer item comes.
using Waits = boost::container::flat_map<int, int>;

/// Whether something comes now that `hits` of `all` draws bring. `wait` is kept for the next draw, and begins as 0.
bool comesNow(int& wait, std::int64_t hits, std::int64_t all);

/// While it is open, packages of this thread's player go by it.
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
