#pragma once

#include <initializer_list>
#include <string_view>

namespace kx::settings {

/// Rows that are still being written, so that what names them leads nowhere yet. The start says when none of them is
/// missing any more.
struct Awaited {
  std::string_view table;
  int first;
  int last;
};
inline constexpr std::initializer_list<Awaited> kAwaited = {
};

}  // namespace kx::settings
