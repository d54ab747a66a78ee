#pragma once

#include "consts/egame.hpp"
#include "settings/placeholders.hpp"
#include "settings/table.hpp"

namespace kx::settings {

struct ItemRow;

/// A kind of box. An item is generated from it for each tier.
struct TierBoxRow {
  static constexpr std::string_view kNeeded[] = {"name"};

  int id = 0;       // the ids of its boxes end with the tier and this
  TextFormat name;  // for the tier, as `desc`
  TextFormat desc;
  std::optional<egame::Quality> quality;  // of the content; by default that of the tier
  int icon = 0;                           // the id of the picture; 0: each box has its own
  std::optional<int> highIcon;            // from the fourth tier on
  bool opens = false;
  Id<"Price"> price;  // the reward of the first tier's box; 0: none yet
  int priceStep = 1;  // from one tier's reward to the next

  void complete() const {
    for (const auto& text : {name, desc}) checkFormat(text.shown, {"一"});
    if (price > 0 && !opens) convert::wrongValue("a box with a price needs opens");
  }
};
BOOST_DESCRIBE_STRUCT(TierBoxRow, (), (id, name, desc, quality, icon, highIcon, opens, price, priceStep))

inline constinit Table<TierBoxRow> TierBox{"Item/TierBox"};

void addTierBoxes(std::vector<ItemRow>& items);

}  // namespace kx::settings
