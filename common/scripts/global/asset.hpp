#pragma once

#include "base/format.hpp"
#include "global/setting.hpp"

/// The client's files, by path relative to its resource root. Only the client's screens use them. Files whose names
/// differ only in a number are listed by that number:
///
///   static constexpr auto frame = files<"images/frame/frame_%02d.png", 6>;             // 1 to 6
///   static constexpr List<File<"images/bag/slot_%02d.png">, 3> slots{3, 4, 9};
namespace kx::global {

using Path = std::string_view;

template <std::size_t N>
struct Pattern {
  char text[N];
  consteval Pattern(const char (&pattern)[N]) { std::copy_n(pattern, N, text); }
};

template <Pattern pattern>
struct File {
  int number;

  constexpr File(int n = 0) : number(n) {}
  std::string path() const { return fillIn(pattern.text, number); }
  Value toValue() const { return path(); }
};

/// Files numbered from 1.
template <Pattern pattern, std::size_t N>
inline constexpr auto files = [] {
  std::array<File<pattern>, N> made{};
  for (std::size_t at = 0; at < N; ++at) made[at].number = static_cast<int>(at) + 1;
  return List<File<pattern>, N>(made);
}();

}  // namespace kx::global
