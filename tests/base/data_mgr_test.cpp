/*
 * Checks that a named store keeps the same record from its first use until set(), cleanup() or
 * clear() replaces or drops it.
 */
#include "base/data_mgr.hpp"

#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::data_mgr {

TEST(Stores, AreCreatedOnFirstUseAndExistUntilRemoved) {
  test::TestLayer layer;
  const RecordRef player = get("player_infor");
  EXPECT_EQ(get("player_infor", record()), player);

  const RecordRef loaded = record({{"name", "殷留灯"}});
  EXPECT_EQ(set("player_infor", loaded), loaded);
  EXPECT_EQ(get("player_infor"), loaded);
  // A missing store takes the record given here, while an existing one ignores it, as above.
  EXPECT_EQ(get("faction_info", player), player);
  dump();
  EXPECT_TRUE(layer.logged("name = \"殷留灯\""));
  EXPECT_EQ(layer->stateValue().record()->get("kx::data_mgr::Stores"), Value(state<Stores>().byName));

  cleanup("player_infor");
  EXPECT_NE(get("player_infor"), loaded);
  EXPECT_EQ(get("faction_info"), player);
  clear();
  EXPECT_NE(get("faction_info"), player);
}

}  // namespace kx::data_mgr
