#pragma once

#include "fight/report.hpp"

/// Replays a battle from its report, as a client does. Throws if the report is inconsistent:
///
///   Replay replay(report);
///   for (const fight::RoundReport& round : report.fightInfo) replay.play(round);
///   replay.side(egame::ObjType::Attker).hp  // at the end of the battle
namespace kx::host {

class Replay {
 public:
  struct Side {
    double maxHp = 0;
    double maxMp = 0;
    double hp = maxHp;
    double mp = maxMp;
    double attkValue = 0;  // the gather gauge
    double carried = 0;    // gained by casting, added after the strike
  };

  explicit Replay(const fight::FightReport& report);

  void play(const fight::RoundReport& round);

  const Side& side(egame::ObjType idx) const { return mSides.at(code(idx) - 1); }

 private:
  Side& sideOf(egame::ObjType idx) { return mSides.at(code(idx) - 1); }
  void ready(const fight::ReadyEvent& event);
  void act(egame::ObjType actor, const fight::ActionReport& action);
  void hits(egame::ObjType attacker, const fight::AttackEntries& entries);
  void effects(const std::optional<fight::SkillRecords>& records);
  static void change(Side& side, const platform::AttrChanges& changes);

  std::array<Side, 2> mSides;
};

inline egame::ObjType otherSide(egame::ObjType idx) {
  return idx == egame::ObjType::Attker ? egame::ObjType::Defer : egame::ObjType::Attker;
}

}  // namespace kx::host
