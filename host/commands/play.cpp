#include "host/commands/play.hpp"

#include "base/data_mgr.hpp"
#include "base/hot_code.hpp"
#include "base/import.hpp"
#include "host/client/client.hpp"
#include "host/commands/dialogue.hpp"
#include "host/commands/narrator.hpp"
#include "host/commands/terminal.hpp"
#include "host/player/career.hpp"
#include "host/server/server.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Host/Npc.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Story/Chapter.hpp"
#include "settings/Story/numbering.hpp"

#include <fmt/color.h>
#include <fmt/ranges.h>

namespace kx::host {

namespace {

/// A server, and a client that has just entered its game.
struct Game {
  explicit Game(std::uint64_t seed)
      : server(*channel, *logger, {.seed = seed}),
        client(server.port(), channel, *logger, [](const std::string& line) { fmt::print("{}\n", line); }, seed) {
    client.logIn("guest");
    const RecordRef info = data_mgr::get("player_infor");
    player = {fromValue<std::string>(info->get("name")), fromValue<int>(info->get("class")),
              fromValue<egame::Sex>(info->get("sex"))};
  }

  std::unique_ptr<platform::Logger> logger = makeLogger("log/play.log");
  std::shared_ptr<ChannelService> channel = std::make_shared<ChannelService>();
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
    if (amount > 0) all.push_back(fmt::format("{} {}", what, amount));
  };
  add(tr("银两"), price.money.value_or(0));
  add(tr("元宝"), price.rmb.value_or(0));
  add(tr("潜能"), price.point.value_or(0));
  add(tr("阅历"), price.yueliExp.value_or(0));
  for (const auto& [itemId, units] : price.item) {
    const std::string& name = settings::Item[itemId].name;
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
  const auto played = game.client.play(level.id);
  if (!played) return;
  const int number = settings::numberOf(level.id);
  const std::string place = level.diffId == 1 ? tr("第 %d 关", number) : tr("精英第 %d 关", number);
  print(fmt::terminal_color::yellow, fmt::format("{}　{}\n", place, level.name.shown));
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
  const auto code = hot_code::replace(kModule, import::loadInfos().at(kModule).fileName).value();
  fmt::print("\nThe battle's code ({}) is reloaded while the server's {} threads run: {} functions are replaced.\n",
             kModule, game.server.threads().size(), code.replaced.size());
  if (const auto next = game.client.play(1))
    fmt::print("{} is still in the game and fights on with the new ones: {} after {} rounds.\n", game.player.name,
               next->isWin ? "won" : "lost", next->report.fightInfo.size());
} catch (const std::exception& error) {
  fmt::print("\nNo module can be reloaded here: {}\n", error.what());
}

void playTour() {
  constexpr int kOpening = 1999;
  Game game(10);  // a lively battle
  for (const int segment : {1, 2}) tellDialogue(game, kOpening, segment);
  tell(game, settings::Chapter[1]);
  fmt::print("\nThat was a server with {} threads and a client, on this machine.\n", game.server.threads().size());
  reloadBattle(game);
  fmt::print("\nThe story goes on:\n"
             "  build/kx play 2       the next of its 180 levels\n"
             "  build/kx play 2 42    the same battle each time\n"
             "  build/kx dump Npc 2   the opponent there, as a row of the design tables\n");
}

static std::vector<std::string> kungFuOf(const Player& player) {
  std::vector<std::string> all;
  for (const int slot : player.info().useKongfuList)
    all.push_back(settings::Kongfu[player.getKongfu(slot)->typeId].name.shown);
  return all;
}

/// On the server, where the days pass at once: nobody has the patience to fight through all levels before.
static void bringTo(Game& game, const settings::ChapterRow& level) {
  const auto id = fromValue<std::int64_t>(data_mgr::get("player_infor")->get("id"));
  const auto character = game.server.store().character(id);
  const std::lock_guard lock(character->mutex);
  const int days = comeTo(character->player, level);
  fmt::print("{} has come this far on day {}, with {} and the experience level {}.\n\n", game.player.name, days + 1,
             fmt::join(kungFuOf(character->player), ", "), character->player.info().yueliLv);
}

bool playLevel(int levelId, std::uint64_t seed) {
  Game game(seed);
  const settings::ChapterRow* level = settings::Chapter.find(levelId);
  if (level == nullptr) return false;
  if (level->needId) bringTo(game, *level);
  tell(game, *level);
  fmt::print("\n");
  if (settings::Chapter.find(levelId + 1) != nullptr) fmt::print("The story goes on:     build/kx play {}\n", levelId + 1);
  fmt::print("The same battle again: build/kx play {} {}\n", levelId, seed);
  return true;
}

}  // namespace kx::host
