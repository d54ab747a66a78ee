#pragma once

#include <iosfwd>

/// The command `kx serve`: a server that stays up and takes command texts, one a line, such as `reload("fight.fight")`,
/// `rl()` and `list()`. It ends when there are no more. Its log is log/server.log.
namespace kx::host {

void serve(std::istream& commands);

}  // namespace kx::host
