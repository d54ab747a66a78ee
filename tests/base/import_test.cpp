#include "base/import.hpp"

#include "base/hot_code.hpp"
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

TEST(Import, ThrowsForAMissingModuleAndRegistersNothing) {
  test::TestLayer layer;
  EXPECT_THROW(import_("kx base.nowhere"), Error);
  EXPECT_THROW(import_(""), Error);
  EXPECT_TRUE(state<import::Registry>().names->get("kx").record()->get("nowhere").isAbsent());
}

TEST(Import, RecordsTheLoadedFile) {
  test::TestLayer layer;
  const test::TestFolder folder;
  for (const char* file : {"first/guests/li.so", "second/guests/li.so"}) folder.write(file, "no module");
  const auto files = [&](const std::string& place) { return folder / (place + "/?.so"); };
  state<import::Registry>().searchPath = files("none") + ";" + files("first") + ";" + files("second");
  EXPECT_THROW(import_("kx guests.li"), Error);
  EXPECT_EQ(import::loadInfos().at("guests.li").fileName, folder / "first/guests/li.so");
  import_("kx base.util");
  EXPECT_EQ(import::loadInfos().at("base.util").fileName, hot_code::libraryPath());
}

TEST(Import, WarnsOfASharedObjectThatIsNoModule) {
  test::TestLayer layer;
  const test::TestFolder folder;
  std::filesystem::create_symlink(hot_code::libraryPath(), folder / "guest.so");
  state<import::Registry>().searchPath = folder / "?.so";
  EXPECT_EQ(import_("kx guest"), Value(true));
  EXPECT_TRUE(layer.logged("module name 'kx guest' is incorrect."));
  EXPECT_EQ(state<import::Registry>().names->get("kx").record()->get("guest"), Value(true));
}

TEST(Import, EveryModuleCanBeImported) {
  test::TestLayer layer;
  importAll();
  EXPECT_FALSE(layer.logged("duplicate"));
  EXPECT_FALSE(layer.logged("incorrect"));
}

}  // namespace
}  // namespace kx
