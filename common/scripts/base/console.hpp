#pragma once

#include <cstdio>
#include <string_view>

namespace kx::console {

/// Prints a text at once, to stdout or stderr. A thread that players wait for must not wait for a stopped terminal or a
/// pipe that nobody reads: after `patience` milliseconds, the rest of the text is lost. Returns false then.
bool print(std::string_view text, int patience = 1000, std::FILE* out = stdout);

}  // namespace kx::console
