/*
 * Checks the bonuses a player gets from meridians: needles placed in open acupoints give effects
 * of their own, and a meridian whose acupoints are all open adds up to two bonuses. The expected
 * result maps effects to sums, so contributions to the same effect are added.
 */
#include "common_fun/meridian.hpp"

#include "settings/Item/Item.hpp"
#include "settings/Player/AcupointServer.hpp"
#include "settings/Player/Meridian.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::common_fun {
namespace {

using egame::Quality;
using platform::AcupointBuffs;

/// A meridian with two acupoints, which requires faction level 3 and whose two bonuses apply to the same effect; and
/// one with a single acupoint.
class Meridians : public testing::Test {
 protected:
  const test::TestLayer layer;
  // `kBroken` names no effect in its first parameter, and `kUnknown` has no row in the item table.
  static constexpr int kGood = 9001, kPoor = 9002, kBroken = 9003, kUnknown = 9999;

  const settings::TestRows<settings::MeridianRow> meridians{
      settings::Meridian,
      {{.id = 4, .factionLv = 3, .quality = Quality::Blue,
        .passBuffId1 = 103, .passVal1 = 70, .passBuffId2 = 103, .passVal2 = 130},
       {.id = 5, .quality = Quality::White, .passBuffId1 = 104, .passVal1 = 10, .passBuffId2 = 105, .passVal2 = 20}}};
  const settings::TestRows<settings::AcupointServerRow, &settings::AcupointServerRow::meridianId> acupoints{
      settings::AcupointServer, {{4, {{.id = 401}, {.id = 402}}}, {5, {{.id = 501}}}}};
  const settings::TestRows<settings::ItemRow> items{settings::Item,
                                                    {{.id = kGood, .quality = Quality::Blue, .params = {"7", "12.5"}},
                                                     {.id = kPoor, .quality = Quality::Green, .params = {"7", "3"}},
                                                     {.id = kBroken, .quality = Quality::Red, .params = {"", "3"}}}};
};

TEST_F(Meridians, GiveTheirBonusesAndThoseOfTheirNeedles) {
  // With good needles, effect 7 gets 12.5 twice and effect 103 gets 70 + 130. The first bonus
  // needs all acupoints open and the faction level; the second also needs a needle of at least the
  // meridian's quality in each. A needle's own value replaces the one in its row, even if it is 0.
  // The broken needle has no effect but still counts by its quality, whereas the unknown one
  // doesn't.
  const struct {
    const char* what;
    int factionLv;
    MeridianInfo info;
    AcupointBuffs buffs;
  } cases[] = {
      {"nothing is open", 9, {}, {}},
      {"good needles", 3, {{4, {{401, {kGood}}, {402, {kGood}}}}}, {{7, 25}, {103, 200}}},
      {"too low a faction", 2, {{4, {{401, {kGood}}, {402, {kGood}}}}}, {{7, 25}}},
      {"a poor needle", 3, {{4, {{401, {kGood}}, {402, {kPoor}}}}}, {{7, 15.5}, {103, 70}}},
      {"a missing needle", 3, {{4, {{401, {kGood}}, {402, {}}}}}, {{7, 12.5}, {103, 70}}},
      {"a closed acupoint", 3, {{4, {{401, {kGood}}}}}, {{7, 12.5}}},
      {"needles with their own values", 0, {{4, {{401, {kGood, 0}}, {402, {kPoor, 4}}}}}, {{7, 4}}},
      {"a needle without an effect", 0, {{5, {{501, {kBroken}}}}}, {{104, 10}, {105, 20}}},
      {"an unknown needle", 0, {{5, {{501, {kUnknown, 8}}}}}, {{104, 10}}},
      {"an unknown meridian", 9, {{6, {{601, {kPoor}}}}}, {{7, 3}}},
  };
  for (const auto& [what, factionLv, info, buffs] : cases) EXPECT_EQ(getMeridianBuffs(factionLv, info), buffs) << what;
}

TEST_F(Meridians, ArePassedOnceEveryAcupointIsOpen) {
  // Open acupoints are enough; needles aren't required.
  EXPECT_TRUE(isPassMeridian(4, {{4, {{401, {}}, {402, {}}}}}));
  EXPECT_FALSE(isPassMeridian(4, {{4, {{401, {kGood}}}}}));
  // The acupoints must be listed under the meridian itself, and a meridian without a row, as in
  // the next line, never counts as passed.
  EXPECT_FALSE(isPassMeridian(4, {{5, {{401, {}}, {402, {}}}}}));
  EXPECT_FALSE(isPassMeridian(6, {{6, {{601, {}}}}}));
}

TEST_F(Meridians, MustHaveAcupoints) {
  // Replaces the fixture's acupoints with an empty table, so that a known meridian has none.
  const settings::TestRows none{settings::AcupointServer, {}};
  EXPECT_THROW(getMeridianBuffs(0, {{5, {{501, {}}}}}), Error);
}

}  // namespace
}  // namespace kx::common_fun
