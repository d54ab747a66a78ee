/*
 * Checks and completes the rows of repeatable battles. Each `complete` works on a single row,
 * while the `finish` functions work on a whole list: one names copies after trial halls, the other
 * generates the chambers of the tower. An activity without a name takes it from the text of its
 * first copy, which for a trial hall comes from `CopiesRow::finish`. A floor knows its chambers by
 * number alone, so its check depends on the order in which they are generated.
 */
#include "global/MenpaiCopies.hpp"
#include "settings/Activity/Copies.hpp"
#include "settings/Activity/DailyActivity.hpp"
#include "settings/Activity/Tower.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Kongfu/Art.hpp"
#include "settings/Scene/Price.hpp"
#include "settings/placeholders.hpp"
#include "settings/window.hpp"

#include <fmt/core.h>

/// Repeatable battles: copies, their activities, and the tower.
namespace kx::settings {

/// Checks a figure that replaces the usual one from `begin` until before `end`. Alone, neither has an effect.
static void checkSpecial(const char* field, int figure, std::int64_t begin, std::int64_t end) {
  checkWindow(begin, end);
  // -1 means unset. A figure without a time fails, and so does a time without a figure.
  if ((begin == -1) != (figure == -1))
    convert::wrongValue(fmt::format("specialOpenTime, specialCloseTime and {} must be set together", field));
}

void CopiesRow::complete() const {
  if (openValue > Tier::kMost) convert::wrongValue(fmt::format("openValue must be at most {}", Tier::kMost));
  if ((openTerm == -1) != (openValue == -1)) convert::wrongValue("openTerm and openValue must be set together");
  checkSpecial("specialSmpLv", specialSmpLv, specialOpenTime, specialCloseTime);
  // `find` gives null for an id without a row, and the check for experience is then skipped.
  const PriceRow* const package = Price.find(pricesId);
  if (smpLv == 0 && package != nullptr && package->yueliExp)
    convert::wrongValue("smpLv must be positive: the reward includes experience");
}

void CopiesRow::finish(std::vector<CopiesRow>& rows) {
  for (const global::TrialHall& hall : global::MenpaiCopies::Copies.values) {
    // Only the copy under 1 carries the name of the hall. A hall whose copy has no row is skipped.
    const auto first = std::ranges::find(rows, hall.copies[1].id, &CopiesRow::id);
    if (first == rows.end()) continue;
    if (!first->text.empty()) throw RowError(Copies, *first, "text is the name of the trial hall: leave it out");
    first->text = hall.name.source;
  }
}

/// The book that an armory features: the first item in the reward pool of its copies.
static std::string featuredBook(const CopiesRow& copy) {
  // The pool lists what produces the book, not the book itself: `produceId` leads to the book, and
  // its `kongfuId` to the title.
  const auto& pool = Price[copy.pricesId].itemInfo.rateInfo;
  const ItemRow* const book = pool.empty() ? nullptr : Item.find(Item[pool.front().id].produceId.value_or(0));
  if (book == nullptr || !book->kongfuId)
    convert::wrongValue("name is missing, and its copies give no book to name it after");
  return Text(Art[*book->kongfuId].title);
}

void DailyActivityRow::complete() {
  if (copiesList[0] == 0) convert::wrongValue("copiesList is missing");
  if (openTime.has_value() != closeTime.has_value()) convert::wrongValue("openTime and closeTime must be set together");
  if (openTime) checkWindow(*openTime, *closeTime);
  checkSpecial("specialNum", specialNum, specialOpenTime, specialCloseTime);
  // Later floors may be left at 0: a list that starts with 101 goes on with 102 and 103. An entry
  // that is set must already be the number due in its place.
  for (std::size_t floor = 1; floor < copiesList.size(); ++floor) {
    const int next = copiesList[floor - 1] + 1;
    if (copiesList[floor] != 0 && copiesList[floor] != next)
      convert::wrongValue(fmt::format("copiesList: {} must follow, not {}", next, copiesList[floor].id));
    copiesList[floor] = next;
  }
  // An activity with a name of its own keeps its `dropText` as written, too.
  if (!name.empty()) return;
  const CopiesRow& copy = Copies[copiesList[0]];
  name = Text(copy.text);
  fill(dropText, featuredBook(copy));
}

/// Chambers are named by the first heavenly stems. The map changes between day and night from floor to floor.
void DengfengtowerCopiesRow::finish(std::vector<DengfengtowerCopiesRow>& rows) {
  constexpr std::array floors{"一", "二", "三", "四", "五", "六", "七", "八", "九"};
  constexpr std::array<const char*, kChambersOfFloor> chambers{"甲", "乙", "丙", "丁", "戊", "己"};
  for (std::size_t floor = 0; floor < floors.size(); ++floor)
    for (const char* chamber : chambers) {
      // Read before the row is added, so ids start at 1 in an empty list. The second chamber of
      // the third floor has `at` 13: id 14, opponent 13013 and price 22013.
      const int at = static_cast<int>(rows.size());
      DengfengtowerCopiesRow& row = rows.emplace_back();
      row.id = at + 1;
      row.name.shown = tr("%s层%s字间", floors[floor], chamber);
      row.batNpc = 13'000 + at;
      row.battleMap = floor % 2 == 0 ? 13 : 14;
      row.pricesId = 22'000 + at;
    }
}

void DengfengtowerActivityRow::complete() const {
  // Floor 3 has the chambers 13 to 18: `last` is 18 and `before` starts at 12. As each number must
  // exceed the one before, duplicates fail as well.
  const int last = kChambersOfFloor * id;
  int before = last - kChambersOfFloor;
  for (const int chamber : copiesList) {
    if (chamber <= before || chamber > last)
      convert::wrongValue(fmt::format("copiesList must list chambers from {} to {} in ascending order",
                                      last - kChambersOfFloor + 1, last));
    before = chamber;
  }
}

}  // namespace kx::settings
