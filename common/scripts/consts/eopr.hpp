#pragma once

#include "base/value.hpp"

#include <map>

/// The results of players' operations. Rules and scripts return and compare them by name; messages carry the codes that
/// the host's table `OpResult` assigns to them.
namespace kx::eopr {

struct Result {
  std::string_view name;

  /// Throws before `init`, and for a result that isn't in the table.
  int code() const;
  Value toValue() const { return code(); }
  friend bool operator==(const Result&, const Result&) = default;
};

/// Sets the codes from the table's result names, keyed by code. A second call updates them.
void init(const std::map<int, std::string>& names);

inline constexpr Result Ok{"Ok"};

inline constexpr Result CheckNameTooLess{"CheckNameTooLess"};  // with the minimum number of characters
inline constexpr Result CheckNameTooLong{"CheckNameTooLong"};  // with the maximum
inline constexpr Result CheckNameFilter{"CheckNameFilter"};
inline constexpr Result LoginPlayerReName{"LoginPlayerReName"};
inline constexpr Result FactionRepeatName{"FactionRepeatName"};
inline constexpr Result FactionNameNoNumber{"FactionNameNoNumber"};
inline constexpr Result FactionNameFilter{"FactionNameFilter"};  // with the text that isn't allowed
inline constexpr Result FactionDescFilter{"FactionDescFilter"};  // with the text that isn't allowed

inline constexpr Result UseItemLess{"UseItemLess"};        // the item isn't in the bag
inline constexpr Result UseItemNumLess{"UseItemNumLess"};  // too few of it, or of its keys
inline constexpr Result UseItemError{"UseItemError"};      // the item's row is invalid
inline constexpr Result UseItemEnergyErr{"UseItemEnergyErr"};
inline constexpr Result UseItemNoSpace{"UseItemNoSpace"};  // with the number of slots needed
inline constexpr Result ItemCanNotUse{"ItemCanNotUse"};
inline constexpr Result TitleHas{"TitleHas"};
inline constexpr Result HeroMaxNum{"HeroMaxNum"};

/// The results that the table must define.
inline constexpr Result kAll[] = {
    Ok, CheckNameTooLess, CheckNameTooLong, CheckNameFilter, LoginPlayerReName, FactionRepeatName,
    FactionNameNoNumber, FactionNameFilter, FactionDescFilter, UseItemLess, UseItemNumLess, UseItemError,
    UseItemEnergyErr, UseItemNoSpace, ItemCanNotUse, TitleHas, HeroMaxNum,
};

}  // namespace kx::eopr
