/*
 * Runs the dump and text listing commands against the real settings tables and compares what they
 * print. Output is captured around each call, so the checks see exactly what a user would see on
 * either stream.
 */
#include "host/commands/dump.hpp"

#include "config.hpp"
#include "host/commands/texts.hpp"
#include "settings/Item/Item.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <set>

namespace kx::host {
namespace {

TEST(Dump, ShowsTablesRowsAndRecords) {
  const struct {
    const char* name;
    std::optional<int> id;
    std::vector<const char*> shown;
    // Stays empty for the cases that succeed, which therefore also require that nothing is written
    // to stderr.
    const char* problem = "";
  } cases[] = {
      {"Vip", {}, {"return {\n    BuyEnergy"}},
      {"Npc", 3, {"return {\n    attrs", "id = 3"}},
      {"Kongfu", {}, {"\n    global = {\n        BaseKongfuId", "\n    settings = {\n        [1000]"}},
      {"Kongfu", 1000, {"return {\n    action", "id = 1000"}},
      {"AcupointServer", 2, {"id = 201"}},
      {"Npc", -1, {}, "Npc has no row -1.\n"},
      {"Vip", 3, {}, "Vip has no row 3.\n"},
      {"npcs", {}, {}, "Unknown table or record npcs. Did you mean one of: Needle, Npc\n"},
  };
  for (const auto& [name, id, shown, problem] : cases) {
    testing::internal::CaptureStdout();
    testing::internal::CaptureStderr();
    // A case without expected parts is one that must fail, so the empty list doubles as the
    // expected return value.
    EXPECT_EQ(dump(name, id), !shown.empty()) << name;
    const std::string text = testing::internal::GetCapturedStdout();
    EXPECT_EQ(testing::internal::GetCapturedStderr(), problem);
    for (const char* part : shown) EXPECT_NE(text.find(part), std::string::npos) << name << ": " << part;
  }
}

TEST(Dump, ListsTextsThatClientsTranslate) {
  std::set<std::string> shown;
  {
    const test::TestLayer layer;
    const config::Refusals& refusals = config::load(gameFile("common/scripts/config.json")).Result;
    // The set holds its own strings, so they remain usable after the layer ends with this block.
    shown = {refusals.ConnectionClose, refusals.ServerClose};
  }
  for (const settings::ItemRow& item : settings::Item)
    if (!item.source.empty()) shown.insert(item.source);
  testing::internal::CaptureStdout();
  printTexts();
  const std::string listed = testing::internal::GetCapturedStdout();
  // The closing quote and newline are part of the search, so a longer text that merely starts the
  // same doesn't count.
  for (const std::string& text : shown) EXPECT_NE(listed.find("msgid \"" + text + "\"\n"), std::string::npos) << text;
}

}  // namespace
}  // namespace kx::host
