/*
 * Lets a player learn kung fu, choose which to use, and improve them by levels, moves, realms and
 * breaks. Books and sects both end in `learn`. Operations on a learned kung fu find its slot,
 * check the limits, change a copy and write it back with `setKongfu`; where there is a price, it's
 * paid before the write. Realms come from purchases, moves and breaks, and all three go through
 * `lift`, while `boughtRealms` works out the purchases from the total.
 */
#include "host/server/kongfu.hpp"

#include "global/GameSet.hpp"
#include "global/Kongfu.hpp"
#include "global/YueliLvFunc.hpp"
#include "host/server/routines.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Player/MenPaiKongfu.hpp"
#include "settings/Player/YueliLv.hpp"

namespace kx::host {

using global::GameSet;
using global::YueliLvFunc;
using settings::KongfuRow;

// Learning

/// `needId`: the kung fu that is required first, at level `needLv`, or 0.
static Outcome learn(Player& player, int kongfuId, int needId, int needLv) {
  // A kung fu can be learned only once, so a second book or lesson is refused before anything is
  // spent.
  if (player.findKongfu(kongfuId) != nullptr) return {results::KongfuHas};
  const LearnedKongfu* before = player.findKongfu(needId);
  if (needId != 0 && (before == nullptr || before->lv < needLv))
    return {results::KongfuLvLess, {settings::Kongfu[needId].name.shown, needLv}};
  player.addKongfu(kongfuId);
  // The result keeps its default, which means success. `readBook` appends its own fields to
  // `more`.
  return {.more = {{"kongfuId", kongfuId}}};
}

Outcome readBook(Player& player, int slot) {
  const settings::ItemRow& book = settings::Item[player.getItem(egame::BagType::Item, slot)->typeId];
  // Only the first requirement of a book is checked, even if its row lists several.
  const settings::KongfuNeed need = book.need.empty() ? settings::KongfuNeed() : book.need.front();
  Outcome learned = learn(player, book.kongfuId.value(), need.needId, need.needLv);
  if (!learned.isOk()) return learned;
  // The book is consumed only after `learn` has succeeded, so a refused player keeps it.
  player.removeItemByTypeId(book.id, 1, elog::LogItem::Kongfu);
  learned.more.insert(learned.more.end(), {{"typeId", book.id}, {"count", 1}});
  return learned;
}

/// The tier up to which the sect teaches the player; nothing if he is neither a member nor a guest.
static std::optional<int> tierAt(int sect, const PlayerInfo& info) {
  // The player's own sect is tested first, so there his own tier counts and not his progress as a
  // guest.
  if (sect == info.class_) return info.lv;
  if (sect != info.studyTour.class_) return {};
  const settings::StudyTourLvRow* reached = settings::StudyTourLv.find(info.studyTour.yueli.at(sect).lv);
  // A guest without a reached row gets tier 0 and not nothing. `learnFromSect` then tells him that
  // his progress is too low, where a stranger is told that the sect doesn't teach him.
  return reached == nullptr ? 0 : reached->playerLv.value;
}

Outcome learnFromSect(Player& player, const UseMenPaiKongfu& request) {
  const settings::MenPaiKongfuRow* taught = settings::MenPaiKongfu.find({request.class_, request.index});
  if (taught == nullptr) return {results::KongfuNone};
  const std::optional<int> tier = tierAt(request.class_, player.info());
  if (!tier) return {results::MenPaiStranger};
  const bool isGuest = request.class_ != player.info().class_;
  if (*tier < taught->studyLv) return {isGuest ? results::StudyTourLess : results::TierLess, {taught->studyLv.value}};
  // A missing requirement becomes 0, which `learn` takes as none.
  return learn(player, taught->kongfuId, taught->befKongufId.value_or(0), taught->befKongufLv.value_or(0));
}

// Checks the whole list before storing it, so a refusal leaves the earlier choice in place. An
// empty list passes.
Outcome setUseKongfu(Player& player, const std::vector<int>& slots) {
  using global::Kongfu;
  if (slots.size() > Kongfu::MaxKongfuUseNum) return {results::KongfuUseMost, {Kongfu::MaxKongfuUseNum}};
  std::map<egame::KongfuAttrType, int> kinds;
  for (auto slot = slots.begin(); slot != slots.end(); ++slot) {
    const LearnedKongfu* learned = player.getKongfu(*slot);
    // The search for a duplicate covers only the slots before this one, or each slot would find
    // itself.
    if (learned == nullptr || std::find(slots.begin(), slot, *slot) != slot) return {results::KongfuNone};
    const egame::KongfuAttrType kind = settings::Kongfu[learned->typeId].attrType;
    const int max = Kongfu::MaxKongfuTypeNum[code(kind)];  // 0: unlimited
    // The count includes the current slot: with a maximum of 1, the second kung fu of a kind makes
    // it 2 and is refused.
    if (++kinds[kind] > max && max != 0) return {results::KongfuKindMost, {max}};
  }
  player.setUseKongfu(slots);
  return {};
}

// Realms (`powerLv`)

constexpr int kRealmsOfBreak = 2;

// Changes only the object it is given, so the caller still has to store it. The title counts the
// step across 10: from 9, two realms lead to 11 and count, while a rise from 10 to 11 doesn't.
static void lift(Player& player, LearnedKongfu& kongfu, int realms) {
  constexpr int kRenowned = 10;
  const int before = std::exchange(kongfu.powerLv, kongfu.powerLv + realms);
  if (before < kRenowned && kongfu.powerLv >= kRenowned) player.updateTitleInfo(egame::TitleType::KongfuBreak, 1);
}

int boughtRealms(int powerLv, int skillLv, int breakTimes) {
  // With 9 realms, 4 moves and 2 breaks, 3 realms came from moves and 4 from breaks, so 2 were
  // bought. The inner `max` keeps a kung fu without moves from counting as -1, the outer one keeps
  // the result from falling below 0.
  return std::max(powerLv - std::max(skillLv - 1, 0) - kRealmsOfBreak * breakTimes, 0);
}

std::optional<int> priceOfRealm(int kongfuId, int bought) {
  constexpr int kMaxBought = 10;
  if (bought >= kMaxBought) return {};
  // The product is formed before the shift. For a quality code of 3 the first realm costs 60'000,
  // and after two purchases the next costs 240'000. The limit above keeps the shift at 9 or less,
  // so the last one costs 30'720'000, which fits an `int`.
  return 20'000 * code(settings::Kongfu[kongfuId].quality) << bought;
}

Outcome raiseRealm(Player& player, const KongfuPowerLv& request) {
  const LearnedKongfu* learned = player.getKongfu(request.idx);
  if (learned == nullptr) return {results::KongfuNone};
  if (Outcome refusal = player.checkLv(&YueliLvFunc::isWuxueState); !refusal.isOk()) return refusal;
  // If too few breaks were passed here, realms gained by breaks would pass for bought ones and
  // raise the price.
  const int bought = boughtRealms(learned->powerLv, learned->skillLv, learned->mostBreaks);
  const std::optional<int> price = priceOfRealm(learned->typeId, bought);
  if (!price) return {results::RealmMost};
  if (Outcome paid = player.pay({{GameSet::moneyItemId, *price}}, elog::LogItem::Kongfu); !paid.isOk()) return paid;
  LearnedKongfu raised = *learned;
  lift(player, raised, 1);
  player.setKongfu(request.idx, raised);
  return {};
}

// Levels and moves

int pointsForLv(int kongfuId, int lv) {
  // `lv` is the level to be reached, not the current one. Level 4 at a quality code of 2 costs 10
  // * 2 times the `exp` of row 4.
  return std::max(lv, 10) * code(settings::Kongfu[kongfuId].quality) * settings::StudyTourLv[lv].exp;
}

Outcome addKongfuLv(Player& player, const AddKongfuLv& request) {
  const LearnedKongfu* learned = player.getKongfu(request.index);
  if (learned == nullptr) return {results::KongfuNone};
  const int last = static_cast<int>(settings::Kongfu[learned->typeId].lvList.size());
  if (learned->lv >= last) return {results::KongfuLvEnd};
  // Two limits with separate refusals: the end of the kung fu's own list, and the player's
  // experience level. With 50 levels on the list and a player at 30, raising stops at 30.
  const int maxLv = std::min(last, player.info().yueliLv);
  if (learned->lv >= maxLv) return {results::KongfuLvMost};

  LearnedKongfu raised = *learned;
  Outcome paid;
  // Pays level by level, so `Most` stops at the first level that the player can't afford and keeps
  // those already paid for. `One` leaves after a single pass.
  do {
    paid = player.pay({{GameSet::pointItemId, pointsForLv(raised.typeId, raised.lv + 1)}}, elog::LogItem::Kongfu);
    if (paid.isOk()) ++raised.lv;
  } while (paid.isOk() && request.type == RaiseType::Most && raised.lv < maxLv);
  // A failed payment is a refusal only if no level was gained. Otherwise it just ended the loop,
  // and the gain is stored below.
  if (raised.lv == learned->lv) return paid;
  player.setKongfu(request.index, raised);
  if (raised.lv == last) player.updateTitleInfo(egame::TitleType::KongfuLv, 1);
  return {};
}

Outcome comprehend(Player& player, const KongfuSlot& request) {
  const LearnedKongfu* learned = player.getKongfu(request.index);
  if (learned == nullptr) return {results::KongfuNone};
  if (Outcome refusal = player.checkLv(&YueliLvFunc::isWuxueGrasp); !refusal.isOk()) return refusal;
  const KongfuRow& row = settings::Kongfu[learned->typeId];
  // `skillLv` counts the moves learned, so it's also the index of the next one. When it equals the
  // size of the list, there is none left.
  if (static_cast<std::size_t>(learned->skillLv) >= row.action.size()) return {results::MoveNone};
  const settings::ActionRow& move = settings::Action[row.action[learned->skillLv]];
  if (learned->lv < move.needLv) return {results::KongfuLvLess, {row.name.shown, move.needLv}};

  // Silver and points join the items in one list, so that a single payment decides about the move.
  std::vector<settings::ItemCost> costs = move.needInfo;
  costs.push_back({GameSet::moneyItemId, move.needMoney});
  costs.push_back({GameSet::pointItemId, move.needPoint});
  if (Outcome paid = player.pay(costs, elog::LogItem::Kongfu); !paid.isOk()) return paid;
  LearnedKongfu better = *learned;
  // The first move brings no realm, as the old value is 0 then. This has to match `boughtRealms`,
  // which subtracts `skillLv - 1`, or realms from moves would be priced as bought.
  if (better.skillLv++ > 0) lift(player, better, 1);
  player.setKongfu(request.index, better);
  return {};
}

// Breaks

std::span<const Id<"Item">> breakItemsOf(const LearnedKongfu& learned) {
  const auto& breaks = settings::Kongfu[learned.typeId].breakInfo;
  // Entries are keyed by the breaks already made, and a higher number uses the last entry: with
  // keys 0 to 3, a kung fu with 5 breaks gets entry 3. The span points into the settings and not
  // into `learned`, so callers may go on to change their copy.
  return breaks.at(std::min(learned.breakTimes, breaks.rbegin()->first)).needInfo;
}

Outcome addBreachItem(Player& player, const BreachItem& request) {
  const LearnedKongfu* learned = player.getKongfu(request.kongfuIdx);
  if (learned == nullptr) return {results::KongfuNone};
  const auto items = breakItemsOf(*learned);
  // Slots are numbered from 1 in the request. A 0 or a negative number wraps to a huge unsigned
  // value, so the one comparison below refuses it together with numbers that are too high.
  const auto slot = static_cast<std::size_t>(request.slotIdx) - 1;
  if (slot >= items.size()) return {results::BreakNone};

  LearnedKongfu filled = *learned;
  // The list may still be empty, as it is after a break. The new places start as unfilled.
  filled.breakSlots.resize(items.size());
  if (filled.breakSlots[slot]) return {results::BreakSlotFull};
  if (Outcome paid = player.pay({{items[slot], 1}}, elog::LogItem::Kongfu); !paid.isOk()) return paid;
  filled.breakSlots[slot] = true;
  player.setKongfu(request.kongfuIdx, filled);
  return {};
}

Outcome breach(Player& player, const KongfuSlot& request) {
  const LearnedKongfu* learned = player.getKongfu(request.index);
  if (learned == nullptr) return {results::KongfuNone};
  const auto items = breakItemsOf(*learned);
  // Must come before the count: with no items needed, 0 filled slots would be enough, and breaks
  // could go on without end.
  if (items.empty()) return {results::BreakNone};
  if (std::ranges::count(learned->breakSlots, true) < std::ssize(items)) return {results::BreakSlotLess};
  LearnedKongfu broken = *learned;
  ++broken.breakTimes;
  lift(player, broken, kRealmsOfBreak);
  // The next break has its own items, so its slots start empty.
  broken.breakSlots.clear();
  player.setKongfu(request.index, broken);
  return {};
}

// Books have no message here, as they are read through `CS_UseItem`.
void addKongfuRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_UseMenPaiKongfu", operation("SC_UseMenPaiKongfuRet", &learnFromSect));
  handler.registerMsgRoutine("CS_SetUseKongfu", operation("SC_SetUseKongfuRet", &setUseKongfu));
  handler.registerMsgRoutine("CS_AddKongfuLv", operation("SC_AddKongfuLvRet", &addKongfuLv));
  handler.registerMsgRoutine("CS_WuXueComprehend", operation("SC_WuXueComprehendRet", &comprehend));
  handler.registerMsgRoutine("CS_KongfuPowerLv", operation("SC_KongfuPowerLvRet", &raiseRealm));
  handler.registerMsgRoutine("CS_WuXueBreachItem", operation("SC_WuXueBreachItemRet", &addBreachItem));
  handler.registerMsgRoutine("CS_WuXueBreach", operation("SC_WuXueBreachRet", &breach));
}

}  // namespace kx::host
