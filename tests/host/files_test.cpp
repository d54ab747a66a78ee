#include "host/services.hpp"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace kx::host {
namespace {

TEST(Files, ReadGbkTables) {
  using Rows = std::vector<std::vector<std::string>>;
  const std::string fileName = testing::TempDir() + "kx_files_test.csv";
  const std::pair<const char*, std::optional<Rows>> cases[] = {
      {"", Rows{}},
      {"Id,Name\r\n1,\xb4\xf3\xcf\xc0\r\n", Rows{{"Id", "Name"}, {"1", "大侠"}}},
      {"a,,\n\nb", Rows{{"a", "", ""}, {""}, {"b"}}},
      {"\"a,\"\"b\"\"\r\nc\",d", Rows{{"a,\"b\"\r\nc", "d"}}},
      {"\"never closed,\n", Rows{{"never closed,\n"}}},
      {"a,\xb4", std::nullopt},  // half a character
      {"a,\xff\xff", std::nullopt},
  };
  const auto files = makeFiles();
  for (const auto& [text, rows] : cases) {
    std::ofstream(fileName, std::ios::binary) << text;
    EXPECT_EQ(files->csv(fileName), rows) << text;
  }
  std::filesystem::remove(fileName);
  EXPECT_FALSE(files->csv(fileName));
  EXPECT_FALSE(files->attributes(fileName));
}

}  // namespace
}  // namespace kx::host
