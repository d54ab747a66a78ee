/*
 * Checks the shipped server list and the messages for broken files. load() returns a reference to
 * the shared Config state, which the first test compares by address.
 */
#include "config.hpp"

#include "host/services.hpp"
#include "support/test_folder.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::config {
namespace {

TEST(Config, ShippedServersAreComplete) {
  test::TestLayer layer;
  const std::string fileName = host::gameFile("common/scripts/config.json");
  const Config config = load(fileName);
  ASSERT_FALSE(config.GS.empty());
  int id = 0;
  for (const ServerEntry& server : config.GS) {
    // Ids have to count from 1 without gaps, in the order of the file.
    EXPECT_EQ(server.id, ++id);
    EXPECT_TRUE(server.HttpUrl.starts_with("http://" + server.ip + ":")) << server.HttpUrl;
    EXPECT_TRUE(server.HttpUrl.ends_with("/pay")) << server.HttpUrl;
  }
  EXPECT_FALSE(config.Result.ConnectionClose.empty() || config.Result.ServerClose.empty());
  // A second load replaces the servers; if it appended them, the list would differ from the copy
  // above.
  EXPECT_EQ(load(fileName), config);
  EXPECT_EQ(&load(fileName), &state<Config>());
}

TEST(Config, ReportsErrorsInTheFile) {
  test::TestLayer layer;
  const test::TestFolder folder;
  // List positions and characters count from 1: the text {"GS" has 5 characters, so it breaks off
  // at character 6.
  const std::pair<const char*, const char*> cases[] = {
      {R"({"GS":[{"port":"8000"}]})", ".GS[1].port: expected a number, not string"},
      {R"({"GS")", ": incomplete JSON at character 6"},
      {nullptr, ": the file can't be read"},
  };
  for (const auto& [text, problem] : cases) {
    const std::string fileName = folder / (text == nullptr ? "none.json" : "config.json");
    if (text != nullptr) folder.write("config.json", text);
    try {
      load(fileName);
      ADD_FAILURE() << problem;
    } catch (const Error& error) {
      EXPECT_EQ(error.what(), fileName + problem);
    }
  }
}

}  // namespace
}  // namespace kx::config
