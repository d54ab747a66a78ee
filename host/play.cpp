#include "host/play.hpp"

#include "base/data_mgr.hpp"
#include "base/hot_code.hpp"
#include "base/import.hpp"
#include "host/client/client.hpp"
#include "host/fight/narrator.hpp"
#include "host/server/server.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Host/Npc.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Story/Chapter.hpp"

#include <fmt/ranges.h>

namespace kx::host {

namespace {

/// A server, and a client that has just entered its game.
struct Game {
  explicit Game(std::uint64_t seed)
      : server(*channel, *logger, {.seed = seed}),
        client(server.port(), channel, *logger, [](const std::string& line) { fmt::print("{}\n", line); }, seed) {
    client.logIn("guest");
    player = fromValue<std::string>(data_mgr::get("player_infor")->get("name"));
  }

  std::unique_ptr<platform::Logger> logger = makeLogger("log/server.log");
  std::shared_ptr<ChannelService> channel = std::make_shared<ChannelService>();
  Server server;
  Client client;
  std::string player;
};

}  // namespace

static std::string gains(const common_fun::PriceBlock& price) {
  std::vector<std::string> all;
  const auto add = [&](double amount, const std::string& what) {
    if (amount > 0) all.push_back(fmt::format("{} {}", amount, what));
  };
  add(price.money.value_or(0), "silver");
  add(price.rmb.value_or(0), "gold");
  add(price.point.value_or(0), "learning points");
  add(price.yueliExp.value_or(0), "experience");
  for (const auto& [itemId, units] : price.item) add(units.get, settings::Item[itemId].name);
  return fmt::format("{}", fmt::join(all, ", "));
}

static void tell(const Game& game, int levelId, const PlayedLevel& played) {
  const settings::ChapterRow& level = settings::Chapter[levelId];
  fmt::print("Level {}, {}:\n\n", levelId, level.name.shown);
  narrate(played.report, played.isWin, {game.player, settings::Npc[level.npc.front()].name}, stdout);
  fmt::print("\n{}\n", played.isWin ? "Won: " + gains(played.price) : "Lost.");
}

/// Puts the code of the battle in force anew, from the file that the build has made of its module.
static void reloadBattle(Game& game) try {
  constexpr const char* kModule = "fight.fight";
  const auto code = hot_code::replace(kModule, import::loadInfos().at(kModule).fileName).value();
  fmt::print("\nThe battle's code ({}) is reloaded while the server's {} threads run: {} functions are replaced.\n",
             kModule, game.server.threads().size(), code.replaced.size());
  if (const auto next = game.client.play(1))
    fmt::print("{} is still in the game and fights on with the new ones: {} after {} rounds.\n", game.player,
               next->isWin ? "won" : "lost", next->report.fightInfo.size());
} catch (const std::exception& error) {
  fmt::print("\nNo module can be reloaded here: {}\n", error.what());
}

void playTour() {
  Game game(38);  // a lively battle
  fmt::print("A server with {} threads is running. A client has logged in, and {} enters the game.\n\n",
             game.server.threads().size(), game.player);
  if (const auto played = game.client.play(1)) tell(game, 1, *played);
  reloadBattle(game);
  fmt::print("\nNow try\n"
             "  build/kx play 3       another level, up to 15\n"
             "  build/kx play 3 42    the same battle each time\n"
             "  build/kx dump Npc 3   the opponent there, as a row of the design tables\n");
}

/// Fights the levels before, each until it is won, and trains after each battle. False when the player gets too tired.
static bool clearWay(Client& client, int levelId) {
  for (int at = 1; at < levelId;) {
    const auto played = client.play(at);
    if (!played) return false;
    if (played->isWin) ++at;
    client.train();
  }
  return true;
}

/// "扫叶长棍 at level 10, broken through"
static std::string kungFu() {
  std::vector<std::string> all;
  const Value learned = data_mgr::get("bag_infor")->get(code(egame::BagType::Kongfu));
  for (const auto& [slot, kongfu] : fromValue<std::map<int, RecordRef>>(learned)) {
    const auto figure = [&](const char* name) { return fromValue<int>(kongfu->get(name)); };
    all.push_back(fmt::format("{} at level {}{}", settings::Kongfu[figure("typeId")].name.shown, figure("lv"),
                              figure("breakTimes") > 0 ? ", broken through" : ""));
  }
  return fmt::format("{}", fmt::join(all, "; "));
}

bool playLevel(int levelId, std::uint64_t seed) {
  Game game(seed);
  if (settings::Chapter.find(levelId) == nullptr) return false;
  if (!clearWay(game.client, levelId)) return true;
  if (levelId > 1) fmt::print("{} has fought through the levels before. Learned: {}.\n\n", game.player, kungFu());
  if (const auto played = game.client.play(levelId)) tell(game, levelId, *played);
  fmt::print("\nThe same battle again: build/kx play {} {}\n", levelId, seed);
  return true;
}

}  // namespace kx::host
