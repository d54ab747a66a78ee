/*
 * Gives random books of kung fu, one or ten per request, for silver, for premium currency or as a
 * free draw. `summonKongfu` settles how the draws are paid for and then lets `draw` choose each
 * book; `draw` tries the rare books first and falls back to the ordinary ones. A `SummonRecord`
 * per summon type holds the free draws and the number of draws, while the misses are kept per
 * quality and shared by the types. Both are changed as copies during the loop and stored after it.
 */
#include "host/server/summon.hpp"

#include "base/layer.hpp"
#include "common_fun/price.hpp"
#include "global/GameSet.hpp"
#include "global/SummonKongfuPoint.hpp"
#include "host/player/results.hpp"
#include "host/server/routines.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Shop/SummonType.hpp"

namespace kx::host {

using egame::Quality;
using elog::LogItem;
using global::GameSet;
using settings::SummonTypeRow;

// `oneMoney` decides the currency: a type that has it is sold for silver, the others for premium
// currency. The remaining prices are read with `value()`, which throws if the row lacks them.
static settings::ItemCost costOf(const SummonTypeRow& kind, Draws draws) {
  const bool isOne = draws == Draws::One;
  if (kind.oneMoney) return {GameSet::moneyItemId, isOne ? *kind.oneMoney : kind.tenMoney.value()};
  return {GameSet::rmbItemId, isOne ? kind.oneRmb.value() : kind.tenRmb.value()};
}

/// Uses a free draw, if one is left. A period starts with its first free draw.
static bool takeFreeDraw(const SummonTypeRow& kind, SummonRecord::Free& free, double now) {
  // `freeType` is the length of a period in hours. With 24 and a first draw at second 1,000, the
  // draws are renewed at second 87,400.
  if (now >= free.time + kind.freeType * 3600) free = {};
  if (free.times >= kind.freeTimes) return false;
  // Only the first draw sets the time, so later ones don't prolong the period.
  if (++free.times == 1) free.time = now;
  return true;
}

// Draws

static int bookOf(int kongfuId) {
  // There must be an item for this kung fu, since the result of the search is used without a test.
  return std::ranges::find(settings::Item, kongfuId, &settings::ItemRow::kongfuId)->id;
}

// Uses the first item that the package yields, so the package must yield at least one.
static int drawBook(Quality quality) {
  return common_fun::getPriceInfo(settings::bookPackage(quality)).item.begin()->first;
}

/// Summons for premium currency give gold books, and the summon's featured red book. Their chance grows with each draw
/// until one comes.
static int drawRareBook(const SummonTypeRow& kind, ByNumber<int>& misses) {
  constexpr int kAll = 1'000'000;
  const auto comes = [&](Quality quality) {
    int& missed = misses[code(quality)];
    // With a rate of 0.5, the first draw has 0.5% and the fourth, after three misses, 2%, which is
    // 20,000 of the 1,000,000 numbers. A hit sets the count back to 0.
    const double percent = (missed + 1) * GameSet::SummonPseudoRandomLimit.Quality[code(quality)];
    const bool isHit = roll(1, kAll) <= std::llround(percent * kAll / 100);
    missed = isHit ? 0 : missed + 1;
    return isHit;
  };
  // Types without this switch give no rare books and leave the misses as they are. 0 tells `draw`
  // to go on with the ordinary books.
  if (!GameSet::SummonPseudoRandomLimit.pseudoRandom[kind.id]) return 0;
  // Red comes before gold. If it hits, gold is not rolled and its misses stay unchanged. Without a
  // featured book, the red misses don't grow.
  if (!kind.kongfuId.empty() && comes(Quality::Red)) return bookOf(kind.kongfuId.front());
  return comes(Quality::Gold) ? drawBook(Quality::Gold) : 0;
}

/// Every `specialTimes` draws, the book is of a better quality. Summons for silver can also give a move manual.
static int draw(const SummonTypeRow& kind, int times, ByNumber<int>& misses) {
  constexpr int kMoveManual = 9541539;
  // A rare book takes the place of whatever this draw would have given. If it falls on a special
  // draw, that one is not made up for: with `specialTimes` 10, the next is number 20.
  if (const int rare = drawRareBook(kind, misses)) return rare;
  const int lowest = code(kind.oneMoney ? Quality::White : Quality::Green);
  if (times % kind.specialTimes == 0) return drawBook(Quality(lowest + 2));
  if (kind.oneMoney && roll(1, 5) == 1) return kMoveManual;
  // The lowest quality or the one above it: white or the next for silver, green or the next for
  // premium currency.
  return drawBook(Quality(lowest + roll(0, 1)));
}

// Summons

static bool isOffered(const SummonTypeRow* kind, double now) {
  // `endTime` is inclusive to the second: with 1,000, the summon is still offered at 1,000.9 and
  // no longer at 1,001. Without an end time it stays open.
  return kind != nullptr && kind->isOpen == 1 && kind->startTime <= now && (!kind->endTime || now < *kind->endTime + 1);
}

static Value payloadOf(const std::map<int, int>& drawn) {
  const RecordRef items = record();
  for (const auto& [itemId, count] : drawn) items->append(record({{"id", itemId}, {"num", count}}));
  return items;
}

Outcome summonKongfu(Player& player, const SummonKongfu& request) {
  const double now = host::now();
  const SummonTypeRow* kind = settings::SummonType.find(request.kType);
  if (!isOffered(kind, now)) return {results::SummonNone};
  std::map<int, SummonRecord> records = player.info().summonInfo;
  // Creates the record at the first summon of this type. It is a reference into the local map, so
  // it must not be used after the map has been moved away below.
  SummonRecord& summons = records[kind->id];
  ByNumber<int> misses = player.data().summonMisses;

  // The order of the operands matters: a request for ten draws must not use up a free one.
  const bool isFree = request.sType == Draws::One && takeFreeDraw(*kind, summons.free, now);
  if (!isFree)
    if (const Outcome paid = player.pay({costOf(*kind, request.sType)}, LogItem::Summon); !paid.isOk()) return paid;
  const int draws = request.sType == Draws::Ten ? 10 : 1;
  if (Outcome refusal = player.checkSpace(draws); !refusal.isOk()) return refusal;

  std::map<int, int> drawn;
  for (int left = draws; left > 0; --left) {
    ++summons.times;
    // Paid draws don't touch `isFirstFree`, so the fixed book is still due at the first free draw
    // even if the player has paid for others before.
    const bool isFirst = isFree && !std::exchange(summons.isFirstFree, true);
    ++drawn[isFirst ? GameSet::SummonWuxue[kind->id].id : draw(*kind, summons.times, misses)];
  }
  // The misses are carried from draw to draw within the loop, so the chance also grows during a
  // summon of ten.
  player.setSummonMisses(std::move(misses));
  player.set<&PlayerInfo::summonInfo>(std::move(records));
  // Points come only with draws paid in premium currency, not with free draws or those for silver.
  if (!isFree && !kind->oneMoney)
    player.earn(GameSet::sumpointItemId, draws * global::SummonKongfuPoint::oncePoint, LogItem::Summon);
  player.addPrice({.item = drawn}, {{}, {}, LogItem::Summon});
  return Outcome::rolled({{"kongfu", payloadOf(drawn)}});
}

void addSummonRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_SummonKongfu", operation("SC_SummoKongfuRet", &summonKongfu));
}

}  // namespace kx::host
