/*
 * Starts the battles a player asks for and records which dialogues he has seen. `checkChapter` and
 * `runChapter` pick the kind of battle by the same tests in the same order: copy, tower chamber,
 * else story level. For a story level the fight is computed first and changes nothing on the
 * player; `settle` then takes the energy, updates the level's record and pays the packages.
 * `startChapter` turns the finished `ChapterRun` into the response, battle report included.
 */
#include "host/server/story.hpp"

#include "common_fun/bag.hpp"
#include "common_fun/price.hpp"
#include "host/player/results.hpp"
#include "host/server/copies.hpp"
#include "host/server/routines.hpp"
#include "host/server/tower.hpp"
#include "settings/Scene/Price.hpp"
#include "settings/Story/Drama.hpp"

namespace kx::host {

// The whole fight is computed in this call. The player is const here, so energy, counts and
// rewards are left to the caller, which has to apply them according to `isWin`.
StoryBattle fightNpc(const Player& player, int npcId) {
  StoryBattle battle{false, {player.objInfo(), {.type = egame::FightObjType::Npc, .id = npcId}, {}}};
  // The fight gets a pointer to this local object, so it has to live until `start()` has returned.
  const fight::PlayerFightInfo info = player.fightInfo();
  fight::CFight fight(battle.report.attkInfo, &info, battle.report.defInfo, npcId);
  fight::FightOutcome outcome = fight.start();
  battle.isWin = outcome.isWin;
  battle.report.fightInfo = std::move(outcome.rounds);
  return battle;
}

// Only the first NPC of the level's list is fought. The list must not be empty, since `front()`
// has no check.
StoryBattle fightLevel(const Player& player, const settings::ChapterRow& level) {
  return fightNpc(player, level.npc.front());
}

// An id may occur several times and then counts several times, which is how a sweep asks for room
// for all its runs.
Outcome checkSpace(const Player& player, const std::vector<int>& priceIds) {
  std::vector<const settings::PriceRow*> packages;
  for (const int id : priceIds) packages.push_back(&settings::Price[id]);
  return player.checkSpace(common_fun::getPriceMaxGrid(packages, player));
}

common_fun::PriceBlock payPackage(Player& player, int priceId, platform::Player::PriceReasons why) {
  return player.addPrice(common_fun::getPriceInfo(priceId, player.info().id), why);
}

// The refusals go from the general to the particular: no such level, previous level not cleared,
// no runs left today, too little energy, no room. `needId` and `times` are optional; a level
// without them is open from the start or has no limit.
static Outcome checkLevel(const Player& player, int id) {
  const settings::ChapterRow* level = settings::Chapter.find(id);
  if (level == nullptr) return {results::ChapterNone};
  if (level->needId && !player.getChapter(*level->needId).isPass) return {results::ChapterNotOpen};
  const ChapterRecord record = player.getChapter(level->id);
  // The stored counts may be from an earlier day, hence `today`. With a limit of 3, a player with
  // 2 runs passes and one with 3 is refused.
  if (level->times && today(record.times).times >= *level->times) return {results::ChapterTimesLess};
  if (player.info().energy < level->energy) return {results::EnergyLess, {level->energy.value}};
  // The first win pays both packages, so both need room until the level is cleared.
  return record.isPass ? checkSpace(player, {level->price}) : checkSpace(player, {level->firstPrice, level->price});
}

/// Counts the run. Returns whether the level is cleared for the first time.
static bool recordRun(Player& player, int levelId, bool isWin) {
  ChapterRecord record = player.getChapter(levelId);
  // Has to be read before the next line sets `isPass`, or no win would count as the first.
  const bool isFirst = isWin && !record.isPass;
  // A later defeat does not take the clear away.
  record.isPass = record.isPass || isWin;
  // Brought to the current day before counting, so that this run is not added to the counts of an
  // earlier day.
  record.times = today(record.times);
  ++record.times.times;
  ++(isWin ? record.times.win : record.times.lose);
  player.setChapter(levelId, record);
  return isFirst;
}

/// A run costs energy even if it is lost. The first clear pays an additional package.
static common_fun::PriceBlock settle(Player& player, const settings::ChapterRow& level, bool isWin) {
  common_fun::PriceBlock paid;
  player.addEnergy(-level.energy, elog::LogValue::Chapter);
  // `recordRun` is called for its effect too: it must run after a defeat as well, to count it.
  if (recordRun(player, level.id, isWin))
    paid = payPackage(player, level.firstPrice, {elog::LogMoney::ChapterFirstGet, elog::LogPoint::ChapterFirstGet,
                                                 elog::LogItem::ChapterFirstGet});
  // Added to `paid` rather than assigned, because a first win has already put the first package
  // there.
  if (isWin) paid.add(payPackage(player, level.price));
  return paid;
}

static ChapterRun runLevel(Player& player, int id) {
  // The lookup is unchecked; `checkLevel` has already established that the row exists.
  const settings::ChapterRow& level = settings::Chapter[id];
  ChapterRun run{.battle = fightLevel(player, level), .stageId = level.stageId};
  run.paid = settle(player, level, run.battle.isWin);
  return run;
}

Outcome checkChapter(const Player& player, const StartChapter& request) {
  // Comes before the test of `type`, because a nonzero `despairId` makes the request a copy
  // whatever its type. With type 3 and despairId 7 it is a copy, not a chamber. `runChapter` has
  // to keep the same order, or it would run something other than what was checked.
  if (request.isCopy()) return checkCopy(player, request);
  if (request.type == StartChapter::kTower) return checkChamber(player, request.id);
  return checkLevel(player, request.id);
}

ChapterRun runChapter(Player& player, const StartChapter& request) {
  // The run functions rely on this check: they look up their rows without testing for a missing
  // one.
  if (const Outcome check = checkChapter(player, request); !check.isOk()) return {.check = check};
  if (request.isCopy()) return runCopy(player, request);
  if (request.type == StartChapter::kTower) return runChamber(player, request.id);
  return runLevel(player, request.id);
}

static Outcome startChapter(Player& player, const StartChapter& request) {
  const ChapterRun run = runChapter(player, request);
  if (!run.check.isOk()) return run.check;
  return Outcome::rolled({{"chapterId", request.id},
                          {"stageId", toValue(run.stageId)},
                          {"type", request.type},
                          {"isWin", run.battle.isWin},
                          {"price", toValue(run.paid)},
                          {"fightInfo", list({toValue(run.battle.report)})}});
}

Outcome seeDrama(Player& player, const SeeDrama& request) {
  // A dialogue counts as existing if it has a row with the key (idx, 1, 1).
  if (settings::Drama.find({request.idx, 1, 1}) == nullptr) return {results::DramaNone};
  // The map is copied, changed and stored as a whole. Seeing a dialogue again just sets the same
  // entry to true.
  std::map<int, bool> seen = player.info().drama;
  seen[request.idx] = true;
  player.set<&PlayerInfo::drama>(std::move(seen));
  return {};
}

void addStoryRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_StartChapter", operation("SC_StartChapterRet", &startChapter));
  handler.registerMsgRoutine("CS_Drama", operation("SC_DramaRet", &seeDrama));
}

}  // namespace kx::host
