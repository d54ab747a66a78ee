/*
 * Checks that records are written as Lua source in a fixed order and that files are replaced as a
 * whole. dump() returns the text or, if given a file name, writes it there and tells whether that
 * worked; writeFile() does the same for a finished text.
 */
#include "base/dumper.hpp"

#include "support/test_folder.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <sys/stat.h>

#include <iterator>
#include <limits>

namespace kx::dumper {

TEST(Dumper, WritesEntriesInTheOrderOfTheirKeys) {
  EXPECT_EQ(dump(*record()), "return {}");
  const RecordRef shared = record({{"c", "x y"}});
  // The keys come out in the order of their texts, hence 10 before 2. `shared` occurs twice and is
  // written out only at its first place, b.
  const RecordRef whole = record({{"b", shared}, {"a", 1}, {10, record()}, {2, true}, {"d", shared}});
  const std::string text =
      "return {\n"
      "    [10] = {},\n"
      "    [2] = true,\n"
      "    a = 1,\n"
      "    b = {\n"
      "        c = \"x y\",\n"
      "    },\n"
      "    d = \"@reference\",\n"
      "}\n";
  EXPECT_EQ(dump(*whole), text);
  EXPECT_EQ(dump(*whole), text) << "every dump starts anew";
}

/// Reading the literal yields the same value.
TEST(Dumper, WritesReadableLiterals) {
  struct Case {
    Value key;
    Value value;
    const char* line;
  };
  // Long brackets are used for line breaks only where they keep the value: Lua drops a line break
  // right after [[, hence the extra one, turns a carriage return with a line feed into one break,
  // and ends the text at ]].
  const Case cases[] = {
      {"a", "it's \"so\" \\", R"(a = "it\'s \"so\" \\")"},
      {"a", "one\ntwo 'three' \\", "a = [[one\ntwo 'three' \\]]"},
      {"a", "\none", "a = [[\n\none]]"},
      {"a", "one\r\ntwo", R"(a = "one\r\ntwo")"},
      {"a", "]]\n, b = 1", R"(a = "]]\n, b = 1")"},
      {"a", "one\n[2]", R"(a = "one\n[2]")"},
      {"a", "[[\n", R"(a = "[[\n")"},
      {"a", std::string_view("x\0001", 3), R"(a = "x\0001")"},
      {"a b", 1, R"(["a b"] = 1)"},
      {"郭\n靖", 1, R"(["郭\n靖"] = 1)"},
      {"end", 1, R"(["end"] = 1)"},
      {"10", 1, R"(["10"] = 1)"},
      {"", 1, R"([""] = 1)"},
      {false, 1, "[false] = 1"},
      {0.5, 0.1 + 0.2, "[0.5] = 0.30000000000000004"},
      {"a", 6.1, "a = 6.1"},
      {"a", -std::numeric_limits<double>::infinity(), "a = -1/0"},
  };
  for (const auto& [key, value, line] : cases)
    EXPECT_EQ(dump(*record({{key, value}})), "return {\n    " + std::string(line) + ",\n}\n");
}

TEST(Dumper, ReplacesFilesAtomically) {
  test::TestLayer layer;
  const test::TestFolder folder;
  // The old text is longer than the new one, so any remainder of it would show.
  folder.write("player.txt", std::string(100, 'x'));
  const std::string fileName = folder / "player.txt";
  EXPECT_TRUE(dump(*record({{"a", 1}}), fileName));
  std::ifstream file(fileName);
  EXPECT_EQ(std::string(std::istreambuf_iterator(file), {}), "return {\n    a = 1,\n}\n");
  struct stat found;
  ASSERT_EQ(stat(fileName.c_str(), &found), 0);
  EXPECT_EQ(found.st_mode & 0777, 0600u);

  const std::string missing = folder / "missing/player.txt";
  EXPECT_FALSE(dump(*record(), missing));
  EXPECT_TRUE(layer.logged("Can't create file: " + missing));
  // A file can't take the place of a directory, so this write fails and must clean up after
  // itself.
  std::filesystem::create_directory(folder / "taken");
  EXPECT_FALSE(writeFile(folder / "taken", "x"));
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path()), {}), 2) << "nothing is left beside them";
}

}  // namespace kx::dumper
