/*
 * Compares finished tables with each other: the sign-ins of a month with the fragments that a book
 * needs, and activities with the copies and items that they name.
 */
#include "global/MenpaiCopies.hpp"
#include "settings/Activity/Copies.hpp"
#include "settings/Activity/DailyActivity.hpp"
#include "settings/Activity/Gifts.hpp"
#include "settings/Activity/Tower.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Scene/Price.hpp"

#include <gtest/gtest.h>

namespace kx::settings {
namespace {

TEST(ActivityTables, AMonthOfSignInsGivesAWholeBook) {
  for (int month = 1; month <= 12; ++month) {
    std::map<int, int> gifts;
    // Ends at the first day without a row, so a gap would cut off the rest of the month.
    for (int day = 1; const SignRow* sign = Sign.find({month, day}); ++day)
      if (sign->typeId) gifts[*sign->typeId] += sign->count;
    // Day 4 gives a fragment and day 7 a book. If needNum is 20, the counts of all days with that
    // fragment must add up to exactly 20.
    const ItemRow& fragment = Item[*Sign[{month, 4}].typeId];
    EXPECT_EQ(gifts[fragment.id], fragment.needNum) << "fragments of a book in month " << month;
    EXPECT_EQ((gifts[*Sign[{month, 7}].typeId]), 1) << "copies of the other book, which teaches once, in month " << month;
  }
  EXPECT_EQ(Sign.find({2, 30}), nullptr);
  EXPECT_NE(Sign.find({4, 30}), nullptr);
}

TEST(ActivityTables, AreNamedAfterTheirCopies) {
  EXPECT_EQ(Copies[127].text, global::MenpaiCopies::Copies[2].name.source);
  EXPECT_EQ(DailyActivity[12].name.shown, Copies[61].text);
  const PriceItem& featured = Price[Copies[61].pricesId].itemInfo.rateInfo.front();
  EXPECT_NE(DailyActivity[12].dropText.shown.find(Item[featured.id].name), std::string::npos);
  EXPECT_EQ(DailyActivity[12].copiesList[5], 66);
  EXPECT_EQ(DengfengtowerCopies[7].battleMap, 14);
  EXPECT_EQ(DengfengtowerCopies[54].batNpc, 13053);
}

}  // namespace
}  // namespace kx::settings
