#include "settings/formula.hpp"

#include "base/convert.hpp"

namespace kx::settings {

Formula Formula::fromValue(const Value& value) {
  if (value.number() == nullptr && value.text() == nullptr) convert::wrongType("a formula or a number", value);
  return {textOf(value)};
}

}  // namespace kx::settings
