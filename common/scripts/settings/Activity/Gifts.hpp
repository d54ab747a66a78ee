#pragma once

#include "global/setting.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

/// What a player is given once, for getting so far, or for coming back each day.
namespace kx::settings {

/// Who has this power can take these gifts.
struct FightGiftRow {
  static constexpr std::string_view kNeeded[] = {"needFight", "item"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int id = 0;
  int needFight = 0;
  std::vector<global::PrizeEntry> item;

  Value toValue() const;
};
BOOST_DESCRIBE_STRUCT(FightGiftRow, (), (id, needFight, item))
inline constinit Table<FightGiftRow> FightGift{"Activity/FightGift"};

/// The same for an experience level.
struct LvGiftRow {
  static constexpr std::string_view kNeeded[] = {"needLv", "item"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int id = 0;
  int needLv = 0;
  std::vector<global::PrizeEntry> item;

  Value toValue() const;
};
BOOST_DESCRIBE_STRUCT(LvGiftRow, (), (id, needLv, item))
inline constinit Table<LvGiftRow> LvGift{"Activity/LvGift"};

/// What signing in gives on a day of the month. Every month follows the first, but has two books of its own: the fourth
/// day begins with the fragments of one, which add up to a whole book by the end of the month, and the seventh gives
/// the other.
struct SignRow {
  int month = 0;
  int day = 0;
  Positive count;
  std::optional<Id<"Item">> rmb;  // of the three, the one that says what is given
  std::optional<Id<"Item">> money;
  std::optional<Id<"Item">> typeId;

  void complete();
  static void finish(std::vector<SignRow>& rows);
  Value toValue() const;
};
BOOST_DESCRIBE_STRUCT(SignRow, (), (month, day, count, rmb, money, typeId))
inline constinit Table<SignRow, &SignRow::month, &SignRow::day> Sign{"Activity/Sign"};

}  // namespace kx::settings
