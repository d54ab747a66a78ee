/*
 * Changes one value at some depth in a copy of a genuine battle report, then has it told. Reading
 * and narration may succeed or throw a std::exception; anything else ends the test as a failure.
 */
#include "base/algo.hpp"
#include "host/commands/narrator.hpp"
#include "host/server/story.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

/// Manipulated battle reports, the same ones each time.
namespace kx::host {
namespace {

/// Finds all values that a record holds, at any depth.
void collect(const RecordRef& record, std::vector<std::pair<RecordRef, Value>>& places) {
  // Has no guard against cycles, so the report must be a tree. A nested record is listed itself
  // and then searched.
  for (const auto& [key, value] : *record) {
    places.emplace_back(record, key);
    if (value.record() != nullptr) collect(value.record(), places);
  }
}

TEST(Fuzz, ManipulatedReportsAreToldOrRejected) {
  test::TestLayer layer;
  startLayer(true);
  const Player player = Player::create(1, "段青", 1, egame::Male).value();
  std::vector<RecordRef> reports;
  for (const int levelId : {1, 8, 15})
    reports.push_back(toValue(fightLevel(player, settings::Chapter[levelId]).report).record());

  const auto below = [&](std::size_t end) { return static_cast<std::size_t>(layer->random().next() % end); };
  const Value lies[] = {{}, -1, 0, 1, 2, 3, 5, 11, 0.5, 1e9, -1e300, true, "x", record()};
  int told = 0, rejected = 0;
  for (int times = 0; times < 3000; ++times) {
    // The lie is written in place, hence the copy.
    const RecordRef report = algo::copyTable(*reports[below(reports.size())]);
    std::vector<std::pair<RecordRef, Value>> places;
    collect(report, places);
    const auto& [record, key] = places[below(places.size())];
    record->set(key, lies[below(std::size(lies))]);
    try {
      narration(fromValue<fight::FightReport>(report), true, {"段青", "街头泼皮"}, false);
      ++told;
    } catch (const std::exception&) {
      ++rejected;
    }
  }
  // These keep the test from passing when nearly all reports end the same way.
  EXPECT_GT(told, 100);
  EXPECT_GT(rejected, 100);
}

}  // namespace
}  // namespace kx::host
