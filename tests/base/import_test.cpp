#include "base/import.hpp"

#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx {
namespace {

TEST(Import, RegistersEachKeyOnce) {
  test::TestLayer layer;
  const Value util = import_("kx base.util");
  ASSERT_NE(util.object(), nullptr);
  EXPECT_TRUE(layer.lines.empty()) << "before log and i18n are there, imports are silent";

  EXPECT_TRUE(import_("kx other.util").isAbsent());
  EXPECT_TRUE(layer.logged("duplicate import module 'kx other.util'!"));
  EXPECT_EQ(state<import::Registry>().names->get("kx").record()->get("util"), util);

  import_("kx base.log");
  import_("kx base.i18n");
  layer.lines.clear();
  EXPECT_EQ(import_("kx.tools base.util"), util) << "loaded once, registered twice";
  ASSERT_EQ(layer.lines.size(), 1u);
  EXPECT_EQ(layer.lines[0].text, "Loading module: base.util ...");
  EXPECT_EQ(layer.lines[0].level, platform::Logger::Level::Must);
}

TEST(Import, AModuleThatIsNowhereRaisesAnErrorAndTakesNoKey) {
  test::TestLayer layer;
  EXPECT_THROW(import_("kx base.nowhere"), Error);
  EXPECT_TRUE(state<import::Registry>().names->get("kx").record()->get("nowhere").isAbsent());
}

TEST(Import, EveryModuleCanBeImported) {
  test::TestLayer layer;
  importAll();
  EXPECT_FALSE(layer.logged("duplicate"));
  EXPECT_FALSE(layer.logged("incorrect"));
}

}  // namespace
}  // namespace kx
