/*
 * Checks how titles advance, one by four kinds of practice and one by days of login.
 */
#include "host/player/player.hpp"
#include "host/server/items.hpp"
#include "settings/Activity/Title.hpp"
#include "support/one_player.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::host {
namespace {

using enum egame::TitleType;

struct HostTitles : testing::Test {
  test::TestLayer layer;
  // The comma expression sets the clock and starts the layer after `layer` is built and before
  // `player` is, so the order of these members matters.
  bool isStarted = (layer.time = 1'445'000'000, startLayer(true), true);
  Player player = Player::create(7, "段青", 1, egame::Male).value();
};

TEST_F(HostTitles, OneNeedsAllKindsOfPractice) {
  constexpr int kAllPractices = 13;
  const int needed = settings::Title[{kAllPractices, 2}].needVal2.value();
  for (const auto kind : {PracticeHand, PracticeQimen, PracticeKnife}) player.updateTitleInfo(kind, needed);
  EXPECT_FALSE(player.info().titleInfo.activation.contains(kAllPractices));
  // One short of the need for level 2 in a single kind keeps the title at level 1; the amounts add
  // up, so 1 more completes it.
  player.updateTitleInfo(PracticeSword, needed - 1);
  EXPECT_TRUE(player.info().titleInfo.activation.contains(kAllPractices));
  EXPECT_EQ(common_fun::getTitleLvById(player.getTitleRecord(), kAllPractices), 1);
  player.updateTitleInfo(PracticeSword, 1);
  EXPECT_EQ(common_fun::getTitleLvById(player.getTitleRecord(), kAllPractices), 2);
}

TEST_F(HostTitles, CountEachDayOfLoginOnce) {
  for (const double later : {0.0, 60.0, kDay, 60.0, 5 * kDay}) {
    layer.time += later;
    player.noteLogin();
  }
  // The five logins fall on three days: two, two and, after a gap, one.
  EXPECT_EQ(player.getTitleRecord().at(LoginDay), 3);
}

}  // namespace
}  // namespace kx::host
