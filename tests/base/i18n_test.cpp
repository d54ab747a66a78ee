#include "base/i18n.hpp"

#include "base/log.hpp"
#include "base/tick_mgr.hpp"
#include "host/network/messages.hpp"
#include "support/test_folder.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <chrono>
#include <map>
#include <thread>

namespace kx {
namespace {

class Catalogue : public platform::Catalogue {
 public:
  std::map<std::string, std::string, std::less<>> texts;
  int parsed = 0;

  void parse(const std::string&) override { ++parsed; }
  std::string tr(std::string_view text) override {
    const auto found = texts.find(text);
    return found == texts.end() ? std::string(text) : found->second;
  }
  void shutdown() override { texts.clear(); }
};

TEST(Tr, TranslatesFirstAndFormatsThen) {
  Catalogue catalogue;
  catalogue.texts = {{"%d 个铜钱", "%d 個銅錢"}, {"钱 %s", "錢"}, {"%s 欠 %s", "欠 %s"},
                     {"%s", "%d"}, {"50%", "五成"}, {"", "its header"}};
  test::TestLayer layer(1, &catalogue);
  EXPECT_EQ(catalogue.parsed, 0);
  EXPECT_EQ(tr("%d 个铜钱", 3), "3 個銅錢");
  EXPECT_EQ(tr("50%"), "五成");
  EXPECT_EQ(tr("100%"), "100%");
  EXPECT_EQ(tr("钱 %s", "x"), "钱 x") << "a translation without the placeholder is no use";
  EXPECT_EQ(tr("%s 欠 %s", "x", "y"), "x 欠 y");
  EXPECT_EQ(tr("%s", "x"), "x");
  EXPECT_TRUE(Text("").empty());
  EXPECT_EQ(catalogue.parsed, 1);
  i18n::disable();
  EXPECT_EQ(tr("x"), "x");
  EXPECT_EQ(catalogue.parsed, 2);
}

TEST(Tr, ReadsNoCatalogueOnceDisabled) {
  Catalogue catalogue;
  test::TestLayer layer(1, &catalogue);
  i18n::disable(true);
  tr("x");
  i18n::followReload();
  tr("x");
  EXPECT_EQ(catalogue.parsed, 0);
}

TEST(Log, FormatsOnlyWhatStandsInTheCode) {
  test::TestLayer layer;
  const std::string outside = "%s%n 100%%";
  log::info("100%%");
  log::warn(outside);
  log::error("%s!", outside);
  log::info("%d%% of %s: %s and %05.1f", 5, 951111201, 0.5, 2.25);
  ASSERT_EQ(layer.lines.size(), 4u);
  EXPECT_EQ(layer.lines[0].text, "100%");
  EXPECT_EQ(layer.lines[1].text, outside);
  EXPECT_EQ(layer.lines[2].text, outside + "!\n(call stack)");
  EXPECT_EQ(layer.lines[2].channel, "SCRIPT");
  EXPECT_EQ(layer.lines[3].text, "5% of 951111201: 0.5 and 002.2");
}

TEST(Log, LimitsEachKindOfLineSeparately) {
  test::TestLayer layer;
  for (int line = 0; line < 1000; ++line) log::warn(tr("Can't open file: %s", line));
  log::warn(tr("Can't close file: %s", 1));
  EXPECT_LT(layer.count("open"), 1000);
  EXPECT_TRUE(layer.logged("Can't close file: 1"));
}

TEST(Log, AFrequentErrorDoesntHideARareOneOfTheSameFormat) {
  test::TestLayer layer;
  const auto failing = [](const char* problem) { return [=]() -> bool { throw Error(problem); }; };
  tick_mgr::register_({}, 1, tick_mgr::Routine(failing("a frequent timer")));
  tick_mgr::register_({}, 500, tick_mgr::Routine(failing("a rare timer")));
  for (double time = 1; time <= 500; ++time) tick_mgr::process(1, time);
  msghandler::CMsgHandler handler;
  for (const char* name : {"frequent", "rare"})
    handler.registerMsgRoutine(name, [fail = failing(name)](Object&, const Value&) -> Value { return fail(); });
  for (int time = 1; time <= 500; ++time) host::handleMessage(handler, handler, "frequent", {});
  host::handleMessage(handler, handler, "rare", {});
  for (const char* kind : {"a frequent timer", "：frequent"}) EXPECT_LT(layer.count(kind), 300);
  for (const char* kind : {"a rare timer", "：rare"}) EXPECT_EQ(layer.count(kind), 1) << kind;
}

/// A player who causes errors all day can't fill the disk, but still shows up in the log.
TEST(Log, LimitsAFloodToOneLinePerSecond) {
  test::TestLayer layer;
  const auto flood = [] {
    for (int line = 0; line < 1000; ++line) log::error("no such row: %d", line);
  };
  flood();
  EXPECT_TRUE(layer.logged("no such row: 0\n(call stack)"));
  EXPECT_TRUE(layer.logged("no such row: 1")) << "short bursts aren't limited";
  EXPECT_EQ(layer.count("from now on, only one line per second is written: no such row: %d"), 1);
  layer.lines.clear();
  std::this_thread::sleep_for(std::chrono::seconds(2));
  flood();
  EXPECT_EQ(layer.count("from now on"), 0) << "the flood has gone on";
  EXPECT_TRUE(layer.logged("no such row: 0\n(call stack)"));
  EXPECT_TRUE(layer.logged("more lines were suppressed: no such row: %d"));
  EXPECT_LE(layer.count("no such row"), 6) << "that took a second or two";
}

/// A catalogue is a file that anybody may have written: whatever is in it, reading it ends.
TEST(GettextCatalogue, SurvivesEveryFile) {
  const test::TestFolder folder;
  const auto catalogue = host::makeCatalogue();
  const std::string bytes(
      "\xde\x12\x04\x95\0\0\0\0\x02\0\0\0\x1c\0\0\0\x24\0\0\0\0\0\0\0\0\0\0\0"
      "\x01\0\0\0\x2c\0\0\0\x01\0\0\0\x2e\0\0\0a\0b\0",
      48);
  const auto parse = [&](std::string_view content) {
    folder.write("texts.mo", content);
    catalogue->parse(folder / "texts.mo");
  };
  parse(bytes);
  EXPECT_EQ(catalogue->tr("a"), "b");
  for (std::size_t at = 0; at < bytes.size(); ++at)
    for (const char change : {'\0', '\x7f', '\xff'}) {
      std::string changed = bytes;
      changed[at] = change;
      parse(changed.substr(0, at % 5 == 0 ? at : bytes.size()));
      catalogue->tr("a");
    }
}

}  // namespace
}  // namespace kx
