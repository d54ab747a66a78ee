#pragma once

#include "consts/egame.hpp"
#include "settings/places.hpp"
#include "settings/table.hpp"

namespace kx::settings {

struct ItemRow;

/// A kind of box that each tier has. The boxes are items that follow from it.
struct TierBoxRow {
  static constexpr std::string_view kNeeded[] = {"name"};

  int id = 0;  // its boxes' ids end with it, behind the tier
  TextWithPlaces name;  // for the tier, as `desc`
  TextWithPlaces desc;
  std::optional<egame::Quality> quality;  // of what is inside; the others have that of their tier
  int icon = 0;                           // the box whose picture it shows; 0: each box has its own
  std::optional<int> highIcon;            // from the fourth tier on
  bool opens = false;
  Id<"Price"> price;  // what the box of the first tier gives; 0: nothing yet
  int priceStep = 1;  // from there to that of the next tier

  void complete() const {
    for (const auto& text : {name, desc}) checkFormat(text.shown, {"一"});
    if (price > 0 && !opens) convert::wrongValue("a box with a price needs opens");
  }
};
BOOST_DESCRIBE_STRUCT(TierBoxRow, (), (id, name, desc, quality, icon, highIcon, opens, price, priceStep))

inline constinit Table<TierBoxRow> TierBox{"Item/TierBox"};

void addTierBoxes(std::vector<ItemRow>& items);

}  // namespace kx::settings
