#pragma once

#include "base/value.hpp"

namespace kx::json {

/// Reads one JSON text. A key that is a whole number becomes a number. An error says what is wrong and where.
Value parse(std::string_view text);

/// The value as JSON; a record whose keys are its positions becomes an array.
std::string write(const Value& value);

}  // namespace kx::json
