/*
 * Plays the story with a simulated player and checks that it can be finished within limited time
 * and attempts. Career climbs as far as it can, then rests, again and again, on a clock that the
 * test provides instead of waiting.
 */
#include "host/commands/career.hpp"
#include "host/server/store.hpp"

#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::host {
namespace {

TEST(Career, FinishesTheStoryInReasonableTime) {
  Store store;
  RestingClock clock;
  const double begin = clock.time;
  // The services point to the store and the clock, so both are declared first and outlive the
  // layer.
  test::TestLayer layer{1, nullptr, [&](Services& services) {
                          services.logger = nullptr;
                          services.names = &store;
                          services.clock = &clock;
                        }};
  startLayer(true);
  Player player = Player::create(7, "段青", 1, egame::Male).value();
  Career career(player, clock);
  constexpr int kLast = 180, kMaxDays = 90;
  // The limit of 90 days on the clock ends the loop if the player gets stuck; the check below then
  // names the level.
  while (!player.getChapter(kLast).isPass && clock.time < begin + kMaxDays * 86400) {
    career.climb(kLast + 1);
    career.rest();
  }
  EXPECT_TRUE(player.getChapter(kLast).isPass) << "stuck at level " << career.nextLevel();
  for (const auto& [levelId, attempts] : career.attempts()) EXPECT_LE(attempts, 60) << levelId;
  EXPECT_GT(player.data().kongfu.size(), 5);
  EXPECT_FALSE(player.data().meridianInfo.empty());
}

}  // namespace
}  // namespace kx::host
