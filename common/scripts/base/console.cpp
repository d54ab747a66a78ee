#include "base/console.hpp"

#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>

namespace kx::console {

/// `poll` says that there is room, but not how much: a terminal may have some hundred bytes left.
constexpr std::size_t kPiece = 128;

bool print(std::string_view text, int patience, std::FILE* out) {
  using namespace std::chrono;
  const auto end = steady_clock::now() + milliseconds(patience);
  pollfd output{fileno(out), POLLOUT, 0};
  const auto hasRoom = [&] {
    const auto left = duration_cast<milliseconds>(end - steady_clock::now());
    return poll(&output, 1, std::max(static_cast<int>(left.count()), 0)) > 0;
  };
  if (hasRoom()) std::fflush(out);  // what was printed before
  while (!text.empty() && hasRoom()) {
    const ssize_t size = write(output.fd, text.data(), std::min(text.size(), kPiece));
    if (size < 0) return false;
    text.remove_prefix(static_cast<std::size_t>(size));
  }
  return text.empty();
}

}  // namespace kx::console
