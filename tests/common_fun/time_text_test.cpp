/*
 * Checks the two ways of writing a number of seconds: in words, rounded and limited for display,
 * and as a clock with leading zeros.
 */
#include "common_fun/time_text.hpp"

#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::common_fun {

TEST(TimeText, FormatsDurations) {
  const test::TestLayer layer;
  const std::pair<int, const char*> durations[] = {{-5, "1分钟"},     {59, "1分钟"},        {3600, "60分钟"},
                                                   {3659, "60分钟"},  {3660, "1小时1分钟"}, {7200, "2小时"},
                                                   {86400, "24小时"}, {1 << 30, "24小时"}};
  // Seconds are dropped and the result is kept between 1 minute and 24 hours. Hours appear above
  // 60 minutes, so 3659 is still 60 minutes and 3660 is 1 hour 1 minute.
  for (const auto& [time, text] : durations) EXPECT_EQ(getDateTime(time), text) << time;
  const std::pair<int, const char*> clocks[] = {{-1, "00:00:00"},    {10, "00:00:10"},   {59, "00:00:59"},
                                                {60, "00:01:00"},    {3600, "01:00:00"}, {90061, "25:01:01"},
                                                {360000, "100:00:00"}};
  for (const auto& [time, text] : clocks) EXPECT_EQ(getStringTime(time), text) << time;
  EXPECT_EQ(getStringTime(125, true), "02:05");
  // The short form drops the hours: 3725 is 1:02:05 and reads the same as 125.
  EXPECT_EQ(getStringTime(3725, true), "02:05");
}

}  // namespace kx::common_fun
