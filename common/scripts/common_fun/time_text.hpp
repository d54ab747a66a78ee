#pragma once

#include <cstdint>
#include <string>

/// Durations in seconds, as texts.
namespace kx::common_fun {

/// In hours and minutes: "1小时5分钟", from "1分钟" to "24小时".
std::string getDateTime(std::int64_t time);

/// In the format "01:02:05" or, if `istrue`, without the hours: "02:05".
std::string getStringTime(std::int64_t time, bool istrue = false);

/// Pads a number to two digits.
std::string timeToString(std::int64_t number);

}  // namespace kx::common_fun
