#pragma once

#include "settings/by_grade.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// What a meeting in an idle scene pays, alike in all scenes of a tier. From it follows a package for each scene, whose
/// id is made of the tier, the scene's place in it and the id of this row: 4210 in the second scene of tier 4.
struct IdlePayRow {
  static constexpr std::string_view kNeeded[] = {"name"};

  int id = 0;
  std::string name;              // stands in the label of the packages
  std::optional<ByGrade> money;  // silver, by tier
  ByGrade point;                 // learning points
  int itemRate = 0;
};
BOOST_DESCRIBE_STRUCT(IdlePayRow, (), (id, name, money, point, itemRate))

inline constinit Table<IdlePayRow> IdlePay{"Scene/IdlePay"};

}  // namespace kx::settings
