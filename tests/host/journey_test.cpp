/*
 * Plays the game from a new character onwards, through the same handler and messages as a client,
 * until a book, its first move and an acupoint are unlocked. Each round is a fight, then
 * useItems() and train(), so that rewards make the next fight easier. Refused requests are normal
 * on the way: ask() only demands that a message is valid and handled, and the test looks at the
 * player to see what was reached.
 */
#include "global/GameSet.hpp"
#include "host/server/routines.hpp"
#include "host/server/story.hpp"
#include "network/messagedef.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Kongfu/Plaster.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::host {
namespace {

constexpr int kLast = 15;
constexpr int kFromBook = 1160111;  // a reward of the last level
constexpr int kScroll = 9541537;    // for a first move

/// Plays with a client's requests. Instead of waiting for energy, the clock is set forward.
struct Journey : testing::Test {
  Store store;
  ChannelService channel;
  test::TestLayer layer{1, nullptr, [this](Services& services) { services.names = &store; }};
  msghandler::CMsgHandler handler{{}, true};
  std::shared_ptr<Session> session = std::make_shared<Session>(nullptr, store, channel);
  Session& client = *session;
  std::shared_ptr<Character> character;

  void SetUp() override {
    // The clock is set before the layer starts, so nothing is created with an earlier time.
    layer.time = 1e9;
    startLayer(true);
    for (const auto add : {addStoryRoutines, addItemRoutines, addKongfuRoutines, addMeridianRoutines,
                           addTradeRoutines})
      add(handler);
    client.login = store.logIn("duan");
    character = store.addCharacter(Player::create(client.login->accountId, "段青", 1, egame::Male).value());
    character->player.addItem(kScroll, 1, elog::LogItem::UseItemGet);  // chests give it only with luck
    // The session takes the character only after the login and after the scroll was added.
    client.take(character);
  }

  const Player& player() { return character->player; }

  // A failed ASSERT leaves only this function. The test goes on with its next request.
  void ask(const char* name, const Value& msg) {
    ASSERT_TRUE(messagedef::checkMsg(record({{"id", name}, {"msg", msg}}))) << name;
    ASSERT_EQ(handler.processMessage(client, name, msg), Value(true)) << name;
  }

  void fight(int levelId) {
    const int cost = settings::Chapter[levelId].energy;
    // Lets just enough time pass for the energy of this level to come back, and passTime() credits
    // it. The energy is read after that, so the difference below is the cost alone.
    layer.time += cost * global::GameSet::EnergyResumeTime;
    character->player.passTime();
    const double before = player().info().energy;
    ask("CS_StartChapter", record({{"id", levelId}}));
    EXPECT_EQ(player().info().energy, before - cost) << "also if the battle is lost";
  }
  /// Uses or wears everything, and sells the equipment that was replaced.
  void useItems() {
    // A copy, because each request changes the bag that is being walked through.
    const auto items = player().data().items;
    for (const auto& [slot, item] : items) {
      const Value request = record({{"idx", slot}, {"count", item.count}});
      ask("CS_UseItem", record({{"index", slot}, {"count", item.count}}));
      // Wearing puts the old piece into the slot of the new one, so the same slot is sold.
      if (settings::Item[item.typeId].equipPoint) ask("CS_SellItems", record({{1, request}}));
    }
  }
  /// Trains all kung fu and uses them, the latest first. The scroll is kept for the kung fu from the book.
  void train() {
    const RecordRef all = record();
    for (int slot = static_cast<int>(player().data().kongfu.size()); slot >= 1; --slot) {
      all->append(slot);
      ask("CS_AddKongfuLv", record({{"index", slot}, {"type", 2}}));
      // Slot 1 is left out, or the kung fu there could use up the scroll.
      if (slot > 1) ask("CS_WuXueComprehend", record({{"index", slot}}));
    }
    ask("CS_SetUseKongfu", all);
    ask("CS_StartMeridian", record({{"id", 1}}));
    // Both requests are repeated in each round and have no effect until the player meets their
    // conditions.
    ask("CS_OpenAcupoint", record({{"id", 101}}));
  }
};

/// A needle for the first acupoint.
int needleOf(egame::PlayerAttr attr) {
  for (const settings::ItemRow& row : settings::Item) {
    if (row.class_ != egame::ItemType::Plaster || row.effectType != 1) continue;
    // The first parameter of a needle is its row in Plaster, which names the attribute. The result
    // is 0 if no needle fits.
    if (settings::Plaster[std::stoi(row.params[0])].attrOne == code(attr)) return row.id;
  }
  return 0;
}

TEST_F(Journey, UnlocksBooksMovesAndAcupoints) {
  const LearnedKongfu* learned = nullptr;
  int levelId = 1, battles = 0;
  for (; battles < 1000; ++battles) {
    fight(levelId);
    // A lost level is tried again, and a won one leads to the next: 14 to 15, and 15 back to 1.
    if (player().getChapter(levelId).isPass) levelId = levelId % kLast + 1;  // each has its own rewards
    useItems();
    train();
    learned = player().findKongfu(kFromBook);
    const auto& meridians = player().data().meridianInfo;
    const bool hasAcupoint = meridians.contains(1) && meridians.at(1).contains(101);
    // All goals have to hold in the same round, so later steps can rely on the book, the move and
    // the acupoint together.
    if (learned != nullptr && learned->skillLv > 0 && hasAcupoint && player().info().lv == 2) break;
  }
  ASSERT_LT(battles, 1000) << "stuck at level " << levelId << " with experience level " << player().info().yueliLv;

  const fight::FightReport before = fightLevel(player(), settings::Chapter[kLast]).report;
  EXPECT_TRUE(std::ranges::any_of(before.fightInfo, [](const fight::RoundReport& round) {
    // The first move of a kung fu has its id times ten: 11601110 for this book.
    return round.action && round.action->kongfuId == kFromBook && round.action->actionId == kFromBook * 10;
  })) << "the new move is used";

  // addItem returns the slots it used, and the request needs the slot rather than the item's id.
  const auto slots = character->player.addItem(needleOf(egame::PlayerAttr::Hp), 1, elog::LogItem::UseItemGet);
  ask("CS_UseItem", record({{"index", slots.begin()->first}, {"desIdx", 101}}));
  // The same level is fought again, so the higher maximum comes from the needle.
  EXPECT_GT(fightLevel(player(), settings::Chapter[kLast]).report.attkInfo.maxHp, before.attkInfo.maxHp);
}

}  // namespace
}  // namespace kx::host
