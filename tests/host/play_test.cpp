#include "host/commands/play.hpp"

#include "settings/Host/Kongfu.hpp"
#include "settings/Story/Drama.hpp"

#include <fmt/core.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <unistd.h>

#include <set>

namespace kx::host {
namespace {

std::string told(int levelId, std::uint64_t seed) {
  testing::internal::CaptureStdout();
  testing::internal::CaptureStderr();
  EXPECT_TRUE(playLevel(levelId, seed));
  const std::string invitation = testing::internal::GetCapturedStderr();
  EXPECT_TRUE(invitation.ends_with(fmt::format("The same battle again: build/kx play {} {}\n", levelId, seed)));
  EXPECT_EQ(invitation.starts_with("The story goes on:"), levelId != 1180) << invitation;
  return testing::internal::GetCapturedStdout();
}

/// At the last level, the hero has a full bag and a career of a hundred days, and sometimes loses.
TEST(Play, GivesTheSameStoryForTheSameSeed) {
  const std::string story = told(1180, 7);
  const bool isWon = story.find("贏了。") != std::string::npos || story.find("赢了。") != std::string::npos;
  EXPECT_TRUE(isWon) << story;  // simplified, if the catalogue hasn't been built yet
  EXPECT_EQ(told(1180, 7), story);
}

/// As other programs do, for example in `kx play 1 | head`.
TEST(Play, EndsWhenItsReaderLeaves) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  int ends[2];
  ASSERT_EQ(pipe(ends), 0);
  close(ends[0]);
  EXPECT_EXIT(
      {
        dup2(ends[1], STDOUT_FILENO);
        playLevel(1, 7);
      },
      testing::KilledBySignal(SIGPIPE), "");
  close(ends[1]);
}

TEST(Play, StartsWithTheOpeningScene) {
  const std::string line = settings::Drama[{1999, 2, 1}].content, begin = line.substr(0, 15);  // five characters
  const std::string story = told(1, 7);
  EXPECT_LT(story.find(begin), story.find("第 1 "));
  EXPECT_EQ(told(2, 7).find(begin), std::string::npos);
}

std::string firstKungFu(const std::string& story) {
  const std::size_t title = story.rfind('\n', story.find("█") - 11) + 1;  // "少侠 对 街头泼皮", above the bars
  const std::string hero = story.substr(title, story.find(' ', title) - title);
  const std::size_t begin = story.find("秒  " + hero);
  const std::string line = story.substr(begin, story.find('\n', begin) - begin);
  for (const settings::KongfuRow& kongfu : settings::Kongfu)
    if (!kongfu.name.empty() && line.find(kongfu.name.shown) != std::string::npos) return kongfu.name;
  return line;
}

TEST(Play, VariesTheFirstKungFuByLevel) {
  std::set<std::string> first;
  for (const int levelId : {60, 61, 62}) first.insert(firstKungFu(told(levelId, 7)));
  EXPECT_GT(first.size(), 1u);
}

/// At level 148 a character dies, so nothing else may follow.
TEST(Play, EndsWithTheRewards) {
  const std::string story = told(148, 7);
  EXPECT_EQ(story.find("穴位"), std::string::npos) << story;
}

}  // namespace
}  // namespace kx::host
