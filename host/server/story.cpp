#include "host/server/story.hpp"

#include "base/algo.hpp"
#include "common_fun/day.hpp"
#include "common_fun/price.hpp"
#include "host/server/results.hpp"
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
  const auto recordOf = [&](int id) {
    const auto found = player.info().chapter.find(id);
    return found == player.info().chapter.end() ? ChapterRecord{} : found->second;
  };
  if (level->needId && !recordOf(*level->needId).isPass) return Refusal{results::ChapterNotOpen};
  if (level->times && runsToday(recordOf(level->id)) >= *level->times) return Refusal{results::ChapterTimesLess};
  if (player.info().energy < level->energy) return Refusal{results::EnergyLess, {level->energy}};
  return {};
}

/// Counts the run. Gives whether the level is cleared for the first time.
static bool recordRun(ChapterRecord& record, bool isWin) {
  record.times.times = runsToday(record) + 1;
  record.times.time = now();
  ++(isWin ? record.times.win : record.times.lose);
  return isWin && !std::exchange(record.isPass, record.isPass || isWin);
}

namespace {

/// What a run changed, for the client.
struct Settled {
  common_fun::PriceInfo price{};
  RecordRef sync = record();
  platform::SyncItem syncItem{};
};

}  // namespace

static void pay(Player& player, int priceId, platform::Player::PriceReasons why, Settled& settled) {
  const common_fun::PriceInfo price = common_fun::getPriceInfo(priceId, player.info().id);
  const platform::Player::Changed paid = player.addPrice(price, why);
  const auto add = [](std::optional<int>& sum, std::optional<int> more) {
    if (more) sum = sum.value_or(0) + *more;
  };
  add(settled.price.money, price.money);
  add(settled.price.rmb, price.rmb);
  add(settled.price.point, price.point);
  add(settled.price.yueliExp, price.yueliExp);
  for (const auto& [itemId, count] : price.item) settled.price.item[itemId] += count;
  algo::mergeTable(settled.sync, paid.sync);
  settled.syncItem.merge(paid.syncItem);
}

/// A run costs its energy however it ends. The first clear pays its own package beside the regular one.
static Settled settle(Player& player, const settings::ChapterRow& level, bool isWin) {
  Settled settled;
  player.addEnergy(-level.energy, elog::LogValue::Chapter);
  const bool isFirst = recordRun(player.chapter(level.id), isWin);
  if (isFirst)
    pay(player, level.firstPrice,
        {elog::LogMoney::ChapterFirstGet, elog::LogPoint::ChapterFirstGet, elog::LogItem::ChapterFirstGet}, settled);
  if (isWin)
    pay(player, level.price, {elog::LogMoney::ChapterGet, elog::LogPoint::ChapterGet, elog::LogItem::ChapterGet}, settled);
  settled.sync->set("energy", player.info().energy);
  settled.sync->set("chapter", record({{level.id, toValue(player.chapter(level.id))}}));
  return settled;
}

static void startChapter(Session& client, const StartChapter& request) {
  client.play([&](Player& player) {
    const settings::ChapterRow* level = settings::Chapter.find(request.id);
    if (const auto refusal = refusalOf(player, level))
      return client.answer("SC_StartChapterRet", refusal->result, refusal->info);
    const StoryBattle battle = fightLevel(player, *level);
    Settled settled;
    player.change([&](Player& changed) { settled = settle(changed, *level, battle.isWin); });
    client.send("SC_SyncPlayerInfo", settled.sync);
    if (!settled.syncItem.bags.empty()) client.send("SC_SyncItemInfo", player.itemInfo(settled.syncItem));
    client.send("SC_StartChapterRet", record({{"result", eopr::Ok.toValue()},
                                              {"chapterId", level->id},
                                              {"stageId", level->stageId},
                                              {"type", request.type},
                                              {"isWin", battle.isWin},
                                              {"price", player.priceBlock(settled.price, settled.syncItem)},
                                              {"fightInfo", list({toValue(battle.report)})}}));
  });
}

void addStoryRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_StartChapter", routine(&startChapter));
}

}  // namespace kx::host
