/*
 * Checks finished daily tasks, the stored progress of sum and VIP activities, and the splitting of
 * prize lists. Stored records carry the time of the activity they belong to. The functions compare
 * it with the current activity and clear stale progress in place, so the tests look at the record
 * after the call.
 */
#include "common_fun/prizes.hpp"

#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::common_fun {
namespace {

using enum egame::HeapRmbType;

constexpr std::int64_t kNow = 1'445'000'000;
constexpr std::int64_t kDay = 86'400;

TEST(Prizes, CountFinishedDailyTasks) {
  EXPECT_EQ(getComMaxTasks({{1, {1}}, {2, {2}}, {3, {5}}, {5, {10}}, {99, {1000}}}), 3);
}

class HeapRmb : public testing::Test {
 protected:
  HeapRmb() { layer.now = kNow; }
  test::TestLayer layer;
  HeapRmbRecords records;

  /// What is left of a sum of 500.
  double left(egame::HeapRmbType type, std::optional<std::int64_t> time, ActInfo activity) {
    // The record starts with both a sum and a taken gift, so that a reset which cleared just one
    // of them would fail the check below.
    records = {{type, {.heapRmb = 500, .gift = {{1, true}}, .time = time}}};
    getHeapRmbInfo(records, {{type, activity}});
    EXPECT_EQ(records[type].gift.empty(), records[type].heapRmb == 0);
    return records[type].heapRmb;
  }
};

TEST_F(HeapRmb, IsResetForAnotherActivity) {
  const ActInfo open{.openTime = kNow - kDay, .closeTime = kNow + kDay};
  for (const auto type : {LimitTime, Consume}) {
    // For these two types the record's time must equal the activity's closeTime. With no time or
    // another one, the sum is cleared and the closeTime stored, so that the next call keeps the
    // sum.
    EXPECT_EQ(left(type, {}, open), 0);
    EXPECT_EQ(records[type].time, open.closeTime);
    EXPECT_EQ(left(type, open.closeTime, open), 500);
    EXPECT_EQ(left(type, kNow - kDay, open), 0);
    EXPECT_EQ(records[type].time, open.closeTime);
  }
  // A matching time isn't enough: the sum is also cleared when the activity has ended, or when its
  // closeTime is -1.
  EXPECT_EQ(left(LimitTime, kNow - 1, {.openTime = 0, .closeTime = kNow - 1}), 0);
  EXPECT_EQ(left(LimitTime, -1, {.openTime = 0, .closeTime = -1}), 0) << "without an end";
}

TEST_F(HeapRmb, IsResetDailyForDayTime) {
  const ActInfo open{.openTime = kNow - kDay, .closeTime = kNow + kDay};
  // DayTime compares days and not the closeTime: a record of today is kept, one from 86400 seconds
  // ago is cleared.
  EXPECT_EQ(left(DayTime, kNow, open), 500);
  EXPECT_EQ(left(DayTime, kNow - kDay, open), 0);
  EXPECT_EQ(records[DayTime].time, kNow - kDay) << "the host sets it";
}

TEST_F(HeapRmb, IsCreatedForANewActivity) {
  records = {{Consume, {.heapRmb = 70}}};
  getHeapRmbInfo(records, {{DayTime, {}}});
  EXPECT_EQ(records.size(), 2u);
  EXPECT_EQ(records[DayTime].time, std::nullopt);
  // A record whose type isn't among the activities is left alone.
  EXPECT_EQ(records[Consume].heapRmb, 70);
}

TEST(Prizes, VipPrizesAreResetForAnotherActivity) {
  const ActInfo activity{.openTime = 10, .closeTime = 20};
  VipPrizeRecord record{.startTime = 10, .endTime = 20, .priceList = {{1, 1}}};
  getVipPrizeInfo(record, activity);
  EXPECT_EQ(record.priceList.size(), 1u);
  // One differing end is enough to clear the list, and the record then takes over the activity's
  // end.
  record.endTime = 19;
  getVipPrizeInfo(record, activity);
  EXPECT_TRUE(record.priceList.empty());
  EXPECT_EQ(record.endTime, 20);
}

TEST(Prizes, AreSplitIntoCurrenciesAndItems) {
  const global::PrizeEntry list[] = {{100, 50}, {101, 1000}, {9540042, 1}, {109, 800}};
  // 100 and 101 become currencies. Other ids stay items, even the nearby 109.
  EXPECT_EQ(getItemList(list), (SplitPrizes{.rmb = 50, .money = 1000, .items = {{9540042, 1}, {109, 800}}}));
  EXPECT_EQ(getItemList({}), SplitPrizes{});
}

}  // namespace
}  // namespace kx::common_fun
