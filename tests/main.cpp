#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::test {
namespace {

/// Loads the game's own tables once for all tests. Texts are translated when a table is loaded, by the current layer's
/// catalogue: here there is none.
class GameRows : public testing::Environment {
  void SetUp() override {
    const TestLayer layer;
    host::loadTables();
  }
};

}  // namespace
}  // namespace kx::test

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  testing::AddGlobalTestEnvironment(new kx::test::GameRows);
  return RUN_ALL_TESTS();
}
