#pragma once

#include <fmt/printf.h>

#include <string>
#include <string_view>

namespace kx {

/// A printf-style format that stands in the code. Text from outside can't become one.
class Format {
 public:
  template <std::size_t N>
  consteval Format(const char (&literal)[N]) : mText(literal, N - 1) {}

  std::string_view text() const { return mText; }

 private:
  std::string_view mText;
};

template <class... Args>
std::string formatText(Format format, const Args&... args) {
  return fmt::sprintf(format.text(), args...);
}

}  // namespace kx
