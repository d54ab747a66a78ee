#pragma once

#include "base/value.hpp"

#include <functional>

/// Functions on lists.
namespace kx::util {

/// Whether the record contains the value.
bool is_include(const Record& t, const Value& k);

/// Left fold: for each value, `r` becomes `calc_routine(r, value)`. Throws if the routine returns false or an absent
/// value.
Value inject(const Record& array, Value r, const std::function<Value(const Value&, const Value&)>& calc_routine);

}  // namespace kx::util
