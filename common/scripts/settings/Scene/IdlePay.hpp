#pragma once

#include "settings/by_grade.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// The reward for a meeting in an idle scene, by tier. A package is generated for each scene; its id consists of the
/// tier, the scene's position and the id of this row: 4210 in the second scene of tier 4.
struct IdlePayRow {
  static constexpr std::string_view kNeeded[] = {"name", "point"};

  int id = 0;
  std::string name;              // used in the packages' labels
  std::optional<ByGrade> money;  // silver, by tier
  ByGrade point;                 // learning points
  int itemRate = -1;             // as in `Price`
};
BOOST_DESCRIBE_STRUCT(IdlePayRow, (), (id, name, money, point, itemRate))

inline constinit Table<IdlePayRow> IdlePay{"Scene/IdlePay"};

}  // namespace kx::settings
