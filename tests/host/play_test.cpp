#include "host/commands/play.hpp"

#include <fmt/core.h>
#include <gtest/gtest.h>

namespace kx::host {
namespace {

std::string told(int levelId, std::uint64_t seed) {
  testing::internal::CaptureStdout();
  testing::internal::CaptureStderr();
  EXPECT_TRUE(playLevel(levelId, seed));
  EXPECT_EQ(testing::internal::GetCapturedStderr(),
            fmt::format("The same battle again: build/kx play {} {}\n", levelId, seed));
  return testing::internal::GetCapturedStdout();
}

/// By then he has a full bag, a hundred days behind him, and opponents who beat him now and then.
TEST(Play, TheLastLevelIsWonAndToldTheSameWayEachTime) {
  const std::string story = told(1180, 7);
  const bool isWon = story.find("贏了。") != std::string::npos || story.find("赢了。") != std::string::npos;
  EXPECT_TRUE(isWon) << story;  // in a new tree there is no catalogue yet
  EXPECT_EQ(told(1180, 7), story);
}

}  // namespace
}  // namespace kx::host
