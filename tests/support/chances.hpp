#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <map>

namespace kx::test {

/// Draws a million times. The frequency of each outcome must match its probability, within four standard deviations,
/// and no other outcome may occur.
template <class Draw, class Outcome = std::invoke_result_t<Draw>>
void expectChances(const std::map<std::type_identity_t<Outcome>, double>& chances, Draw draw) {
  constexpr int draws = 1'000'000;
  std::map<Outcome, int> counts;
  for (int time = 0; time < draws; ++time) ++counts[draw()];
  EXPECT_EQ(counts.size(), chances.size());
  for (const auto& [outcome, chance] : chances)
    EXPECT_NEAR(counts[outcome], draws * chance, 4 * std::sqrt(draws * chance * (1 - chance))) << outcome;
}

}  // namespace kx::test
