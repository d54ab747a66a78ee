/*
 * Checks that game files are found whatever the current folder is, and that tables in GBK, or in
 * UTF-8 with a byte order mark, become rows of strings, while undecodable or absent ones give no
 * value.
 */
#include "host/services.hpp"

#include "support/test_folder.hpp"
#include "support/test_layer.hpp"

namespace kx::host {
namespace {

TEST(Files, AreFoundAfterTheCurrentFolderIsDeleted) {
  const auto before = std::filesystem::current_path();
  const std::string near = gameFile("script/scripts.csv");
  {
    const test::TestFolder folder;
    std::filesystem::current_path(folder.path());
  }
  // An absolute path on the right replaces `before`, so the comparison works whether gameFile
  // returned a relative or an absolute path.
  EXPECT_TRUE(std::filesystem::equivalent(gameFile("script/scripts.csv"), before / near));
  std::filesystem::current_path(before);
}

TEST(Files, ReadGbkTables) {
  using Rows = std::vector<std::vector<std::string>>;
  const test::TestFolder folder;
  const test::TestLayer layer;
  // An empty file has no rows, but a blank line is a row with one empty field. A line break at the
  // very end adds no row.
  const std::pair<const char*, std::optional<Rows>> cases[] = {
      {"", Rows{}},
      {"Id,Name\r\n1,\xb4\xf3\xcf\xc0\r\n", Rows{{"Id", "Name"}, {"1", "大侠"}}},
      {"\uFEFFId,Name\n1,大侠\n", Rows{{"Id", "Name"}, {"1", "大侠"}}},
      {"a,,\n\nb", Rows{{"a", "", ""}, {""}, {"b"}}},
      {"\"a,\"\"b\"\"\r\nc\",d", Rows{{"a,\"b\"\r\nc", "d"}}},
      {"\"never closed,\n", Rows{{"never closed,\n"}}},
      {"a,\xb4", std::nullopt},  // half a character
      {"a,\xff\xff", std::nullopt},
  };
  const auto files = makeFiles();
  for (const auto& [text, rows] : cases) {
    folder.write("table.csv", text);
    EXPECT_EQ(files->csv(folder / "table.csv"), rows) << text;
  }
  EXPECT_TRUE(layer.logged("must be GBK"));
  EXPECT_FALSE(files->csv(folder / "none.csv"));
  EXPECT_FALSE(files->attributes(folder / "none.csv"));
}

}  // namespace
}  // namespace kx::host
