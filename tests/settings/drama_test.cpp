/*
 * Loads lines of a story from a test folder and checks the errors that the table reports, then
 * checks that the texts of marks use the names of the sects. The function problem does the loading
 * and returns the text of the error, or "nothing" if the lines are accepted. The function saying
 * supplies the keys of a single line, so a case only writes the fields that matter.
 */
#include "settings/Story/Drama.hpp"

#include "settings/Player/MenPai.hpp"
#include "settings/Story/Mark.hpp"
#include "settings/any_table.hpp"
#include "support/test_folder.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::settings {
namespace {

/// A catalogue whose translations lack the placeholders.
class WithoutPlaceholders : public platform::Catalogue {
  void parse(const std::string&) override {}
  // Cuts a text before its first %, so "你好，%s" becomes "你好，". A text without one stays whole,
  // because substr accepts npos as a length.
  std::string tr(std::string_view text) override { return std::string(text.substr(0, text.find('%'))); }
  void shutdown() override {}
};

/// The error that these lines of the story cause.
std::string problem(std::string_view rows) {
  const test::TestFolder folder;
  folder.write("Story/Drama/1.jsonl", rows);
  // A table of its own keeps these lines apart from the global Drama. Its path must match the
  // folder written above, or the lines would not be read.
  Table<DramaRow, &DramaRow::id, &DramaRow::segment, &DramaRow::line> drama{"Story/Drama"};
  const TestRows dramaRows(drama, {});
  try {
    loadNow(listOf(drama), {folder.path()});
  } catch (const Error& error) {
    return error.what();
  }
  return "nothing";
}

std::string saying(std::string_view fields) {
  return fmt::format("{{\"id\":1,\"segment\":1,\"line\":1,{}}}\n", fields);
}

TEST(Drama, SaysWhatIsWrongWithALine) {
  const test::TestLayer layer;
  EXPECT_EQ(problem(saying(R"("name":"狼","image":"005","content":"%s，%s","param":["2;5","1"])")), "nothing");
  const struct {
    const char* fields;
    const char* reason;
  } cases[] = {{R"("content":"")", "content is missing"},
               {R"("content":"%s")", "param needs an entry for each placeholder"},
               {R"("content":"走","param":["1"])", "param needs an entry for each placeholder"},
               {R"("content":"%d","param":["1"])", "a % can only be part of %s"},
               {R"("content":"%s","param":["2;6"])", "unknown token 2;6"},
               {R"("content":"%s","param":["1;1"])", "unknown token 1;1"},
               {R"("content":"走","image":"005")", "name is missing"},
               {R"("content":"走","name":"狼","image":"5")", "three digits"},
               {R"("content":"走","pos":3)", "pos must be 1 or 2"}};
  for (const auto& [fields, reason] : cases)
    EXPECT_NE(problem(saying(fields)).find(reason), std::string::npos) << fields;
}

TEST(Drama, ATranslationNeedsThePlaceholdersToo) {
  // The line itself is right: one placeholder and one token. Only its translation has lost the %s,
  // so an error here shows that translations are checked too.
  WithoutPlaceholders catalogue;
  const test::TestLayer layer(1, &catalogue);
  EXPECT_NE(problem(saying(R"("content":"你好，%s","param":["1"])")).find("param needs an entry for each placeholder"),
            std::string::npos);
}

TEST(Drama, LinesAreConsecutiveAndThePlayerStaysOnOneSide) {
  const test::TestLayer layer;
  const auto line = [](int segment, int at, int pos) {
    return fmt::format("{{\"id\":7,\"segment\":{},\"line\":{},\"pos\":{},\"content\":\"走\"}}\n", segment, at, pos);
  };
  // The player may change sides with a new segment, but not within one.
  EXPECT_EQ(problem(line(1, 1, 1) + line(1, 2, 1) + line(2, 1, 2)), "nothing");
  EXPECT_NE(problem(line(1, 1, 1) + line(1, 3, 1)).find("the line before this one is missing"), std::string::npos);
  // A story must begin with segment 1, so a lone segment 2 counts as a missing line.
  EXPECT_NE(problem(line(2, 1, 1)).find("the line before this one is missing"), std::string::npos);
  EXPECT_NE(problem(line(1, 1, 1) + line(1, 2, 2)).find("the player's pos must stay the same"), std::string::npos);
}

TEST(Mark, UsesTheNamesOfTheSects) {
  constexpr std::size_t kName = 0, kHonorific = 2, kHumble = 3, kHead = 4;
  const auto& sect = Mark[3].sect;
  for (const MenPaiRow& menPai : MenPai) {
    // Ids of sects begin at 1, positions in the lists at 0.
    const auto at = static_cast<std::size_t>(menPai.id - 1);
    EXPECT_EQ(sect[kName][at][1].shown, menPai.name.shown);
    EXPECT_TRUE(menPai.bossName.shown.ends_with(" · " + sect[kHead][at][0].shown));
  }
  EXPECT_EQ(toValue(Mark[2]).record()->count(), std::ssize(Mark[2].address));
  EXPECT_EQ(toValue(Mark[3]).record()->count(), std::ssize(sect));
  EXPECT_EQ(sect[kHonorific][0][0].shown, sect[kHonorific][6][1].shown);
  EXPECT_EQ(sect[kHumble][4][0].shown, sect[kHumble][4][1].shown);
  EXPECT_NE(sect[kHumble][1][0].shown, sect[kHumble][1][1].shown);
}

}  // namespace
}  // namespace kx::settings
