#pragma once

#include "base/value.hpp"

namespace kx::common_fun {

/// What the client shows of a skill at a kung fu's level. With `isShowRound` it leaves out how long the effect lasts.
std::string getSkillDesc(int typeId, int lv, bool isShowRound = false);

/// Fills a format that comes from a table, with %s, %d and %%. An error where it wants more values than there are.
std::string fillDesc(std::string_view format, std::span<const Value> values);

}  // namespace kx::common_fun
