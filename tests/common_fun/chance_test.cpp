/*
 * Checks random decisions, both their frequency and their use of the random generator.
 */
#include "common_fun/chance.hpp"

#include "support/chances.hpp"
#include "support/test_layer.hpp"

namespace kx::common_fun {

TEST(Chance, HasTheGivenProbability) {
  const test::TestLayer layer;
  // Fractions of a rate are dropped, so 871.67 counts as 871, but a positive rate counts as at
  // least 1: 0.5 of 1000 gives 0.001.
  const struct {
    double rate;
    int allRate;
    double chance;
  } cases[] = {{500, 1000, 0.5}, {871.67, 1000, 0.871}, {0.5, 1000, 0.001}, {45, 91, 45 / 91.0}, {2.5, 10, 0.2}};
  for (const auto& [rate, allRate, chance] : cases) {
    SCOPED_TRACE(rate);
    test::expectChances({{true, chance}, {false, 1 - chance}}, [&] { return randomResult(rate, allRate); });
  }
}

TEST(Chance, TakesNoRandomNumberIfCertain) {
  test::TestLayer layer(3);
  EXPECT_TRUE(randomResult(1000, 1000));
  EXPECT_TRUE(randomResult(1200, 1000));
  EXPECT_FALSE(randomResult(0, 1000));
  EXPECT_FALSE(randomResult(-5, 1000));
  // A fresh generator with the same seed yields the same number only if none was drawn above.
  EXPECT_EQ(layer->random().next(), Random(3).next());
}

}  // namespace kx::common_fun
