#include "base/import.hpp"

#include "support/test_folder.hpp"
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
  EXPECT_THROW(import_(""), Error);
  EXPECT_TRUE(state<import::Registry>().names->get("kx").record()->get("nowhere").isAbsent());
}

TEST(Import, RemembersTheFileThatIsLoaded) {
  test::TestLayer layer;
  const test::TestFolder folder;
  for (const char* file : {"first/base/util.so", "second/base/util.so"}) folder.write(file, "");
  const auto files = [&](const std::string& place) { return folder / (place + "/?.so"); };
  state<import::Registry>().searchPath = files("none") + ";" + files("first") + ";" + files("second");
  import_("kx base.util");
  import_("kx base.algo");
  EXPECT_EQ(import::loadInfos().at("base.util").fileName, folder / "first/base/util.so");
  EXPECT_FALSE(import::loadInfos().contains("base.algo"));
}

/// A file that was built, but is no module that can be called by its name.
TEST(Import, WarnsOfWhatIsNoModule) {
  test::TestLayer layer;
  state<import::Registry>().searchPath =
      std::filesystem::read_symlink("/proc/self/exe").replace_filename("modules/?.so");
  EXPECT_EQ(import_("kx base.text"), Value(true));
  EXPECT_TRUE(layer.logged("module name 'kx base.text' is incorrect."));
  EXPECT_EQ(state<import::Registry>().names->get("kx").record()->get("text"), Value(true));
}

TEST(Import, EveryModuleCanBeImported) {
  test::TestLayer layer;
  importAll();
  EXPECT_FALSE(layer.logged("duplicate"));
  EXPECT_FALSE(layer.logged("incorrect"));
}

}  // namespace
}  // namespace kx
