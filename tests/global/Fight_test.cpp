/*
 * Pins down the battle formulas of Fight: hit chance, damage, critical and combo hits, speed and
 * the grading of opponents. Damage contains a random factor, so a helper replays the generator and
 * divides the factor out, which leaves exact numbers to compare. The other formulas are called
 * directly, without a generator.
 */
#include "global/Fight.hpp"

#include <gtest/gtest.h>

namespace kx::global {
namespace {

TEST(Fight, HitChanceFollowsItsCurveAndIsCapped) {
  // Equal values give 950. Below that, each point of hitA costs 3.333, so 50 gives 950 - 50 *
  // 3.333 = 783.35; above it, the curve gets steeper up to 1400. Buffs and debuffs are added
  // afterwards, as in 950 + 100 - 50 - 20 + 30 = 1010, but the extreme rows show that they are
  // limited too: a plain sum would be negative.
  const struct {
    double hitA, dodgeB;
    Fight::HitStates states;
    double chance;
  } cases[] = {
      {100, 100, {}, 950},
      {50, 100, {}, 783.35},
      {95, 100, {}, 933.335},
      {110, 100, {}, 1000},
      {120, 100, {}, 1050},
      {130, 100, {}, 1200},
      {135, 100, {}, 1300},
      {140, 100, {}, 1400},
      {900, 100, {}, 1400},
      {1, 100, {}, 750},
      {100, 0, {}, 1400},
      {0, 0, {}, 750},
      {100, 100, {.hitBuffA = 100, .dodgeBuffB = 50, .hitDebuffA = -20, .dodgeDebuffB = -30}, 1010},
      {100, 100, {.dodgeBuffB = 900, .hitDebuffA = -900}, 300},
      {100, 100, {.hitBuffA = 600, .dodgeBuffB = 900, .hitDebuffA = -900}, 350},
  };
  for (const auto& [hitA, dodgeB, states, chance] : cases)
    EXPECT_NEAR(Fight::hit(hitA, dodgeB, states), chance, 1e-9) << hitA << " against " << dodgeB;
}

/// The damage without its random factor.
double damage(const Fight::Strike& strike) {
  Random random(1);
  // The copy has to be made before damage() draws, so that between(95, 105) yields the same
  // percentage that went into the result.
  Random same = random;
  return Fight::damage(strike, random) / static_cast<double>(same.between(95, 105)) * 100;
}

TEST(Fight, DamageOfOneHit) {
  const Fight::Strike base{.attkA = 1000, .defB = 600, .kongfuDamage = 800, .kongfuPointA = 300, .kongfuPointB = 100,
                           .practiceA = 200, .baseAttk = 1000};
  // Each case changes a fresh copy of the base strike, so cases don't influence each other.
  const auto with = [&](auto change) {
    Fight::Strike strike = base;
    change(strike);
    return damage(strike);
  };
  // The base does (1000 - 600) / 2 = 200 by attack and 800 + (300 - 100) + 200 = 1200 by kung fu.
  // Resistance lowers the 800 first: 600 less leaves 800 in total, while 900 exceeds the power and
  // removes the whole kung-fu part, leaving 200. The harmless cases give 0 in spite of the minimum
  // of 50.
  const struct {
    const char* what;
    double dealt, expected;
  } cases[] = {
      {"attack and kung fu", damage(base), 1400},
      {"a full MP bar keeps 30% off", with([](auto& s) { s.MpB = s.MpMaxB = 50; }), 980},
      {"more MP than the maximum is a full bar", with([](auto& s) { s.MpB = 50, s.MpMaxB = 0; }), 980},
      {"MP at 0.8", with([](auto& s) { s.MpB = 80, s.MpMaxB = 100; }), 1400 * 0.82},
      {"MP at 0.5", with([](auto& s) { s.MpB = 50, s.MpMaxB = 100; }), 1400 * 0.91},
      {"resistance", with([](auto& s) { s.weiliDefInfo = {500, 100}; }), 800},
      {"resistance to all of the power", with([](auto& s) { s.weiliDefInfo = {{}, 900}; }), 200},
      {"no kung fu", with([](auto& s) { s.kongfuDamage = 0; }), 200},
      {"no defence counts as 1", with([](auto& s) { s.defB = 0, s.kongfuDamage = 0; }), 499.5},
      {"a weak attack still does 50", with([](auto& s) { s.attkA = 0, s.kongfuDamage = 0; }), 50},
      {"practice counts up to 500", with([](auto& s) { s.practiceA = 9000; }), 1700},
      {"and down to -500", with([](auto& s) { s.practiceB = 9000; }), 700},
      {"the better master takes no kung-fu damage", with([](auto& s) { s.kongfuPointB = 5000; }), 200},
      {"three times the base attack at most", with([](auto& s) { s.baseAttk = 300; }), 900},
      {"harmless attacker", with([](auto& s) { s.kongfuPointA = 999999; }), 0},
      {"harmless defender", with([](auto& s) { s.kongfuPointB = 999999, s.kongfuDamage = 0; }), 0},
  };
  for (const auto& [what, dealt, expected] : cases) EXPECT_NEAR(dealt, expected, 1e-9) << what;
}

// A strike that does no damage must still draw its number. Otherwise, everything drawn later from
// the same generator would shift.
TEST(Fight, DamageAlwaysTakesOneRandomNumber) {
  Random random(5);
  Random same = random;
  Fight::damage({.kongfuPointA = 999999}, random);
  same.next();
  EXPECT_EQ(random.next(), same.next());
}

TEST(Fight, TheHigherAttributeRaisesCriticalAndComboDamage) {
  // isBomb is only expected when the first attribute is far ahead; equal attributes raise the
  // damage without it.
  const auto check = [](Fight::Raised raised, double damage, bool isBomb) {
    EXPECT_NEAR(raised.damage, damage, 1e-9);
    EXPECT_EQ(raised.isBomb, isBomb);
  };
  check(Fight::damageCrit(100, 500, 500), 150, false);
  check(Fight::damageCrit(100, 99999, 0), 200, true);
  check(Fight::damageCrit(100, 0, 99999), 100, false);
  check(Fight::damageCarom(100, 3000, 0), 80, true);
  check(Fight::damageCarom(100, 0, 99999), 20, false);
  check(Fight::damageCarom(100, 500, 500), 70, false);
}

TEST(Fight, SpeedAndChancesGrowTowardsTheirLimits) {
  EXPECT_DOUBLE_EQ(Fight::speed(0), 6);
  EXPECT_DOUBLE_EQ(Fight::speed(15000), 24);
  EXPECT_DOUBLE_EQ(Fight::speedTime(5000), 10000.0 / 18);
  EXPECT_DOUBLE_EQ(Fight::hpRegeneracy(1000), 100);
  EXPECT_DOUBLE_EQ(Fight::mpRegeneracy(1000), 70);
  EXPECT_DOUBLE_EQ(Fight::carom(0), 30);
  EXPECT_DOUBLE_EQ(Fight::carom(17600), 230);
  EXPECT_DOUBLE_EQ(Fight::crit(30000), 390);
}

TEST(Fight, GradesOpponentsAndChallenges) {
  // The lower bound of a grade belongs to it: 150 against 100 is grade 1, 149 is grade 2. An
  // opponent of 0 must not break the ratio.
  const struct {
    double player, opponent;
    int grade;
  } cases[] = {{150, 100, 1}, {149, 100, 2}, {125, 100, 3}, {110, 100, 4}, {100, 100, 5},
               {89, 100, 6},  {79, 100, 7},  {1, 0, 1},     {0, 0, 7}};
  for (const auto& [player, opponent, grade] : cases)
    EXPECT_EQ(Fight::assessFight(player, opponent), grade) << player << " against " << opponent;

  EXPECT_FALSE(Fight::upcalssFight(749, 1000).isAllowed);
  EXPECT_TRUE(Fight::upcalssFight(751, 1001).isAllowed);
  // Three quarters of 1001 are 750.75, rounded up to 751.
  EXPECT_EQ(Fight::upcalssFight(0, 1001).needFight, 751);
}

}  // namespace
}  // namespace kx::global
