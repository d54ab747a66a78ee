#pragma once

#include "base/value.hpp"

namespace kx::json {

/// Parses a JSON text. Keys that are whole numbers become numbers. Errors state the problem and its position.
Value parse(std::string_view text);

/// Converts a value to JSON. A record whose only keys are its positions becomes an array.
std::string write(const Value& value);

}  // namespace kx::json
