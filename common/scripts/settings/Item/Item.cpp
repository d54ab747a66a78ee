#include "settings/Item/Item.hpp"

namespace kx::settings {

/// The names of fragments, and where fragments and props come from, are shown as they are written.
void ItemRow::complete() {
  using enum egame::ItemType;
  if (class_ != Broken) name = Text(name).shown;
  if (class_ != Broken && class_ != Prop) source = Text(source).shown;
}

}  // namespace kx::settings
