/*
 * Collects translatable texts by running the code that looks them up, with a catalogue that notes
 * each request. `printTexts` gathers them, then starts a server and a client as a test, and only
 * then writes to stdout, so an exception on the way leaves no partial template.
 */
#include "host/commands/texts.hpp"

#include "config.hpp"
#include "global/records.hpp"
#include "host/client/client.hpp"
#include "host/server/server.hpp"
#include "settings/Item/Item.hpp"

#include <fmt/core.h>

#include <set>

namespace kx::host {

namespace {

/// What would stop a start, and why.
class Problems : public platform::Logger {
  void log(Level level, std::string_view, std::string_view text) override {
    if (level == Level::Warning || level == Level::Error) fmt::print(stderr, "{}\n", text);
  }
  std::string callStack() override { return {}; }
};

/// Records every text that is looked up.
class TextCollector : public platform::Catalogue {
 public:
  using Texts = std::set<std::string, std::less<>>;
  explicit TextCollector(Texts& texts) : mTexts(texts) {}

  void parse(const std::string&) override {}
  std::string tr(std::string_view text) override {
    // An empty msgid marks the header of a gettext file, so an empty text must not become an
    // entry.
    if (!text.empty()) mTexts.emplace(text);
    return std::string(text);
  }
  void shutdown() override {}

 private:
  Texts& mTexts;
};

}  // namespace

static std::string literalOf(std::string_view text) {
  std::string literal;
  for (const char c : text) {
    // The text `a"b\` becomes `a\"b\\`. A line break becomes a backslash and an `n`, which keeps
    // the entry on one line.
    if (c == '"' || c == '\\') literal += '\\';
    literal += c == '\n' ? "\\n" : std::string(1, c);
  }
  return literal;
}

static TextCollector::Texts collectTexts() {
  // Declared before `services`, whose catalogue refers to it, so that it outlives the collector.
  TextCollector::Texts texts;
  HostServices services;
  services.catalogue = std::make_unique<TextCollector>(texts);
  const Layer layer(services.services());
  loadTables();
  for (const settings::ItemRow& item : settings::Item) {  // clients translate what the table stores as written
    tr(item.name);
    tr(item.source);
  }
  const config::Refusals& refusals = config::load(gameFile("common/scripts/config.json")).Result;
  for (const std::string& refusal : {refusals.ConnectionClose, refusals.ServerClose}) tr(refusal);
  // The result is dropped: the call is made for the texts it looks up.
  for (const global::SettingsRecord& record : global::records()) record.show();
  return texts;
}

/// An error for what stops a server or a client.
static void tryStart() {
  Problems problems;
  const auto channel = std::make_shared<ChannelService>();
  const Server server(*channel, problems, {.threads = 1});
  const Client client(server.port(), channel, problems, [](const std::string&) {});
}

void printTexts() {
  const TextCollector::Texts texts = collectTexts();  // first: tables look their texts up once, when they load
  tryStart();
  fmt::print("msgid \"\"\nmsgstr \"Content-Type: text/plain; charset=UTF-8\\n\"\n");
  // The set has sorted the texts and dropped duplicates, so the output doesn't depend on the order
  // of the lookups.
  for (const std::string& text : texts) fmt::print("\nmsgid \"{}\"\nmsgstr \"\"\n", literalOf(text));
}

}  // namespace kx::host
