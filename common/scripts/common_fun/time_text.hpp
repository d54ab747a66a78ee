#pragma once

#include <cstdint>
#include <string>

/// Durations in seconds, as texts.
namespace kx::common_fun {

/// In hours and minutes: "1小时5分钟", from "1分钟" to "24小时".
std::string getDateTime(std::int64_t time);

/// As a clock shows it: "01:02:05", or without the hours, which are then left out: "02:05".
std::string getStringTime(std::int64_t time, bool istrue = false);

/// A part of a clock's time, with two digits at least.
std::string timeToString(std::int64_t number);

}  // namespace kx::common_fun
