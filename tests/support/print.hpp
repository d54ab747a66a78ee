#pragma once

#include "base/codes.hpp"
#include "base/convert.hpp"
#include "base/json.hpp"
#include "consts/eopr.hpp"

#include <gtest/gtest.h>

namespace kx::test {

template <class T>
concept Printed = !std::is_const_v<T> && (std::same_as<T, Value> || std::same_as<T, eopr::Result> || IsCode<T> ||
                                          convert::WritesItself<T> || convert::Described<T>);

}  // namespace kx::test

/// In failed tests, GoogleTest would print the bytes of these types: codes are printed by name, anything else as JSON.
template <kx::test::Printed T>
class testing::internal::UniversalPrinter<T> {
 public:
  static void Print(const T& value, std::ostream* out) {
    if constexpr (std::same_as<T, kx::eopr::Result>)
      *out << value.name;
    else if constexpr (kx::IsCode<T>)
      *out << kx::codeName(value) << " (" << static_cast<std::int64_t>(value) << ")";
    else
      *out << kx::json::write(kx::toValue(value));
  }
};
