#include "base/util.hpp"

#include "base/error.hpp"
#include "base/i18n.hpp"

namespace kx::util {

bool is_include(const Record& t, const Value& k) {
  for (const auto& [key, value] : t)
    if (value == k) return true;
  return false;
}

Value inject(const Record& array, Value r, const std::function<Value(const Value&, const Value&)>& calc_routine) {
  for (const auto& [key, value] : array) {
    r = calc_routine(r, value);
    if (!r.isTrue()) throw Error(tr("calc_routine must return a number value"));
  }
  return r;
}

}  // namespace kx::util
