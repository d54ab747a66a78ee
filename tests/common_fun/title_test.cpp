/*
 * Checks how a title's level, the worn title and the fight buffs follow from recorded progress.
 * The fixture puts six title rows in place, keyed by id and level, and the tests pass records to
 * the lookup functions. The later tests rest on the level lookup of the first: a title at level 0
 * can neither be worn nor give buffs.
 */
#include "common_fun/title.hpp"

#include "settings/Activity/Title.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::common_fun {
namespace {

using enum egame::TitleType;
using enum egame::TitleActivateType;
using egame::TitleValueType;

constexpr int kLogins = 1, kPractices = 2, kChampion = 3;

class Titles : public testing::Test {
 protected:
  static settings::TitleRow logins(int lv, int needed, std::optional<int> buff1 = {}, std::optional<int> buff2 = {}) {
    return {.titleId = kLogins, .titleLv = lv, .activateType = Passive, .conditionId = LoginDay, .needVal1 = needed,
            .buffId1 = buff1, .buffId2 = buff2};
  }
  static settings::TitleRow practices(int lv, int needed) {
    return {.titleId = kPractices, .titleLv = lv, .conditionId = AllPractice, .needVal2 = needed};
  }
  // The 77 is no number of wins: a single win gives level 1.
  static settings::TitleRow champion() {
    return {.titleId = kChampion, .titleLv = 1, .activateType = Active, .conditionId = TopFightWin,
            .valueType = TitleValueType::TypeId, .needVal1 = 77, .buffId1 = 31};
  }
  const settings::TestRows<settings::TitleRow, &settings::TitleRow::titleId, &settings::TitleRow::titleLv> rows{
      settings::Title,
      {logins(1, 1, 11), logins(2, 5, 12, 13), logins(3, 10), practices(1, 100), practices(2, 500), champion()}};
};

TEST_F(Titles, HaveTheHighestLevelReached) {
  const auto practised = [](double sword, double knife, double hand, double qimen) {
    return TitleRecord{{PracticeSword, sword}, {PracticeKnife, knife}, {PracticeHand, hand}, {PracticeQimen, qimen}};
  };
  TitleRecord allPractised = practised(600, 600, 499, 700);
  // The entry has to exist, but its value doesn't count. The weakest practice does: 499 reaches
  // the 100 of level 1, not the 500 of level 2.
  allPractised[AllPractice] = 0;
  const struct {
    int titleId;
    TitleRecord record;
    int level;
  } cases[] = {
      {kLogins, {}, 0},
      {kLogins, {{LoginDay, 0}}, 0},
      {kLogins, {{LoginDay, 7}}, 2},
      {kLogins, {{LoginDay, 10}}, 3},
      {kPractices, allPractised, 1},
      {kPractices, practised(600, 600, 600, 600), 0},
      {kPractices, {{AllPractice, 1000}, {PracticeSword, 600}}, 0},
      {kChampion, {{TopFightWin, 1}}, 1},
      {kChampion, {{TopFightWin, 0}}, 0},
      {99, {{LoginDay, 10}}, 0},
  };
  for (const auto& [titleId, record, level] : cases) EXPECT_EQ(getTitleLvById(record, titleId), level) << titleId;
}

TEST_F(Titles, AreWornFromTheirFirstLevelOn) {
  const TitleRecord record{{LoginDay, 5}};
  EXPECT_EQ(getTitleIdLv({.useId = kLogins, .record = record}), (WornTitle{kLogins, 2}));
  EXPECT_EQ(getTitleIdLv({.useId = kChampion, .record = record}), std::nullopt);
  EXPECT_EQ(getTitleIdLv({.useId = 0, .record = record}), std::nullopt);
}

TEST_F(Titles, GiveBuffsWhenActivated) {
  const TitleRecord record{{LoginDay, 5}, {TopFightWin, 2}};
  using Buffs = std::vector<int>;
  // An active title that is worn still needs its activation.
  EXPECT_EQ(getTitleFightBuff({.useId = kChampion, .record = record}), Buffs{});
  // A passive title gives its buffs unworn, and just those of the level reached: 12 and 13 of
  // level 2, not 11. The active one is activated but not worn, so 31 is missing.
  EXPECT_EQ(getTitleFightBuff({.record = record, .activation = {{kLogins, {}}, {kChampion, {}}}}), (Buffs{12, 13}));
  EXPECT_EQ(getTitleFightBuff({.useId = kChampion, .record = record, .activation = {{kLogins, {}}, {kChampion, {}}}}),
            (Buffs{12, 13, 31}));
  // Activated and worn, but without any practice its level is 0.
  EXPECT_EQ(getTitleFightBuff({.useId = kPractices, .record = record, .activation = {{kPractices, {}}}}), Buffs{});
}

}  // namespace
}  // namespace kx::common_fun
