/*
 * Takes a player through a stay at another sect and turns his surplus experience into levels
 * there. The state is one `StudyTourInfo`: `class_` is the sect being visited, 0 for none, and
 * `yueli` keeps a record for each sect visited. The operations change a copy of it, which becomes
 * effective with `setStudyTour`. `changeExp` and `breakTour` leave that last step to `climb`,
 * which first raises the level as far as it can.
 */
#include "host/server/study_tour.hpp"

#include "global/GameSet.hpp"
#include "global/StudyTour.hpp"
#include "host/server/routines.hpp"
#include "settings/Player/MenPai.hpp"
#include "settings/Player/YueliLv.hpp"

namespace kx::host {

using global::GameSet;

Outcome beginTour(Player& player, const StudyTourIn& request) {
  const PlayerInfo& info = player.info();
  const settings::MenPaiStudyTourRow* sect = settings::MenPaiStudyTour.find(request.class_);
  if (info.yueliLv < GameSet::MaxYueliLv) return {results::StudyTourNotYet};
  if (info.studyTour.class_ != 0) return {results::StudyTourHas};
  // The sect has to exist, differ from the player's own and be open to guests. The lookup above
  // may have given null, so that is tested first.
  if (sect == nullptr || sect->id == info.class_ || sect->isOpen != egame::MenPaiIsOpen::Open)
    return {results::StudyTourRefuse};
  StudyTourInfo tour = info.studyTour;
  tour.class_ = sect->id;
  // Keeps the record of an earlier visit, so the player goes on at the level he had. It also
  // guarantees the entry that the other operations fetch with `at`, which throws if there is none.
  tour.yueli.try_emplace(sect->id);
  player.setStudyTour(tour);
  return {};
}

// Only the stay ends. The sect's record in `yueli` and `breakTime` are kept for the next visit.
Outcome endTour(Player& player, const Value&) {
  StudyTourInfo tour = player.info().studyTour;
  if (tour.class_ == 0) return {results::StudyTourNone};
  tour.class_ = 0;
  tour.role = false;
  player.setStudyTour(tour);
  return {};
}

// The experience for the single step into `lv`, not a total from level 0; it is subtracted each
// time a level is gained.
static int stepTo(int lv) { return settings::StudyTourLv[lv].exp; }

/// Whether the next level belongs to a higher tier.
static bool needsBreak(const TourRecord& reached) {
  // Reads the row of the next level, so it must not be asked at the last one. `climb` tests the
  // level first, the other callers test `finish`. Level 0 never needs a break.
  return reached.lv > 0 && settings::StudyTourLv[reached.lv + 1].playerLv > settings::StudyTourLv[reached.lv].playerLv;
}

/// Raises the level as far as the experience allows. At the last level, the player gets the remaining experience back.
static void climb(Player& player, StudyTourInfo tour) {
  TourRecord& reached = tour.yueli.at(tour.class_);
  // Read from the stored player and not from `tour`, because `breakTour` has already raised the
  // level in its copy. Otherwise a break that gains just one level would not be reported to
  // `reachSectLv`.
  const int lvBefore = player.info().studyTour.yueli.at(tour.class_).lv;
  // Each step is paid from the record. With 300 experience and steps of 100, 150 and 200, two
  // levels are gained and 50 remains for later.
  while (reached.lv < GameSet::MaxStudyTourLv && !needsBreak(reached) && reached.exp >= stepTo(reached.lv + 1))
    reached.exp -= stepTo(++reached.lv);
  if (reached.lv > lvBefore) player.reachSectLv(tour.class_, reached.lv);
  // `finish` closes the sect to further exchanges and breaks. `std::exchange` empties the record
  // and hands what was left to the player.
  if (reached.lv == GameSet::MaxStudyTourLv) {
    reached.finish = true;
    player.addYueliExp(std::exchange(reached.exp, 0));
  }
  player.setStudyTour(tour);
}

Outcome changeExp(Player& player, const Value&) {
  StudyTourInfo tour = player.info().studyTour;
  if (tour.class_ == 0) return {results::StudyTourNone};
  TourRecord& reached = tour.yueli.at(tour.class_);
  if (reached.finish) return {results::StudyTourOver};
  // Only what exceeds the threshold of the last level is exchanged. With a threshold of 12,000 and
  // 12,500 experience, 500 goes to the tour and the player keeps 12,000.
  const double more = player.info().yueliExp - settings::YueliLv[GameSet::MaxYueliLv].exp;
  if (more <= 0) {
    // Without a surplus, the refusal tells whether the player is held up by a break he could make
    // now or just lacks experience.
    const bool isBreakDue = needsBreak(reached) && reached.exp >= stepTo(reached.lv + 1);
    return {isBreakDue ? results::StudyTourBreak : results::StudyTourNoExp};
  }
  player.addYueliExp(-more);
  // Everything goes into the record at once. What `climb` can't use, because of a break or a step
  // that is too expensive, stays there.
  reached.exp += more;
  climb(player, tour);
  return {};
}

Outcome breakTour(Player& player, const Value&) {
  using global::StudyTour;
  StudyTourInfo tour = player.info().studyTour;
  if (tour.class_ == 0) return {results::StudyTourNone};
  TourRecord& reached = tour.yueli.at(tour.class_);
  if (reached.finish || !needsBreak(reached)) return {results::StudyTourNoBreak};
  if (reached.exp < stepTo(reached.lv + 1)) return {results::StudyTourNoExp};
  // `breakTime` belongs to the tour as a whole, not to a sect's record, so a break at one sect
  // delays the next one at another sect too.
  const bool isSoon = now() < tour.breakTime + StudyTour::BreakTime;
  // `pay` is only reached while the wait is running; after it, the break costs no currency. A
  // player who can't pay is told to wait.
  if (isSoon && !player.pay({{GameSet::rmbItemId, StudyTour::Rmb}}, elog::LogItem::StudyTour).isOk())
    return {results::StudyTourWait};
  // A paid break starts the wait anew as well.
  tour.breakTime = now();
  // This step is made here because `climb` stops in front of a break. `climb` then goes on from
  // the new level with what is left.
  reached.exp -= stepTo(++reached.lv);
  climb(player, tour);
  return {};
}

Outcome changeRole(Player& player, const Value&) {
  StudyTourInfo tour = player.info().studyTour;
  if (tour.class_ == 0) return {results::StudyTourNone};
  const settings::MenPaiStudyTourRow* sect = settings::MenPaiStudyTour.find(tour.class_);
  const bool isMan = player.info().sex == egame::Male;
  const bool hasPortrait = sect != nullptr && !(isMan ? sect->maleHead : sect->femaleHead).empty();
  // A portrait is needed only to turn the role on. Turning it off works even if the sect has none
  // or has no row any more.
  if (!tour.role && !hasPortrait) return {results::EquipSex};
  tour.role = !tour.role;
  player.setStudyTour(tour);
  return {};
}

void addStudyTourRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_StudyTourIn", operation("SC_StudyTourInRet", &beginTour));
  handler.registerMsgRoutine("CS_StudyTourOut", operation("SC_StudyTourOutRet", &endTour));
  handler.registerMsgRoutine("CS_StudyTourChangeExp", operation("SC_StudyTourChangeExpRet", &changeExp));
  handler.registerMsgRoutine("CS_StudyTourBreak", operation("SC_StudyTourBreakRet", &breakTour));
  handler.registerMsgRoutine("CS_StudyTourChangeRole", operation("OpResult", &changeRole));
}

}  // namespace kx::host
