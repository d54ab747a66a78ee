/*
 * Checks how tables are loaded from folders of JSON lines, using small row types declared here. A
 * typical test writes files below Group/ in the fixture's temporary folder, binds a Table to that
 * path, puts it under a TestRows and loads it. Loading either throws an Error that lists the
 * mistakes with their places or leaves rows to look up by key. TestRows gives the table its former
 * content back at the end of its scope, so it is declared after the table.
 */
#include "settings/any_table.hpp"

#include "base/json.hpp"
#include "settings/Item/Item.hpp"
#include "support/test_folder.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::settings {
namespace {

// No code has the value 0, so a value-initialised Colour is invalid; PlaceRow relies on this.
enum class Colour { Red = 1, Blue = 2 };
KX_DESCRIBE_CODES(Colour, Red, Blue)

struct SampleRow {
  int id = 0;
  Colour colour = Colour::Red;
  // Filled from the JSON field "class", which can't be a C++ name.
  int class_ = 3;
};
BOOST_DESCRIBE_STRUCT(SampleRow, (), (id, colour, class_))

struct FiguresRow {
  int id = 0;
  Formula power;
  std::array<int, 3> prices{};
  AttrRange range;
  int change = 0;

  // Fields listed here may be negative. prices isn't listed and rejects the -3 that change
  // accepts.
  static constexpr std::string_view kSigned[] = {"change"};
};
BOOST_DESCRIBE_STRUCT(FiguresRow, (), (id, power, prices, range, change))

struct PlaceRow {
  static constexpr std::string_view kHidden[] = {"tier"};
  int tier = 0;
  Colour colour{};
  int price = 0;
};
BOOST_DESCRIBE_STRUCT(PlaceRow, (), (tier, colour, price))

template <class T>
void loadRows(T& table, const std::vector<std::string>& folders) {
  const Tables tables = listOf(table);
  loadNow(tables, folders);
}

struct TableTest : testing::Test {
  test::TestLayer layer;
  const test::TestFolder folder;

  /// The error that this content of the table's second file causes.
  template <class Row = SampleRow>
  std::string problem(std::string_view text) {
    // The first file is valid and holds row 1, which lets the second file cause a duplicate across
    // files.
    folder.write("Group/Sample/1.jsonl", "{\"id\":1}\n");
    folder.write("Group/Sample/2.jsonl", text);
    Table<Row> sample{"Group/Sample"};
    const TestRows sampleRows(sample, {});
    try {
      loadRows(sample, {folder.path()});
    } catch (const Error& error) {
      const std::string_view found = error.what();
      // Only a path at the front of the message is cut off. Later mistakes keep theirs, and a
      // message that starts differently is returned whole.
      const std::string place = folder / "Group/Sample/2.jsonl" + ":";
      return std::string(found.starts_with(place) ? found.substr(place.size()) : found);
    }
    return "nothing";
  }
};

TEST_F(TableTest, SaysWhichLineIsWrongAndWhy) {
  EXPECT_EQ(problem("{\"id\":2}\n{\"id\":3,\"color\":1}\n"), "2: unknown field \"color\"");
  EXPECT_EQ(problem("{\"id\":2,\"colour\":\"Green\"}\n"), "1.colour: unknown code Green (valid: Red, Blue)");
  EXPECT_EQ(problem("{\"id\":\"2\"}\n"), "1.id: expected a number, not a text");
  EXPECT_EQ(problem("{\"colour\":\"Blue\"}\n"), "1: id is missing");
  EXPECT_EQ(problem("{\"id\":2}\n{\"id\":1}\n"),
            "2: row 1 already exists at " + folder / "Group/Sample/1.jsonl" + ":1");
  // Positions count characters, not bytes: thirteen characters precede the end of the text,
  // although the two Chinese ones take six bytes.
  EXPECT_EQ(problem("{\"id\":2}\n{\"id\":3,\"颜色\":"), "2: incomplete JSON at character 14");
  EXPECT_EQ(problem("{\"id\":2}{\"id\":3}\n"), "1: extra data at character 9");
  EXPECT_EQ(problem("{\"id\":2}\n\n"), "2: the line is empty: delete it");
  EXPECT_EQ(problem("\xEF\xBB\xBF{\"id\":2}\n"), "1: the file has a byte order mark: save it without one");
  constexpr const char* kOtherEncoding = "1: the file isn't in UTF-8: save it as UTF-8";
  EXPECT_EQ(problem("{\"\xD1\xD5\":2}\n{\"\xD1\xD5\":3}\n"), kOtherEncoding) << "GBK";
  // The length is explicit because the text contains zero bytes, and a plain literal would end at
  // the first.
  EXPECT_EQ(problem(std::string_view("{\0\"\0i\0d\0\n\0{\0\"\0", 14)), kOtherEncoding) << "UTF-16";
}

TEST_F(TableTest, RejectsIncompleteNumbers) {
  // Each mistake is compared as a prefix, which leaves the wording after "formula" open. Indexes
  // in messages count from 1, so prices[3] is the last of three.
  const struct {
    const char* fields;
    const char* mistake;
  } cases[] = {{R"("power":"lv*2","prices":[1,2,3],"range":{"min":24,"max":30})", "nothing"},
               {R"x("power":"math.flor(lv)")x", "1.power: formula"},
               {R"("power":"1,2*lv")", "1.power: formula"},
               {R"("prices":[1,2])", "1.prices: expected 3 entries"},
               {R"("range":{"min":24})", "1.range: a range needs min and max"},
               {R"("range":{"min":34,"max":30})", "1.range: min is above max"},
               {R"("prices":[1,2,-3])", "1.prices[3]: -3 is negative"},
               {R"("change":-3)", "nothing"}};
  for (const auto& [fields, mistake] : cases) {
    const std::string found = problem<FiguresRow>(fmt::format("{{\"id\":2,{}}}\n", fields));
    EXPECT_TRUE(found.starts_with(mistake)) << found;
  }
}

TEST_F(TableTest, ReportsAllMistakesAtOnce) {
  const std::string place = folder / "Group/Sample/2.jsonl" + ":";
  EXPECT_EQ(problem("{\"id\":\"2\"}\n{\"id\":3}\n{\"id\":4,\"class\":1,\"class\":2}\n"),
            "1.id: expected a number, not a text\n" + place + "3: duplicate field");
}

struct SourceRow {
  int id = 0;
  void complete() {
    if (id == 3) convert::wrongValue("three is a mistake");
  }
};
BOOST_DESCRIBE_STRUCT(SourceRow, (), (id))

struct MadeRow {
  int id = 0;
  static inline int made = 0;
  static void finish(std::vector<MadeRow>&) { ++made; }
};
BOOST_DESCRIBE_STRUCT(MadeRow, (), (id))

TEST_F(TableTest, GeneratesNothingFromInvalidTables) {
  Table<SourceRow> source{"Group/Source"};
  Table<MadeRow> made{"Group/Made"};
  const TestRows sourceRows(source, {});
  const TestRows madeRows(made, {});
  // Both tables form one list, because a mistake in Source must also keep finish from running for
  // Made.
  const Tables tables = listOf(source, made);
  folder.write("Group/Source/1.jsonl", "{\"id\":3}\n");
  EXPECT_THROW(loadNow(tables, {folder.path()}), Error);
  EXPECT_EQ(MadeRow::made, 0);
  folder.write("Group/Source/1.jsonl", "{\"id\":4}\n");
  loadNow(tables, {folder.path()});
  EXPECT_EQ(MadeRow::made, 1);
}

TEST_F(TableTest, RowsInheritFromTheirFamily) {
  // A family is a named set of defaults for rows that refer to it with like, also from subfolders.
  // It isn't a row itself, so the table ends up with 2 rows.
  folder.write("Group/Sample/families.jsonl", "{\"family\":\"blue ones\",\"colour\":\"Blue\",\"class\":7}\n");
  folder.write(
      "Group/Sample/deeper/1.jsonl",
      "{\"id\":11,\"like\":\"blue ones\"}\n{\"id\":12,\"like\":\"blue ones\",\"colour\":\"Red\",\"class\":null}\n");
  Table<SampleRow> sample{"Group/Sample"};
  const TestRows sampleRows(sample, {});
  loadRows(sample, {folder.path()});
  ASSERT_EQ(sample.size(), 2u);
  EXPECT_EQ(sample[11].colour, Colour::Blue);
  EXPECT_EQ(sample[11].class_, 7);
  EXPECT_EQ(sample[12].colour, Colour::Red);
  // The null in the line discards the inherited 7 and brings back the default of SampleRow.
  EXPECT_EQ(sample[12].class_, 3);

  EXPECT_EQ(problem("{\"id\":2,\"like\":\"red ones\"}\n"), "1: unknown family red ones");
  folder.write("Group/Sample/families.jsonl", "{\"family\":\"a\"}\n{\"family\":\"b\",\"like\":\"a\"}\n");
  EXPECT_THROW(loadRows(sample, {folder.path()}), Error);
}

struct Guard {
  int lv = 1;
  int count = 1;
};
BOOST_DESCRIBE_STRUCT(Guard, (), (lv, count))

struct CampRow {
  int id = 0;
  std::array<std::string, 2> names;
  std::map<int, int> prizes;
  Guard guard;
};
BOOST_DESCRIBE_STRUCT(CampRow, (), (id, names, prizes, guard))

TEST_F(TableTest, RowsReplaceInheritedPartsAsAWhole) {
  folder.write("Group/Camp/families.jsonl",
               R"({"family":"camp","names":["a","b"],"prizes":{"1":5},"guard":{"lv":9,"count":9}})" "\n");
  // Inheritance replaces whole fields and doesn't merge them. prizes loses the family's key 1, and
  // guard starts from its own defaults before lv is read, so count is 1 and not 9.
  folder.write("Group/Camp/1.jsonl",
               R"({"id":1,"like":"camp","names":["c"],"prizes":{"2":6},"guard":{"lv":7}})" "\n");
  Table<CampRow> camps{"Group/Camp"};
  const TestRows campRows(camps, {});
  loadRows(camps, {folder.path()});
  EXPECT_EQ(camps[1].names, (std::array<std::string, 2>{"c", ""}));
  EXPECT_EQ(camps[1].prizes, (std::map{std::pair(2, 6)}));
  EXPECT_EQ(camps[1].guard.lv, 7);
  EXPECT_EQ(camps[1].guard.count, 1);
}

struct ReferringRow {
  int id = 0;
  std::vector<Id<"Sample">> next;
  Id<"Sample"> before;

  /// Adds a row that repeats the mistakes of the last one.
  static void finish(std::vector<ReferringRow>& rows) {
    rows.push_back(rows.back());
    rows.back().id = 3;
  }
};
BOOST_DESCRIBE_STRUCT(ReferringRow, (), (id, next, before))

TEST_F(TableTest, ChecksReferences) {
  folder.write("Group/Referring/1.jsonl", "{\"id\":1,\"next\":[7],\"before\":-1}\n{\"id\":2,\"next\":[7,8]}\n");
  Table<ReferringRow> referring{"Group/Referring"};
  const TestRows referringRows(referring, {});
  const Tables tables = listOf(referring);
  Mistakes mistakes;
  // The load steps are called one by one so that checkReferences can get a callback that knows
  // only row 7 of Sample; no such table has to exist.
  tables[0]->open({folder / "Group/Referring/1.jsonl"}, mistakes);
  tables[0]->read(0, mistakes);
  tables[0]->close(mistakes);
  tables[0]->checkReferences(
      [](std::string_view table, const RowKey& key) { return table == "Sample" && key == RowKey(7); }, mistakes);
  // Only the 8 in row 2 is reported. The -1 in row 1 doesn't count as a missing row, and the copy
  // made by finish adds no second report.
  EXPECT_EQ(mistakes, Mistakes{folder / "Group/Referring/1.jsonl" + ":2.next: Sample has no row 8"});
}

TEST_F(TableTest, CombinesTheRowsOfAllFolders) {
  // A table that was never filled has size 0 but refuses lookups, which keeps a missing load apart
  // from a missing row.
  const Table<SampleRow> none{"Group/None"};
  EXPECT_THROW(none.find(1), Error);
  EXPECT_EQ(none.size(), 0u);

  folder.write("a/Group/Sample/9.jsonl", "{\"id\":7,\"class\":5}\n{\"id\":2}\n");
  folder.write("b/Group/Sample/1.jsonl", "{\"id\":5,\"colour\":\"Blue\"}\n");
  Table<SampleRow> sample{"Group/Sample"};
  const TestRows sampleRows(sample, {});
  loadRows(sample, {folder / "a", folder / "b"});
  EXPECT_EQ(sample[5].colour, Colour::Blue);
  EXPECT_EQ(sample[7].class_, 5);
  EXPECT_EQ(sample.find(3), nullptr);
  EXPECT_THROW(sample[3], Error);
  std::vector<int> ids;
  for (const SampleRow& row : sample) ids.push_back(row.id);
  EXPECT_EQ(ids, (std::vector{2, 5, 7}));

  Table<SampleRow> empty{"Group/Other"};
  const TestRows emptyRows(empty, {});
  // A folder without files for this table gives an empty table, whereas c, a folder that doesn't
  // exist, is an error.
  loadRows(empty, {folder / "a"});
  EXPECT_EQ(empty.size(), 0u);
  EXPECT_THROW(loadRows(empty, {folder / "c"}), Error);
}

TEST_F(TableTest, FindsRowsBySeveralFields) {
  Table<PlaceRow, &PlaceRow::tier, &PlaceRow::colour> place{"Group/Place"};
  const TestRows rows(place, {{2, Colour::Red, 20}, {1, Colour::Blue, 12}, {1, Colour::Red, 11}});
  // The extra parentheses keep the macro from splitting its argument at the comma inside the
  // braces.
  EXPECT_EQ((place[{1, Colour::Blue}].price), 12);
  EXPECT_EQ(place.find({2, Colour::Blue}), nullptr);
  EXPECT_EQ(place.begin()->price, 11);
  // The first part of the key alone selects a list of rows. A tier without rows gives an absent
  // value, not an empty list.
  EXPECT_EQ(json::write(TableAccess<decltype(place)>(place).toValue(2)), R"([{"colour":1,"price":20}])");
  EXPECT_TRUE(TableAccess<decltype(place)>(place).toValue(3).isAbsent());

  folder.write("Group/Place/1.jsonl", "{\"tier\":1}\n");
  EXPECT_THROW(loadRows(place, {folder.path()}), Error);
  Table<PlaceRow, &PlaceRow::tier> byTier{"Group/Place"};  // in which the colour is a code without a valid default
  const TestRows byTierRows(byTier, {});
  EXPECT_THROW(loadRows(byTier, {folder.path()}), Error);
}

TEST_F(TableTest, TestRowsRestoreTheTable) {
  Table<SampleRow> sample{"Group/Sample"};
  const TestRows<SampleRow> outer(sample, {{.id = 1}});
  {
    // The inner object replaces the content instead of adding to it, and its end brings back the
    // outer object's row 1.
    const TestRows<SampleRow> inner(sample, {{.id = 2}});
    EXPECT_EQ(sample.find(1), nullptr);
  }
  EXPECT_NE(sample.find(1), nullptr);
}

}  // namespace
}  // namespace kx::settings
