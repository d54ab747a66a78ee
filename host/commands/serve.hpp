#pragma once

#include <cstdio>

/// The command `kx serve`: runs a server and reads commands, one per line, such as `rl()` and `list()`. `play(3)`
/// fights a level with a player who stays for later commands. A signal stops the server, and so does the end of the
/// input, except at /dev/null. Its log is log/server.log.
namespace kx::host {

void serve(std::FILE* commands);

}  // namespace kx::host
