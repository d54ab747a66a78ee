#pragma once

#include "base/random.hpp"
#include "global/setting.hpp"

#include <algorithm>
#include <cmath>

namespace kx::global {

/// The battle's constants and formulas. They are evaluated for every hit, so they are inline and take plain numbers.
///
/// A side acts when its gather gauge is full. Times are in milliseconds of battle time. Chances are per mille; 1000 or
/// more is certain. Nothing is rounded here. In a hit, side A attacks and side B defends.
struct Fight {
  static constexpr int MaxAttkValue = 10000;  // a full gather gauge
  static constexpr int endTime = 99;          // the maximum number of actions in a battle
  static constexpr int MaxPlayerBuffer = 10;

  /// The gauge's gain per millisecond, by the attribute Fly.
  static double speed(double val) { return (20 - 80000 / (val + 5000)) * 1.5; }
  /// The time that an empty gauge takes to fill.
  static double speedTime(double val) { return MaxAttkValue / speed(val); }

  /// The regeneration per 1000 milliseconds.
  static double hpRegeneracy(double val) { return val * 0.1; }
  static double mpRegeneracy(double val) { return val * 0.07; }

  /// The chances of a combo and of a critical hit.
  static double carom(double val) { return val / (val + 17600) * 0.4 * 1000 + 30; }
  static double crit(double val) { return val / (val + 30000) * 0.7 * 1000 + 40; }

  /// The changes that effects make to both sides' chances; debuffs are negative.
  struct HitStates {
    double hitBuffA = 0;
    double dodgeBuffB = 0;
    double hitDebuffA = 0;
    double dodgeDebuffB = 0;
  };

  /// The chance that A hits, by the attributes Hit and Dodge.
  static double hit(double hitA, double dodgeB, const HitStates& states) {
    const double p = hitA / (dodgeB == 0 ? 1 : dodgeB);
    const double curve = p < 1     ? 33.33 * p - 33.33
                         : p < 1.2 ? 50 * p - 50
                         : p < 1.3 ? 150 * p - 170
                                   : 200 * p - 235;
    const double attributePart = std::clamp(curve, -20.0, 45.0) * 10;
    const double statePart = states.hitBuffA + std::max(states.hitDebuffA, -600.0) -
                             (std::min(states.dodgeBuffB, 600.0) + states.dodgeDebuffB);
    return 950 + attributePart + std::max(statePart, -650.0);
  }

  /// A fighter's resistance to a kind of kung fu: per mille of its power, and a flat amount.
  struct Resistance {
    std::optional<double> ratio;
    std::optional<double> value;
  };

  struct Strike {
    double attkA = 0;
    double defB = 0;
    double kongfuDamage = 0;  // the power of kung fu and move, after effects
    double kongfuPointA = 0;  // the mastery of the kung fu's weapon kind
    double kongfuPointB = 0;
    double practiceA = 0;  // the practice level of that kind
    double practiceB = 0;
    double baseAttk = 0;  // A's attack before effects
    Resistance weiliDefInfo{};
    double MpB = 0;
    double MpMaxB = 0;
  };

  /// A side with this mastery neither deals nor takes damage.
  static constexpr double harmlessPoint = 999999;

  static double damage(const Strike& strike, Random& random) {
    const double attkPart = std::max((strike.attkA - (strike.defB == 0 ? 1 : strike.defB)) * 0.5, 50.0);
    const double practice = std::clamp(strike.practiceA - strike.practiceB, -500.0, 500.0);

    double power = strike.kongfuDamage;
    if (strike.weiliDefInfo.ratio) power = power * (1000 - *strike.weiliDefInfo.ratio) / 1000;
    if (strike.weiliDefInfo.value) power = power - *strike.weiliDefInfo.value;

    double dealt = attkPart;
    if (power > 0) dealt += std::max((power + strike.kongfuPointA - strike.kongfuPointB) * (1 + practice / 1000), 0.0);
    if (strike.kongfuPointA == harmlessPoint || strike.kongfuPointB == harmlessPoint) dealt = 0;

    const auto percent = static_cast<double>(random.between(95, 105));
    return std::min(dealt, 3 * strike.baseAttk) * percent / 100 * (1 - mpShield(strike.MpB, strike.MpMaxB));
  }

  /// The share of the damage that the defender's MP absorbs.
  static double mpShield(double mp, double maxMp) {
    if (mp == 0) return 0;
    const double q = std::min(mp / maxMp, 1.0);  // a skill can lower the maximum below the current MP
    return q > 0.8 ? 0.6 * q - 0.3 : q > 0.5 ? 0.3 * q - 0.06 : 0.1 * q + 0.04;
  }

  /// The damage of a critical or combo hit, and whether A's attribute is higher.
  struct Raised {
    double damage;
    bool isBomb;
  };
  static Raised damageCrit(double val, double critA, double critB) {
    const double lead = std::clamp((critA - critB) / 45000, -0.5, 0.5);
    return {val * (1.5 + lead), lead > 0};
  }
  static Raised damageCarom(double val, double caromA, double caromB) {
    const double lead = std::clamp((caromA - caromB) / 30000, -0.5, 0.5);
    return {val * (0.7 + lead), lead > 0};
  }

  /// An opponent's difficulty by fighting power, from 1 (far weaker than the player) to 7.
  static int assessFight(double plrFight, double npcFight) {
    const double ratio = plrFight / npcFight;
    int grade = 1;
    for (const double least : {1.5, 1.35, 1.25, 1.1, 0.9, 0.8}) {
      if (ratio >= least) break;
      ++grade;
    }
    return grade;
  }

  struct Challenge {
    bool isAllowed;
    double needFight;
  };
  /// Whether a player is strong enough for the challenge to advance to the next class.
  static Challenge upcalssFight(double plrFight, double npcFight) {
    const double need = std::ceil(npcFight * 0.75);
    return {need <= plrFight, need};
  }
};
BOOST_DESCRIBE_STRUCT(Fight, (), (MaxAttkValue, endTime, MaxPlayerBuffer))

}  // namespace kx::global
