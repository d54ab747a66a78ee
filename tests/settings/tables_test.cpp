#include "consts/eopr.hpp"
#include "settings/Host/OpResult.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

#include <map>

namespace kx::settings {
namespace {

TEST(Tables, EveryOperationResultHasACode) {
  test::TestLayer layer;
  loadTables();
  std::map<int, std::string> names;
  for (const OpResultRow& row : OpResult) names[row.code] = row.id;
  eopr::init(names);

  using namespace eopr;
  for (const Result& result :
       {Ok, CheckNameTooLess, CheckNameTooLong, CheckNameFilter, LoginPlayerReName, FactionRepeatName,
        FactionNameNoNumber, FactionNameFilter, FactionDescFilter, UseItemLess, UseItemNumLess, UseItemError,
        UseItemEnergyErr, UseItemNoSpace, ItemCanNotUse, TitleHas, HeroMaxNum})
    EXPECT_NO_THROW(result.code()) << result.name;
}

}  // namespace
}  // namespace kx::settings
