#pragma once

#include "base/value.hpp"

namespace kx::common_fun {

/// The description of a skill at a kung fu's level. `isShowRound` omits the effect's duration.
std::string getSkillDesc(int typeId, int lv, bool isShowRound = false);

/// Fills in a format from a table, with %s, %d and %%. Throws if there are too few values.
std::string fillDesc(std::string_view format, std::span<const Value> values);

}  // namespace kx::common_fun
