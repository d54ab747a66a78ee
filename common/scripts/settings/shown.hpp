#pragma once

#include "base/convert.hpp"

namespace kx::settings {

/// A row as a record, without its key or fields that only other tables are generated from.
template <class Row>
Value shownWithout(const Row& row, std::initializer_list<std::string_view> hidden) {
  const Value shown = convert::getFields(&row, convert::gettersOf<Row>());
  for (const std::string_view field : hidden) shown.record()->set(field, {});
  return shown;
}

}  // namespace kx::settings
