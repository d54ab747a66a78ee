#include "consts/eopr.hpp"

#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::eopr {
namespace {

TEST(Eopr, ResultsGetTheirCodesFromTheTable) {
  test::TestLayer layer;
  EXPECT_THROW(Ok.code(), Error);
  EXPECT_THROW(init({}), Error);
  init({{0, "Ok"}, {5, "UseItemLess"}});
  EXPECT_EQ(Ok.code(), 0);
  EXPECT_EQ(UseItemLess.toValue(), Value(5));
  EXPECT_THROW(TitleHas.code(), Error);
  init({{0, "Ok"}, {7, "UseItemLess"}});
  EXPECT_EQ(UseItemLess.code(), 7);
}

}  // namespace
}  // namespace kx::eopr
