#pragma once

#include <cstdint>

/// The command `kx play`: a server, a client and a story battle on this machine, told for people who see them for the
/// first time. What the server logs goes to log/play.log, which has the last run.
namespace kx::host {

void playTour();

/// Fights one level. The same seed gives the same battle. False where there is no such level.
bool playLevel(int levelId, std::uint64_t seed);

}  // namespace kx::host
