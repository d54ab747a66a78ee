/*
 * Plays the game from the command line, with a server and a client in the same process. A Game
 * logs a guest in, and battles are then requested through its client and told as text. playTour
 * shows the opening, one level and a reload of the battle's code, while playLevel first wins the
 * levels that lead to the requested one. Between those battles the clock is moved forward, so that
 * energy returns without waiting.
 */
#include "host/play.hpp"

#include "base/data_mgr.hpp"
#include "base/hot_code.hpp"
#include "base/import.hpp"
#include "global/GameSet.hpp"
#include "host/client/client.hpp"
#include "host/dialogue.hpp"
#include "host/fight/narrator.hpp"
#include "host/server/server.hpp"
#include "host/terminal.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Host/Npc.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Story/Chapter.hpp"

#include <fmt/color.h>
#include <fmt/ranges.h>

#include <atomic>

namespace kx::host {

namespace {

/// The time of a game whose player needn't wait: when he rests, hours pass at once.
class PatientClock : public platform::Clock {
 public:
  // Ticks stay real. Resting moves only the machine and server time.
  std::optional<double> nowTick() override { return mClock->nowTick(); }
  double machineTime() override { return mClock->machineTime() + mRested; }
  double serverTime() override { return machineTime(); }

  void rest(double seconds) { mRested += seconds; }

 private:
  std::unique_ptr<platform::Clock> mClock = makeClock();
  // Atomic, because the server holds this clock and has threads of its own, while rest is called
  // from the player's side.
  std::atomic<double> mRested = 0;
};

/// A server, and a client that has just entered its game.
struct Game {
  // Members are initialized in the order of their declaration: logger, channel and clock exist
  // before the server that uses them, and the server before the client that needs its port.
  // Destruction runs the other way.
  explicit Game(std::uint64_t seed)
      : server(*channel, *logger, {.seed = seed, .clock = &clock}),
        client(server.port(), channel, *logger, [](const std::string& line) { fmt::print("{}\n", line); }, seed) {
    client.logIn("guest");
    // The player's record is read after logging in, and gives the dialogues and the report his
    // name, class and sex.
    const RecordRef info = data_mgr::get("player_infor");
    player = {fromValue<std::string>(info->get("name")), fromValue<int>(info->get("class")),
              fromValue<egame::Sex>(info->get("sex"))};
  }

  /// Until the player has the energy for a level again.
  void rest(const settings::ChapterRow& level) { clock.rest(level.energy * global::GameSet::EnergyResumeTime); }

  std::unique_ptr<platform::Logger> logger = makeLogger("log/server.log");
  std::shared_ptr<ChannelService> channel = std::make_shared<ChannelService>();
  PatientClock clock;
  Server server;
  Client client;
  Listener player;
};

}  // namespace

static void print(fmt::terminal_color colour, const std::string& text) {
  fmt::print("{}\n", showsColour(stdout) ? fmt::format(fmt::emphasis::bold | fmt::fg(colour), "{}", text) : text);
}

/// "银两 478，潜能 432，夜行锦衣"
static std::string gains(const common_fun::PriceBlock& price) {
  std::vector<std::string> all;
  const auto add = [&](const std::string& what, double amount) {
    // Absent and zero amounts are left out of the list.
    if (amount > 0) all.push_back(fmt::format("{} {}", what, amount));
  };
  add(tr("银两"), price.money.value_or(0));
  add(tr("元宝"), price.rmb.value_or(0));
  add(tr("潜能"), price.point.value_or(0));
  add(tr("阅历"), price.yueliExp.value_or(0));
  for (const auto& [itemId, units] : price.item) {
    const std::string& name = settings::Item[itemId].name;
    // A single item is named without a number, while three of them read as the name and 3.
    units.get == 1 ? all.push_back(name) : add(name, units.get);
  }
  return fmt::format("{}", fmt::join(all, "，"));
}

static void tellDialogue(const Game& game, int dramaId, int segment) {
  const std::string text = dialogue(dramaId, segment, game.player, showsColour(stdout));
  if (!text.empty()) fmt::print("{}\n", text);
}

/// Fights a level, and tells what is said before and after.
static void tell(Game& game, const settings::ChapterRow& level) {
  // Without a result nothing is told, not even the title.
  const auto played = game.client.play(level.id);
  if (!played) return;
  // The harder levels have the same numbers plus 1000, so both 5 and 1005 are shown as 5.
  print(fmt::terminal_color::yellow, tr("第 %d 关　%s", level.id % 1000, level.name.shown) + '\n');
  tellDialogue(game, level.id, 1);
  narrate(played->report, played->isWin, {game.player.name, settings::Npc[level.npc.front()].name}, stdout);
  fmt::print("\n");
  if (played->isWin) {
    tellDialogue(game, level.id, 2);
    print(fmt::terminal_color::green, tr("赢了。得%s。", gains(played->price)));
  } else {
    print(fmt::terminal_color::red, tr("输了。歇口气，再来。"));
  }
}

/// Puts the code of the battle in force anew, from the file that the build has made of its module.
static void reloadBattle(Game& game) try {
  constexpr const char* kModule = "fight.fight";
  // A module without an entry makes at throw, and a failed replacement makes value throw. Both end
  // in the handler below, so the tour goes on.
  const auto code = hot_code::replace(kModule, import::loadInfos().at(kModule).fileName).value();
  fmt::print("\nThe battle's code ({}) is reloaded while the server's {} threads run: {} functions are replaced.\n",
             kModule, game.server.threads().size(), code.replaced.size());
  // The same game is used without a new login, which shows that the player's state survives the
  // replacement.
  if (const auto next = game.client.play(1))
    fmt::print("{} is still in the game and fights on with the new ones: {} after {} rounds.\n", game.player.name,
               next->isWin ? "won" : "lost", next->report.fightInfo.size());
} catch (const std::exception& error) {
  fmt::print("\nNo module can be reloaded here: {}\n", error.what());
}

void playTour() {
  constexpr int kOpening = 1999;
  Game game(38);  // a lively battle
  for (const int segment : {1, 2}) tellDialogue(game, kOpening, segment);
  tell(game, settings::Chapter[1]);
  fmt::print("\nThat was a server with {} threads and a client, on this machine.\n", game.server.threads().size());
  reloadBattle(game);
  fmt::print("\nThe story goes on:\n"
             "  build/kx play 2       the next of its 180 levels\n"
             "  build/kx play 2 42    the same battle each time\n"
             "  build/kx dump Npc 2   the opponent there, as a row of the design tables\n");
}

/// The levels that have to be cleared before this one, the first first.
static std::vector<const settings::ChapterRow*> wayTo(const settings::ChapterRow& level) {
  std::vector<const settings::ChapterRow*> way;
  // Follows needId backwards until a level needs none. If 3 needs 2 and 2 needs 1, this collects 2
  // and 1, which are then reversed. The links must not form a circle.
  for (const auto* at = &level; at->needId;) way.push_back(at = &settings::Chapter[*at->needId]);
  std::ranges::reverse(way);
  return way;
}

/// Fights the levels before, each until it is won. The player rests and trains after each battle.
static void clearWay(Game& game, const settings::ChapterRow& level) {
  for (const settings::ChapterRow* before : wayTo(level))
    for (bool isWon = false; !isWon;) {
      const auto played = game.client.play(before->id);
      // No result means that no battle took place, so trying again here could go on forever.
      if (!played) return;
      isWon = played->isWin;
      // Also after a victory, so that the next level, including the requested one, starts with the
      // energy restored.
      game.rest(*before);
      game.client.train();
    }
}

/// "扫叶长棍 at level 10, broken through"
static std::string kungFu() {
  std::vector<std::string> all;
  const Value learned = data_mgr::get("bag_infor")->get(code(egame::BagType::Kongfu));
  // The map is ordered by slot, so the list is as well.
  for (const auto& [slot, kongfu] : fromValue<std::map<int, RecordRef>>(learned)) {
    const auto figure = [&](const char* name) { return fromValue<int>(kongfu->get(name)); };
    all.push_back(fmt::format("{} at level {}{}", settings::Kongfu[figure("typeId")].name.shown, figure("lv"),
                              figure("breakTimes") > 0 ? ", broken through" : ""));
  }
  return fmt::format("{}", fmt::join(all, "; "));
}

bool playLevel(int levelId, std::uint64_t seed) {
  Game game(seed);
  const settings::ChapterRow* level = settings::Chapter.find(levelId);
  // The caller answers false with its usage text.
  if (level == nullptr) return false;
  clearWay(game, *level);
  if (level->needId) fmt::print("{} has fought through the levels before. Learned: {}.\n\n", game.player.name, kungFu());
  tell(game, *level);
  fmt::print("\n");
  // After level 180 there is no 181, so this line is left out.
  if (settings::Chapter.find(levelId + 1) != nullptr) fmt::print("The story goes on:     build/kx play {}\n", levelId + 1);
  // Printed with the seed even if it was drawn at random, as it is needed to repeat the battle.
  fmt::print("The same battle again: build/kx play {} {}\n", levelId, seed);
  return true;
}

}  // namespace kx::host
