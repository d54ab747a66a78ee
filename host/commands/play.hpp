#pragma once

#include <cstdint>

/// The command `kx play`: runs a server, a client and a story battle, and tells it for newcomers. The server's log is
/// log/play.log, for the last run only.
namespace kx::host {

void playTour();

/// Fights one level. The same seed gives the same battle. Returns false if the level doesn't exist.
bool playLevel(int levelId, std::uint64_t seed);

}  // namespace kx::host
