/*
 * Trains a player until he can win a given level of the story. Trial fights alternate with study:
 * each round adds one level of experience, teaches him what his sect offers, raises all his kongfu
 * and chooses anew which of them he uses.
 */
#include "host/veteran.hpp"

#include "host/server/kongfu.hpp"
#include "host/server/story.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Player/MenPaiKongfu.hpp"
#include "settings/Player/YueliLv.hpp"

namespace kx::host {

/// As far as his experience allows, with all moves that this takes.
static LearnedKongfu mastered(LearnedKongfu learned, int yueliLv) {
  const settings::KongfuRow& row = settings::Kongfu[learned.typeId];
  // The last key of the list is the highest level there is: with 40 levels, experience of 55 gives
  // 40.
  learned.lv = std::min(yueliLv, row.lvList.rbegin()->first);
  const auto isOpen = [&](int move) { return settings::Action[move].needLv <= learned.lv; };
  // Counts the moves before the first one that is still closed: if they need levels 1, 10 and 20,
  // level 15 gives 2.
  learned.skillLv = static_cast<int>(std::ranges::find_if_not(row.action, isOpen) - row.action.begin());
  return learned;
}

/// The best first, as many as go together.
static void useTheBest(Player& player) {
  std::vector<int> slots, used;
  for (const auto& [slot, learned] : player.data().kongfu) slots.push_back(slot);
  // Stable, so kongfu of equal quality keep the order of their slots.
  std::ranges::stable_sort(slots, std::greater(), [&](int slot) {
    return settings::Kongfu[player.getKongfu(slot)->typeId].quality;
  });
  for (const int slot : slots) {
    used.push_back(slot);
    // A slot that is refused is taken out again, and the remaining ones are still tried with those
    // accepted so far.
    if (setUseKongfu(player, used).result != eopr::Ok) used.pop_back();
  }
}

/// One level of experience more, and what it brings.
static void study(Player& player) {
  const PlayerInfo& info = player.info();
  // Adds just what is lacking: 180 if the next level needs 500 and he has 320. The next level must
  // have a row, which `bringTo()` checks.
  player.addYueliExp(settings::YueliLv[info.yueliLv + 1].exp - info.yueliExp);
  for (int position = 1; settings::MenPaiKongfu.find({info.class_, position}) != nullptr; ++position)
    learnFromSect(player, {info.class_, position});
  // A copy, because `setKongfu()` changes the player's own kongfu during the loop.
  const auto learned = player.data().kongfu;
  for (const auto& [slot, kongfu] : learned) player.setKongfu(slot, mastered(kongfu, info.yueliLv));
  useTheBest(player);
}

static bool isUpTo(const Player& player, const settings::ChapterRow& level) {
  // One win could be luck, so a single defeat among these fights means more study.
  constexpr int inARow = 8;
  for (int times = 0; times < inARow; ++times)
    if (!fightLevel(player, level).isWin) return false;
  return true;
}

// Also ends when the table has no further level of experience, so a win isn't guaranteed
// afterwards.
void bringTo(Player& player, const settings::ChapterRow& level) {
  // Follows the chain of required levels back to one that requires none. The level itself isn't
  // marked as passed.
  for (auto before = level.needId; before; before = settings::Chapter[*before].needId)
    player.setChapter(*before, {.isPass = true});
  while (!isUpTo(player, level) && settings::YueliLv.find(player.info().yueliLv + 1) != nullptr) study(player);
}

}  // namespace kx::host
