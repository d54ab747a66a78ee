#include "settings/Item/Item.hpp"

namespace kx::settings {

AttrRange AttrRange::fromValue(const Value& value) {
  if (value.number() != nullptr) {
    const int fixed = kx::fromValue<int>(value);
    return {fixed, fixed};
  }
  AttrRange range;
  readFields(convert::recordOf(value), range);
  return range;
}

/// The names of fragments, and where fragments and props come from, are shown as they are written.
ItemRow ItemRow::fromValue(const Value& value) {
  using enum egame::ItemType;
  ItemRow row;
  readFields(convert::recordOf(value), row);
  if (row.class_ != Broken) row.name = Text(row.name).shown;
  if (row.class_ != Broken && row.class_ != Prop) row.source = Text(row.source).shown;
  return row;
}

}  // namespace kx::settings
