/*
 * Checks the weekly opening hours of the faction fight, Saturday from 20:00 to 20:30, by moving
 * the layer's clock.
 */
#include "common_fun/faction_fight.hpp"

#include "global/setting.hpp"
#include "support/test_layer.hpp"
#include "support/time_zone.hpp"

#include <gtest/gtest.h>

namespace kx::common_fun {

TEST(FactionFight, IsOpenOnSaturdayEvenings) {
  const test::TimeZone zone("CST-8");
  test::TestLayer layer;
  const auto at = [](int day, int hour, int min = 0, int sec = 0) {  // the 17th is a Saturday
    return static_cast<std::int64_t>(global::Date{2015, 10, day, hour, min, sec}.time());
  };
  // The state pairs the open flag with the time of the next change: closing time during the fight,
  // the next opening otherwise. At 20:30 sharp it is already closed, and the next opening is a
  // week later.
  const struct {
    std::int64_t now;
    FactionFightState state;
  } cases[] = {
      {at(14, 12), {false, at(17, 20)}},     {at(17, 19, 59, 59), {false, at(17, 20)}},
      {at(17, 20), {true, at(17, 20, 30)}},  {at(17, 20, 29, 59), {true, at(17, 20, 30)}},
      {at(17, 20, 30), {false, at(24, 20)}}, {at(18, 8), {false, at(24, 20)}},
  };
  for (const auto& [now, state] : cases) {
    layer.now = static_cast<double>(now);
    EXPECT_EQ(getFactionFightIsOpen(), state) << now;
  }
}

}  // namespace kx::common_fun
