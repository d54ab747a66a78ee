#include "consts/eopr.hpp"

#include "settings/Host/OpResult.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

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

TEST(Eopr, AMisspeltRowStopsTheStart) {
  std::vector<settings::OpResultRow> rows(settings::OpResult.begin(), settings::OpResult.end());
  rows[1].id = "CheckNameToLess";
  const settings::TestRows misspelt(settings::OpResult, rows);
  const test::TestLayer layer;
  try {
    host::startLayer(true);
    ADD_FAILURE();
  } catch (const Error& error) {
    EXPECT_STREQ(error.what(), "OpResult 1: nothing answers \"CheckNameToLess\"");
  }
}

}  // namespace
}  // namespace kx::eopr
