#pragma once

#include "base/value.hpp"

#include <map>

/// The results of players' operations. Rules and scripts answer and compare them by name; messages carry the codes that
/// the host's table of results gives them.
namespace kx::eopr {

struct Result {
  std::string_view name;

  /// An error before `init`, and for a result that the table doesn't have.
  int code() const;
  Value toValue() const { return code(); }
  friend bool operator==(const Result&, const Result&) = default;
};

/// Takes the codes from the table's result names, by code. Another call replaces the codes.
void init(const std::map<int, std::string>& names);

inline constexpr Result Ok{"Ok"};

inline constexpr Result CheckNameTooLess{"CheckNameTooLess"};  // with the least number of characters
inline constexpr Result CheckNameTooLong{"CheckNameTooLong"};  // with the greatest
inline constexpr Result CheckNameFilter{"CheckNameFilter"};
inline constexpr Result LoginPlayerReName{"LoginPlayerReName"};
inline constexpr Result FactionRepeatName{"FactionRepeatName"};
inline constexpr Result FactionNameNoNumber{"FactionNameNoNumber"};
inline constexpr Result FactionNameFilter{"FactionNameFilter"};  // with the text that isn't allowed
inline constexpr Result FactionDescFilter{"FactionDescFilter"};  // with the text that isn't allowed

inline constexpr Result UseItemLess{"UseItemLess"};        // the item isn't in the bag
inline constexpr Result UseItemNumLess{"UseItemNumLess"};  // too few of it, or of its keys
inline constexpr Result UseItemError{"UseItemError"};      // the item's row is wrong
inline constexpr Result UseItemEnergyErr{"UseItemEnergyErr"};
inline constexpr Result UseItemNoSpace{"UseItemNoSpace"};  // with the number of slots needed
inline constexpr Result ItemCanNotUse{"ItemCanNotUse"};
inline constexpr Result TitleHas{"TitleHas"};
inline constexpr Result HeroMaxNum{"HeroMaxNum"};

/// The table has a row for each.
inline constexpr Result kAll[] = {
    Ok, CheckNameTooLess, CheckNameTooLong, CheckNameFilter, LoginPlayerReName, FactionRepeatName,
    FactionNameNoNumber, FactionNameFilter, FactionDescFilter, UseItemLess, UseItemNumLess, UseItemError,
    UseItemEnergyErr, UseItemNoSpace, ItemCanNotUse, TitleHas, HeroMaxNum,
};

}  // namespace kx::eopr
