#include "base/id_generator.hpp"

#include <gtest/gtest.h>

namespace kx::id_generator {

TEST(Counter, ContinuesAfterAGivenNumber) {
  auto nextId = create(5);
  EXPECT_EQ(nextId(), 5);
  EXPECT_EQ(nextId(), 6);
  EXPECT_EQ(nextId(100), 100);
  EXPECT_EQ(nextId(), 101);
  EXPECT_EQ(create()(), 0);
}

}  // namespace kx::id_generator
