#include "host/commands/tale.hpp"

#include "base/data_mgr.hpp"
#include "host/client/replay.hpp"
#include "host/commands/narrator.hpp"
#include "host/commands/terminal.hpp"
#include "settings/Host/Npc.hpp"
#include "settings/Item/BreakItem.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Player/MenPai.hpp"
#include "settings/Story/Chapter.hpp"
#include "settings/Story/numbering.hpp"

#include <fmt/color.h>
#include <fmt/ranges.h>

namespace kx::host {

Tale::Tale(Server& server, const std::shared_ptr<ChannelService>& channel, platform::Logger& logger,
           std::uint64_t seed)
    : mServer(server),
      mClient(server.port(), channel, logger, [this](const std::string& line) { mNews.push_back(line); }, seed) {
  mClient.logIn("guest");
  const RecordRef info = data_mgr::get("player_infor");
  mHero = {fromValue<std::string>(info->get("name")), fromValue<int>(info->get("class")),
           fromValue<egame::Sex>(info->get("sex"))};
}

static void print(fmt::terminal_color colour, const std::string& text) {
  const std::string lines = wrapped(text, 0);
  fmt::print("{}\n", showsColour(stdout) ? fmt::format(fmt::emphasis::bold | fmt::fg(colour), "{}", lines) : lines);
}

void Tale::speak(int dramaId, int segment) {
  const std::string text = dialogue(dramaId, segment, mHero, showsColour(stdout));
  if (!text.empty()) fmt::print("{}\n", text);
}

// Preparing for a level

/// Rotates the kung fu that he uses, so that each level begins with another one, as long as his chance stays fair.
/// Returns how many of the trial battles he wins then, or nothing when the order stays.
static std::optional<int> beginWithAnother(Player& player, const settings::ChapterRow& level) {
  const std::vector<int> used = player.info().useKongfuList;
  for (std::size_t turn = 0; turn < used.size(); ++turn) {
    std::vector<int> order = used;
    std::ranges::rotate(order, order.begin() + static_cast<std::ptrdiff_t>((level.id + turn) % used.size()));
    player.setUseKongfu(std::move(order));
    if (const int won = Career::trialsWon(player, level); won > Career::kTrials / 2) return won;
  }
  player.setUseKongfu(used);
  return {};
}

/// Makes the hero ready for the level. Returns how many of the trial battles he wins.
int Tale::approach(const settings::ChapterRow& level) {
  const auto id = fromValue<std::int64_t>(data_mgr::get("player_infor")->get("id"));
  const auto character = mServer.store().character(id);
  int won = 0;
  {
    const std::lock_guard lock(character->mutex);
    won = comeTo(character->player, level, mPast);
    character->player.setEventTime(now());  // the career has already processed the events
  }
  // Trial battles need a server thread: the client's layer has no skill scripts.
  const auto vary = std::make_shared<std::packaged_task<std::optional<int>()>>([&] {
    const std::lock_guard lock(character->mutex);
    character->player.passTime();
    character->player.takeNews();  // an acupoint that has opened since his career isn't news of this battle
    return beginWithAnother(character->player, level);
  });
  mServer.threads()[0].post([vary] { (*vary)(); });
  return vary->get_future().get().value_or(won);
}

static std::string placeOf(int number) {
  const std::pair<int, std::string> places[] = {  // by first level
      {1, tr("杭州")},       {16, tr("苏州")},           {31, tr("太湖")},       {47, tr("湖边的镇上")},
      {52, tr("苏州")},      {55, tr("去松烟庄的路上")}, {59, tr("松烟庄")},     {62, tr("去扬州的路上")},
      {66, tr("扬州")},      {76, tr("石坡")},           {81, tr("汴京")},       {92, tr("惜字山")},
      {106, tr("汴京灯会")}, {117, tr("见官的路上")},    {121, tr("老林")},      {136, tr("关外")},
      {152, tr("天山脚下")}, {167, tr("副墨楼")}};
  return std::ranges::prev(std::ranges::upper_bound(places, number, {}, &std::pair<int, std::string>::first))->second;
}

void Tale::introduce(const settings::ChapterRow& level, int chance) {
  const int number = settings::numberOf(level.id);
  const std::string place = level.diffId == 1 ? tr("第 %d 关", number) : tr("精英第 %d 关", number);
  print(fmt::terminal_color::yellow, fmt::format("{}　{}", place, level.name.shown));
  fmt::print("{}\n\n", tr("%s%s，在%s。试打 %d 回，赢 %d 回。", settings::MenPai[mHero.sect].name.shown, mHero.name,
                          placeOf(number), Career::kTrials, chance));
}

// The battles

/// "第 2 回，撑到第 14 秒，就差一下。" The remarks rotate, starting with a different one at each level.
static std::string lossOf(const fight::FightReport& report, int levelId, int lost) {
  Replay replay(report);
  for (const fight::RoundReport& round : report.fightInfo) replay.play(round);
  const Replay::Side& winner = replay.side(egame::ObjType::Defer);
  const double left = winner.hp / winner.maxHp;
  using Remarks = std::array<std::string, 5>;
  const Remarks remarks =
      left < 0.15  ? Remarks{tr("就差一下。"), tr("手都伸出去了，差半寸。"), tr("再有一口气就够了。"),
                             tr("最后那一招，没来得及使。"), tr("倒下的时候，对面也站不稳。")}
      : left < 0.5 ? Remarks{tr("差得不多。"), tr("记住了下回先躲哪边。"), tr("系好鞋带，再来。"),
                             tr("扶着膝盖，又站起来了。"), tr("喘匀了气，再来。")}
                   : Remarks{tr("没看清是怎么输的。"), tr("躺了一会儿，又起来了。"), tr("这回连手都没递出去。"),
                             tr("拍拍土，从头再来。"), tr("爬起来，先找鞋。")};
  const int seconds = static_cast<int>(report.fightInfo[report.fightInfo.size() - 1].ready.time / 1000);
  return tr("第 %d 回，撑到第 %d 秒，", lost, seconds) + remarks[(levelId + lost) % remarks.size()];
}

/// Fragments have the name of the whole item, so a suffix is added for books.
static std::string nameOf(const settings::ItemRow& item) {
  const std::string name = tr(item.name);
  const settings::ItemRow* whole = item.produceId ? settings::Item.find(*item.produceId) : nullptr;
  if (whole == nullptr) return name;
  if (whole->class_ == egame::ItemType::Kongfu) return tr("%s残本", name);
  return settings::isBreakItem(*whole) ? tr("%s残卷", name) : name;
}

/// "银两 478，潜能 432，夜行锦衣，听雨剑残本 2"
static std::string gains(const common_fun::PriceBlock& price) {
  std::vector<std::string> all;
  const auto add = [&](const std::string& what, double amount) {
    if (amount > 0) all.push_back(fmt::format("{} {}", what, amount));
  };
  add(tr("银两"), price.money.value_or(0));
  add(tr("元宝"), price.rmb.value_or(0));
  add(tr("潜能"), price.point.value_or(0));
  add(tr("阅历"), price.yueliExp.value_or(0));
  for (const auto& [itemId, units] : price.item) {
    const std::string name = nameOf(settings::Item[itemId]);
    units.get == 1 ? all.push_back(name) : add(name, units.get);
  }
  return fmt::format("{}", fmt::join(all, "，"));
}

void Tale::tell(const settings::ChapterRow& level) {
  constexpr int kOpening = 1999;  // the scene before the first level
  if (level.id == 1)
    for (const int segment : {1, 2}) speak(kOpening, segment);
  const std::string& opponent = settings::Npc[level.npc.front()].name;
  introduce(level, approach(level));
  speak(level.id, 1);
  auto played = mClient.play(level.id);
  for (int lost = 1; played && !played->isWin; ++lost) {
    fmt::print("{}\n", lossOf(played->report, level.id, lost));
    approach(level);
    played = mClient.play(level.id);
    if (played && played->isWin) fmt::print("\n");
  }
  if (!played) throw Error(fmt::format("{} can't enter level {}: {}", mHero.name, level.id, fmt::join(mNews, " ")));
  narrate(played->report, true, {mHero.name, opponent}, stdout);
  fmt::print("\n");
  speak(level.id, 2);
  print(fmt::terminal_color::green, tr("赢了。得%s。", gains(played->price)));
  for (const std::string& line : std::exchange(mNews, {})) fmt::print("{}\n", line);
}

}  // namespace kx::host
