/*
 * Checks values just below and above full steps, and qualities without a price.
 */
#include "global/AcupointHelp.hpp"

#include <gtest/gtest.h>

namespace kx::global {
namespace {

// The values fit steps of 3000: 9500 holds three, at 120 each.
TEST(AcupointHelp, OnlyFullStepsOfHelpCount) {
  EXPECT_EQ(AcupointHelp::coolTime(2999), 0);
  EXPECT_EQ(AcupointHelp::coolTime(9500), 360);
  EXPECT_FALSE(AcupointHelp::getPriceItem(2999));
  EXPECT_EQ(AcupointHelp::getPriceItem(6000).value().count, 2);
}

TEST(AcupointHelp, AnUnknownQualityHasNoPrice) {
  EXPECT_EQ(AcupointHelp::getComMoney(6), 500000);
  EXPECT_EQ(AcupointHelp::getComMoney(0), 0);
  EXPECT_EQ(AcupointHelp::getRetainMoney(7), 0);
}

}  // namespace
}  // namespace kx::global
