#pragma once

#include <iosfwd>

/// The command `kx serve`: a server that stays up and takes command texts, one a line, such as `rl()` and `list()`.
/// With `play(3)` somebody fights a level there; he stays, and goes on with what he has. It ends when there are no more
/// commands. Its log is log/server.log.
namespace kx::host {

void serve(std::istream& commands);

}  // namespace kx::host
