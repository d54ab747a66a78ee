#include "host/server/story.hpp"

#include "common_fun/bag.hpp"
#include "common_fun/day.hpp"
#include "common_fun/price.hpp"
#include "common_fun/runs.hpp"
#include "global/MenpaiCopies.hpp"
#include "host/results.hpp"
#include "host/server/routines.hpp"
#include "settings/Activity/Copies.hpp"
#include "settings/Activity/DailyActivity.hpp"
#include "settings/Scene/Price.hpp"

namespace kx::host {

static StoryBattle fight(const Player& player, int npcId) {
  StoryBattle battle{false, {player.objInfo(), {.type = egame::FightObjType::Npc, .id = npcId}, {}}};
  const fight::PlayerFightInfo info = player.fightInfo();
  fight::CFight fight(battle.report.attkInfo, &info, battle.report.defInfo, npcId);
  fight::FightOutcome outcome = fight.start();
  battle.isWin = outcome.isWin;
  battle.report.fightInfo = std::move(outcome.rounds);
  return battle;
}

StoryBattle fightLevel(const Player& player, const settings::ChapterRow& level) {
  return fight(player, level.npc.front());
}

static double now() { return hostService(&Services::clock).serverTime(); }

static int runsToday(const ChapterRecord& record) {
  return common_fun::isSameDay(now(), record.times.time) ? record.times.times : 0;
}

/// What the first clear pays comes once only, so it must find room.
static int neededSpace(const Player& player, const settings::ChapterRow& level) {
  const settings::PriceRow* first = settings::Price.find(level.firstPrice);
  return first == nullptr || player.getChapter(level.id).isPass ? 0 : common_fun::getPriceMaxGrid(*first, player);
}

static Outcome checkLevel(const Player& player, const StartChapter& request) {
  const settings::ChapterRow* level = settings::Chapter.find(request.id);
  if (level == nullptr) return {results::ChapterNone};
  if (level->needId && !player.getChapter(*level->needId).isPass) return {results::ChapterNotOpen};
  if (level->times && runsToday(player.getChapter(level->id)) >= *level->times)
    return {results::ChapterTimesLess};
  if (player.info().energy < level->energy) return {results::EnergyLess, {level->energy}};
  const int space = neededSpace(player, *level);
  if (player.getFreeSpace() < space) return {eopr::UseItemNoSpace, {space}};
  return {};
}

/// Counts the run. Gives whether the level is cleared for the first time.
static bool recordRun(Player& player, int levelId, bool isWin) {
  ChapterRecord record = player.getChapter(levelId);
  const bool isFirst = isWin && !record.isPass;
  record.isPass = record.isPass || isWin;
  record.times.times = runsToday(record) + 1;
  record.times.time = now();
  ++(isWin ? record.times.win : record.times.lose);
  player.setChapter(levelId, record);
  return isFirst;
}

/// A run costs its energy however it ends. The first clear pays its own package beside the regular one.
static common_fun::PriceBlock settle(Player& player, const settings::ChapterRow& level, bool isWin) {
  common_fun::PriceBlock paid;
  const auto pay = [&](int priceId, platform::Player::PriceReasons why) {
    paid.add(player.addPrice(common_fun::getPriceInfo(priceId, player.info().id), why));
  };
  player.addEnergy(-level.energy, elog::LogValue::Chapter);
  if (recordRun(player, level.id, isWin))
    pay(level.firstPrice,
        {elog::LogMoney::ChapterFirstGet, elog::LogPoint::ChapterFirstGet, elog::LogItem::ChapterFirstGet});
  if (isWin) pay(level.price, {elog::LogMoney::ChapterGet, elog::LogPoint::ChapterGet, elog::LogItem::ChapterGet});
  return paid;
}

// Copies

/// The sect in whose trial hall a copy is run; 0 for none.
static int hallOf(int copyId) {
  using global::MenpaiCopies;
  for (int sect = 1; sect <= MenpaiCopies::Copies.last(); ++sect)
    if (std::ranges::find(MenpaiCopies::Copies[sect].copies, copyId) != MenpaiCopies::Copies[sect].copies.end())
      return sect;
  return 0;
}

static DespairInfo copyRunsToday(const Player& player) {
  const DespairInfo& runs = player.info().despairInfo;
  return common_fun::isSameDay(now(), runs.time) ? runs : DespairInfo{.time = now()};
}

static int copyRunsLeft(const Player& player, const StartChapter& request) {
  if (request.despairId == 0) {
    common_fun::TrialHallRuns runs = player.data().trialHall;
    return common_fun::getMenpaiCopiesCount(runs, hallOf(request.id), now());
  }
  return common_fun::getDailyActivityNum(request.despairId) - copyRunsToday(player).despairList[request.despairId];
}

static bool isOffered(const StartChapter& copy) {
  if (copy.despairId == 0) return hallOf(copy.id) != 0;
  const settings::DailyActivityRow* activity = settings::DailyActivity.find(copy.despairId);
  if (activity == nullptr || std::ranges::none_of(activity->copiesList, [&](int id) { return id == copy.id; }))
    return false;
  return !activity->openTime || common_fun::isActivityInTime(activity->openTime, activity->closeTime);
}

static Outcome checkCopy(const Player& player, const StartChapter& request) {
  const settings::CopiesRow* copy = settings::Copies.find(request.id);
  if (copy == nullptr || !isOffered(request)) return {results::ChapterNone};
  const bool isOpen = player.info().lv >= copy->openValue;  // floors open with the tiers
  if (!isOpen) return {results::ChapterNotOpen};
  if (copyRunsLeft(player, request) < 1) return {results::ChapterTimesLess};
  const int energy = common_fun::getCopiesSmpLv(request.id, request.despairId);
  if (player.info().energy < energy) return {results::EnergyLess, {energy}};
  return {};
}

static void countCopyRun(Player& player, const StartChapter& request) {
  if (request.despairId == 0) {
    common_fun::TrialHallRuns runs = player.data().trialHall;
    common_fun::getMenpaiCopiesCount(runs, hallOf(request.id), now());
    player.setTrialHall({.time = static_cast<std::int64_t>(now()), .count = runs.count + 1, .buyCount = runs.buyCount});
  } else {
    DespairInfo runs = copyRunsToday(player);
    ++runs.despairList[request.despairId];
    player.setDespairInfo(runs);
  }
}

static common_fun::PriceBlock settleCopy(Player& player, const StartChapter& request, bool isWin) {
  player.addEnergy(-common_fun::getCopiesSmpLv(request.id, request.despairId), elog::LogValue::Chapter);
  countCopyRun(player, request);
  if (!isWin) return {};
  return player.addPrice(common_fun::getPriceInfo(settings::Copies[request.id].pricesId, player.info().id),
                         {elog::LogMoney::ChapterGet, elog::LogPoint::ChapterGet, elog::LogItem::ChapterGet});
}

ChapterRun runChapter(Player& player, const StartChapter& request) {
  const bool isCopy = request.isCopy();
  ChapterRun run{.check = isCopy ? checkCopy(player, request) : checkLevel(player, request)};
  if (run.check.result != eopr::Ok) return run;
  run.battle = isCopy ? fight(player, settings::Copies[request.id].batNpc)
                      : fightLevel(player, settings::Chapter[request.id]);
  run.paid = isCopy ? settleCopy(player, request, run.battle.isWin)
                    : settle(player, settings::Chapter[request.id], run.battle.isWin);
  return run;
}

static void startChapter(Session& client, const StartChapter& request) {
  client.play([&](Player& player) {
    const ChapterRun run = runChapter(player, request);
    if (run.check.result != eopr::Ok) return client.answer("SC_StartChapterRet", run.check.result, run.check.info);
    client.sync(player);
    const RecordRef answer = record({{"result", eopr::Ok.toValue()},
                                     {"chapterId", request.id},
                                     {"type", request.type},
                                     {"isWin", run.battle.isWin},
                                     {"price", toValue(run.paid)},
                                     {"fightInfo", list({toValue(run.battle.report)})}});
    if (!request.isCopy()) answer->set("stageId", settings::Chapter[request.id].stageId);
    client.send("SC_StartChapterRet", answer);
  });
}

void addStoryRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_StartChapter", routine(&startChapter));
}

}  // namespace kx::host
