#include "host/commands/dump.hpp"

#include "base/dumper.hpp"
#include "config.hpp"
#include "global/records.hpp"
#include "host/client/client.hpp"
#include "host/server/server.hpp"
#include "settings/Item/Item.hpp"
#include "settings/any_table.hpp"

#include <boost/algorithm/string/trim.hpp>
#include <fmt/ranges.h>

#include <algorithm>
#include <cctype>
#include <set>

namespace kx::host {

static std::set<std::string_view> names() {
  std::set<std::string_view> all;
  for (const auto& table : settings::tables()) all.insert(table->name());
  for (const global::SettingsRecord& record : global::records()) all.insert(record.name);
  return all;
}

void printNames() { fmt::print("{}\n", fmt::join(names(), "\n")); }

/// If a table and a settings record have the same name, the result contains both, under their namespaces.
static Value find(const std::string& name, std::optional<int> id) {
  const settings::AnyTable* table = settings::findTable(name);
  const Value rows = table == nullptr ? Value() : table->toValue(id);
  const auto settings = std::ranges::find(global::records(), name, &global::SettingsRecord::name);
  if (id || settings == global::records().end()) return rows;
  return table == nullptr ? settings->show() : record({{"global", settings->show()}, {"settings", rows}});
}

/// Suggestions for a mistyped name: names with the same initial, or else all.
static std::set<std::string_view> namesLike(const std::string& name) {
  std::set<std::string_view> like = names();
  std::erase_if(like, [&](std::string_view known) { return known[0] != std::toupper(name[0]); });
  return like.empty() ? names() : like;
}

bool dump(const std::string& name, std::optional<int> id) {
  const HostServices services;
  const Layer layer(services.services());
  loadTables();
  const Value found = find(name, id);
  if (found.record() != nullptr)
    fmt::print("{}\n", boost::trim_right_copy(dumper::dump(*found.record())));
  else if (names().contains(name))
    fmt::print(stderr, "{} has no row {}.\n", name, *id);
  else
    fmt::print(stderr, "Unknown table or record {}. Did you mean one of: {}\n", name, fmt::join(namesLike(name), ", "));
  return found.record() != nullptr;
}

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
    if (c == '"' || c == '\\') literal += '\\';
    literal += c == '\n' ? "\\n" : std::string(1, c);
  }
  return literal;
}

static TextCollector::Texts collectTexts() {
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
  for (const std::string& text : texts) fmt::print("\nmsgid \"{}\"\nmsgstr \"\"\n", literalOf(text));
}

}  // namespace kx::host
