/*
 * Checks searching a list and folding it from a starting value.
 */
#include "base/util.hpp"

#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::util {

TEST(Util, SearchesAndFoldsLists) {
  test::TestLayer layer;
  const RecordRef numbers = list({1, 2, 3});
  EXPECT_TRUE(is_include(*numbers, 3));
  EXPECT_FALSE(is_include(*numbers, 4));

  const auto sum = [](const Value& r, const Value& value) { return *r.number() + *value.number(); };
  EXPECT_EQ(inject(*numbers, 10, sum), Value(16));
  EXPECT_EQ(inject(*record(), 10, sum), Value(10));
  // A folding function that returns an empty value makes `inject` throw instead of handing it to
  // the next step.
  EXPECT_THROW(inject(*numbers, 10, [](auto&&...) { return Value(); }), Error);
}

}  // namespace kx::util
