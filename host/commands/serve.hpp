#pragma once

#include <iosfwd>

/// The command `kx serve`: runs a server and reads commands, one per line, such as `rl()` and `list()`. `play(3)`
/// fights a level with a player who stays for later commands. The server stops at the end of the input. Its log is
/// log/server.log.
namespace kx::host {

void serve(std::istream& commands);

}  // namespace kx::host
