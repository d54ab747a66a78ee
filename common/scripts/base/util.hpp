#pragma once

#include "base/value.hpp"

#include <functional>

/// Two functions for lists.
namespace kx::util {

/// Whether the record has the value under any key.
bool is_include(const Record& t, const Value& k);

/// `r` folded over the values: for each one it becomes `calc_routine(r, value)`. A step that gives nothing or false
/// raises an error.
Value inject(const Record& array, Value r, const std::function<Value(const Value&, const Value&)>& calc_routine);

}  // namespace kx::util
