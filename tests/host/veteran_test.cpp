/*
 * Brings a new player to each of four levels and checks that the level required before it is
 * passed, that yueliLv rises from one to the next, and that it ends below the table's last.
 */
#include "host/veteran.hpp"

#include "settings/Player/YueliLv.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::host {
namespace {

TEST(Veteran, FindsEveryStageOfTheStoryHarderAndNoneTooHard) {
  test::TestLayer layer;
  startLayer(true);
  int last = 0;
  for (const int levelId : {15, 60, 120, 180}) {
    Player player = Player::create(7, "段青", 1, egame::Male).value();
    bringTo(player, settings::Chapter[levelId]);
    EXPECT_TRUE(player.getChapter(*settings::Chapter[levelId].needId).isPass) << levelId;
    EXPECT_GT(player.info().yueliLv, last) << levelId;
    last = player.info().yueliLv;
  }
  EXPECT_LT(last, std::prev(settings::YueliLv.end())->lv);
}

}  // namespace
}  // namespace kx::host
