#pragma once

#include "global/GameSet.hpp"
#include "settings/positive.hpp"
#include "settings/table.hpp"

/// Gifts for reaching a power or level, and for signing in each day.
namespace kx::settings {

/// Gifts for a player who has reached this power.
struct FightGiftRow {
  static constexpr std::string_view kNeeded[] = {"needFight", "item"};
  static constexpr std::string_view kHidden[] = {"id"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int id = 0;
  int needFight = 0;
  std::vector<global::PrizeEntry> item;
};
BOOST_DESCRIBE_STRUCT(FightGiftRow, (), (id, needFight, item))
inline constinit Table<FightGiftRow> FightGift{"Activity/FightGift"};

/// Gifts for a player who has reached this experience level.
struct LvGiftRow {
  static constexpr std::string_view kNeeded[] = {"item"};
  static constexpr std::string_view kHidden[] = {"id"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int id = 0;
  FromOneTo<global::GameSet::MaxYueliLv> needLv;
  std::vector<global::PrizeEntry> item;
};
BOOST_DESCRIBE_STRUCT(LvGiftRow, (), (id, needLv, item))
inline constinit Table<LvGiftRow> LvGift{"Activity/LvGift"};

/// The gift for signing in on a day of the year. All months are like January, except for two books: from the fourth day
/// on, some days give fragments of one, which add up to the book by the end of the month; the seventh gives the other.
struct SignRow {
  static constexpr std::string_view kHidden[] = {"month", "day"};

  int month = 0;
  int day = 0;
  Positive count;
  std::optional<Id<"Item">> rmb;  // exactly one of the three is set: a currency to its own id, as `count` is the amount
  std::optional<Id<"Item">> money;
  std::optional<Id<"Item">> typeId;

  void complete();
  static void finish(std::vector<SignRow>& rows);
};
BOOST_DESCRIBE_STRUCT(SignRow, (), (month, day, count, rmb, money, typeId))
inline constinit Table<SignRow, &SignRow::month, &SignRow::day> Sign{"Activity/Sign"};

}  // namespace kx::settings
