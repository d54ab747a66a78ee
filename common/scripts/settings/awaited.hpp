#pragma once

#include <string_view>

namespace kx::settings {

/// Rows that are still being written, so that what names them leads nowhere yet. The start says when none of them is
/// missing any more.
struct Awaited {
  std::string_view table;
  int first;
  int last;
};
inline constexpr Awaited kAwaited[] = {
    {"Item", 100, 412},           // currencies and reward placeholders
    {"Chapter", 16, 1180},        // the levels that pay break items
    {"Item", 9532200, 9532634},   // fragments of break items
    {"Item", 9548112, 9548634},   // further break items
    {"Price", 1000090, 1000093},  // the books inside the book boxes
};

}  // namespace kx::settings
