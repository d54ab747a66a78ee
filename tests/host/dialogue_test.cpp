/*
 * Checks the text dialogue() builds from Drama rows, where names are padded to one width and
 * placeholders become the player's name or a Mark address fitting sex and sect.
 */
#include "host/commands/dialogue.hpp"

#include "settings/Story/Drama.hpp"
#include "settings/Story/Mark.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::host {
namespace {

Text shown(std::string text) {
  Text made;
  made.shown = std::move(text);
  return made;
}

settings::DramaRow line(int number, const char* name, const char* content, std::vector<std::string> param = {}) {
  settings::DramaRow row;
  row.id = row.segment = 1;
  row.line = number;
  row.name = shown(name);
  row.content = shown(content);
  row.param = std::move(param);
  return row;
}

TEST(Dialogue, AddressesThePlayerBySexAndSect) {
  test::TestLayer layer;
  settings::MarkRow address{.id = 2}, sect{.id = 3};
  address.address[1] = {shown("少侠"), shown("女侠")};
  sect.sect[2][3] = {shown("道长"), shown("道姑")};
  const settings::TestRows marks(settings::Mark, {address, sect});
  // The param "2;2" selects Mark row 2 and its address[1], so the second number counts from one.
  // The player's name contains %s itself and must come out unchanged, not be filled as another
  // placeholder.
  const settings::TestRows lines(settings::Drama, {line(1, "狼", "呜——"), line(2, "", "叫%s，%s，%s。", {"1", "2;2", "3;3"}),
                                         line(3, "", "再来。")});
  EXPECT_EQ(dialogue(1, 1, {"段%s", 4, egame::Female}, false),
            "  狼  呜——\n"
            "段%s  叫段%s，女侠，道姑。\n"
            "      再来。\n");
  // No row has segment 2, which gives empty text.
  EXPECT_EQ(dialogue(1, 2, {"段%s", 4, egame::Female}, false), "");
}

}  // namespace
}  // namespace kx::host
