/*
 * Hands out gifts for fight strength and level, pays the daily sign-in, and sets the title in use.
 * Each handler compares the request with the settings and the player's record, and answers with a
 * refusal if they don't fit. Prizes end in the local `give`, which splits the list by kind and
 * leaves the space check and the booking to `Player::give`.
 */
#include "host/server/gifts.hpp"

#include "base/time_mgr.hpp"
#include "common_fun/prizes.hpp"
#include "host/player/results.hpp"
#include "host/server/routines.hpp"
#include "settings/Activity/Gifts.hpp"

#include <chrono>

namespace kx::host {

using global::PrizeEntry;

static Outcome give(Player& player, std::span<const PrizeEntry> prizes) {
  const common_fun::SplitPrizes split = common_fun::getItemList(prizes);
  return player.give({.money = split.money, .rmb = split.rmb, .point = split.point, .item = split.items},
                     {elog::LogMoney::GiftGet, elog::LogPoint::GiftGet, elog::LogItem::Gift});
}

// Gifts for progress

template <auto Ladder>
static Outcome take(Player& player, int step, std::span<const PrizeEntry> prizes) {
  // `Ladder` points to the member that holds the steps taken, so both kinds of gift share this
  // code. The set is copied, changed and stored as a whole.
  GiftSteps taken = player.info().*Ladder;
  // `emplace` inserts nothing if the step is already there, which is how a second request is
  // recognized.
  if (!taken.emplace(step, true).second) return {results::GiftHas};
  player.set<Ladder>(std::move(taken));
  return give(player, prizes);
}

Outcome takeFightGift(Player& player, const GiftStep& request) {
  const settings::FightGiftRow* step = settings::FightGift.find(request.idx);
  if (step == nullptr) return {results::GiftNone};
  if (player.info().fight < step->needFight) return {results::FightLess, {step->needFight}};
  return take<&PlayerInfo::fightGift>(player, step->id, step->item);
}

Outcome takeLvGift(Player& player, const GiftStep& request) {
  const settings::LvGiftRow* step = settings::LvGift.find(request.idx);
  if (step == nullptr) return {results::GiftNone};
  if (player.info().yueliLv < step->needLv) return {results::YueliLvLess, {step->needLv.value}};
  return take<&PlayerInfo::lvGift>(player, step->id, step->item);
}

// Sign-in

using std::chrono::year_month_day;

// Counts the day number from 1970-01-01, which is day 0 of `sys_days`.
static year_month_day dateOf(double time) {
  return std::chrono::sys_days(std::chrono::days(time_mgr::getDayByTime(static_cast<std::int64_t>(time))));
}

static int lastDayOf(const year_month_day& date) {
  return static_cast<int>(static_cast<unsigned>((date.year() / date.month() / std::chrono::last).day()));
}

/// The sign-in that completes a month without a missed day pays all remaining entries: a short February loses none.
static std::vector<PrizeEntry> prizesOf(const year_month_day& date, int signs) {
  const int month = static_cast<int>(static_cast<unsigned>(date.month()));
  std::vector<PrizeEntry> prizes;
  for (int day = signs; const settings::SignRow* entry = settings::Sign.find({month, day}); ++day) {
    // The first column that is set, in the order rmb, money, item type, gives the id of the prize.
    prizes.push_back({entry->rmb ? *entry->rmb : entry->money ? *entry->money : *entry->typeId, entry->count});
    // In a month of 30 days, sign-in 12 stops here after entry 12, while sign-in 30 goes on to
    // entry 31, if there is one, and ends at the first day without a row.
    if (signs < lastDayOf(date)) break;
  }
  return prizes;
}

Outcome signIn(Player& player, const Value&) {
  const double now = host::now();
  const year_month_day today = dateOf(now);
  // Holds the sign-ins of one month, and their number, not the date, selects the prize: after the
  // 1st and the 2nd, signing in on the 5th pays entry 3.
  std::vector<double> signs = player.info().signInfo;
  if (!signs.empty()) {
    if (isToday(signs.back())) return {results::SignHas};
    const year_month_day last = dateOf(signs.back());
    // The year is compared too, so that a last sign-in in the same month a year ago also starts a
    // new list.
    if (last.year() / last.month() != today.year() / today.month()) signs.clear();
  }
  signs.push_back(now);
  // The sign-in is stored only after the prizes were given, so a player without space can make
  // room and sign in again on the same day.
  Outcome given = give(player, prizesOf(today, static_cast<int>(signs.size())));
  if (!given.isOk()) return given;
  player.set<&PlayerInfo::signInfo>(std::move(signs));
  return Outcome::rolled({{"istrue", true}});
}

// Titles

Outcome equipTitle(Player& player, const EquipTitle& request) {
  common_fun::TitleInfo titles = player.info().titleInfo;
  // Id 0 needs no activation, so `useId` can be set back to 0 at any time.
  if (request.titleId != 0 && !titles.activation.contains(request.titleId)) return {results::TitleNone};
  titles.useId = request.titleId;
  player.set<&PlayerInfo::titleInfo>(std::move(titles));
  return {};
}

void addGiftRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_GetFightGift", operation("SC_GetFightGiftRet", &takeFightGift));
  handler.registerMsgRoutine("CS_GetLvGift", operation("SC_GetLvGiftRet", &takeLvGift));
  handler.registerMsgRoutine("CS_Sign", operation("SC_SignRet", &signIn));
  handler.registerMsgRoutine("CS_EquipTitle", operation("SC_EquipTitleRet", &equipTitle));
}

}  // namespace kx::host
