#include "host/server/story.hpp"

#include "common_fun/day.hpp"
#include "common_fun/price.hpp"
#include "host/results.hpp"
#include "host/server/routines.hpp"

namespace kx::host {

StoryBattle fightLevel(const Player& player, const settings::ChapterRow& level) {
  const int opponent = level.npc.front();
  StoryBattle battle{false, {player.objInfo(), {.type = egame::FightObjType::Npc, .id = opponent}, {}}};
  const fight::PlayerFightInfo info = player.fightInfo();
  fight::CFight fight(battle.report.attkInfo, &info, battle.report.defInfo, opponent);
  fight::FightOutcome outcome = fight.start();
  battle.isWin = outcome.isWin;
  battle.report.fightInfo = std::move(outcome.rounds);
  return battle;
}

namespace {

struct StartChapter {
  int id = 0;
  int type = 0;
  int despairId = 0;
};
BOOST_DESCRIBE_STRUCT(StartChapter, (), (id, type, despairId))

/// Why a player can't fight a level now.
struct Refusal {
  eopr::Result result;
  std::vector<Value> info{};
};

}  // namespace

static double now() { return hostService(&Services::clock).serverTime(); }

static int runsToday(const ChapterRecord& record) {
  return common_fun::isSameDay(now(), record.times.time) ? record.times.times : 0;
}

static std::optional<Refusal> refusalOf(const Player& player, const settings::ChapterRow* level) {
  if (level == nullptr) return Refusal{results::ChapterNone};
  if (level->needId && !player.getChapter(*level->needId).isPass) return Refusal{results::ChapterNotOpen};
  if (level->times && runsToday(player.getChapter(level->id)) >= *level->times)
    return Refusal{results::ChapterTimesLess};
  if (player.info().energy < level->energy) return Refusal{results::EnergyLess, {level->energy}};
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

static void startChapter(Session& client, const StartChapter& request) {
  client.play([&](Player& player) {
    const settings::ChapterRow* level = settings::Chapter.find(request.id);
    if (const auto refusal = refusalOf(player, level))
      return client.answer("SC_StartChapterRet", refusal->result, refusal->info);
    const StoryBattle battle = fightLevel(player, *level);
    common_fun::PriceBlock paid;
    player.change([&](Player& changed) { paid = settle(changed, *level, battle.isWin); });
    client.sync(player);
    client.send("SC_StartChapterRet", record({{"result", eopr::Ok.toValue()},
                                              {"chapterId", level->id},
                                              {"stageId", level->stageId},
                                              {"type", request.type},
                                              {"isWin", battle.isWin},
                                              {"price", toValue(paid)},
                                              {"fightInfo", list({toValue(battle.report)})}}));
  });
}

void addStoryRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_StartChapter", routine(&startChapter));
}

}  // namespace kx::host
