/*
 * Checks the sign-in gifts and expands a short list into one row for each day of a leap year.
 * `complete` tests a single row, while `finish` needs them all: it copies January into the other
 * months, puts in each month's own books and returns the rows sorted by month and day.
 */
#include "settings/Activity/Gifts.hpp"

#include <fmt/core.h>

#include <chrono>
#include <map>

namespace kx::settings {

using global::GameSet;

static int daysOf(int month) {
  using namespace std::chrono;
  const year_month_day_last last = year(2000) / month / std::chrono::last;  // a leap year
  return static_cast<int>(static_cast<unsigned>(last.day()));
}

void SignRow::complete() {
  if (month < 1 || month > 12 || day < 1 || day > daysOf(month)) convert::wrongValue("there is no such day");
  if (rmb.has_value() + money.has_value() + typeId.has_value() != 1)
    convert::wrongValue("set one of rmb, money and typeId");
  if (rmb.value_or(GameSet::rmbItemId) != GameSet::rmbItemId ||
      money.value_or(GameSet::moneyItemId) != GameSet::moneyItemId)
    convert::wrongValue(
        fmt::format("rmb can only be {}, and money {}: the amount is count", GameSet::rmbItemId, GameSet::moneyItemId));
}

void SignRow::finish(std::vector<SignRow>& rows) {
  std::map<std::pair<int, int>, SignRow> days;
  for (const SignRow& row : rows) days[{row.month, row.day}] = row;
  const auto bookOf = [&](int inMonth, int onDay) {
    const auto found = days.find({inMonth, onDay});
    if (found == days.end() || !found->second.typeId)
      throw RowError({"Sign", RowKey(inMonth, onDay)}, "this day must give a book (typeId)");
    return *found->second.typeId;
  };
  for (int month = 2; month <= 12; ++month)
    for (int day = 1; day <= daysOf(month); ++day) {
      // Checked first because `days[...]` would otherwise insert an empty row.
      if (!days.contains({1, day})) convert::wrongValue(fmt::format("January {} is missing", day));
      SignRow like = days[{1, day}];
      like.month = month;
      // A day that gives January's book of the 4th or 7th gives this month's instead, so each
      // later month must list its own 4th and 7th.
      for (const int own : {4, 7})
        if (like.typeId == bookOf(1, own)) like.typeId = bookOf(month, own);
      // Keeps a day that the month lists itself; the copy only fills gaps.
      days.try_emplace({month, day}, like);
    }
  rows.clear();
  for (const auto& [day, row] : days) rows.push_back(row);
}

}  // namespace kx::settings
