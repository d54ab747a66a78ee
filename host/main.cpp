#include "base/dumper.hpp"
#include "global/records.hpp"
#include "host/play.hpp"
#include "host/services.hpp"
#include "settings/any_table.hpp"

#include <fmt/format.h>

#include <charconv>
#include <cstring>
#include <random>
#include <set>

namespace kx::host {

/// Prints a design table, one of its rows, or a settings record.
static int dumpTable(const std::string& name, const char* id) {
  HostServices services;
  Layer layer(services.services());
  settings::load(kTableFolders);
  Value found;
  if (const settings::AnyTable* table = settings::findTable(name))
    found = table->toValue(id == nullptr ? std::optional<int>() : std::atoi(id));
  for (const global::SettingsRecord& record : global::kRecords)
    if (id == nullptr && record.name == name) found = record.show();
  if (found.record() == nullptr) {
    fmt::print(stderr, "There is no {}{}{}.\n", name, id ? " " : "", id ? id : "");
    return 1;
  }
  fmt::print("{}", dumper::dump(*found.record()));
  return 0;
}

/// Keeps every text that is looked up.
class TextCollector : public platform::Catalogue {
 public:
  std::set<std::string, std::less<>> texts;

  void parse(const std::string&) override {}
  std::string tr(std::string_view text) override {
    if (!text.empty()) texts.emplace(text);
    return std::string(text);
  }
  void shutdown() override {}
};

/// Prints the displayed texts of the tables and settings as a gettext template.
static int printTexts() {
  HostServices services;
  auto* collector = new TextCollector;
  services.catalogue.reset(collector);
  Layer layer(services.services());
  settings::load(kTableFolders);
  for (const global::SettingsRecord& record : global::kRecords) record.show();
  fmt::print("msgid \"\"\nmsgstr \"Content-Type: text/plain; charset=UTF-8\\n\"\n");
  for (const std::string& text : collector->texts) {
    std::string literal;
    for (const char c : text) {
      if (c == '"' || c == '\\') literal += '\\';
      literal += c == '\n' ? "\\n" : std::string(1, c);
    }
    fmt::print("\nmsgid \"{}\"\nmsgstr \"\"\n", literal);
  }
  return 0;
}

template <class Number>
static bool read(const char* text, Number& number) {
  const char* end = text + std::strlen(text);
  return std::from_chars(text, end, number).ptr == end && text != end;
}

static int play(int argc, char** argv) {
  if (argc == 2) {
    playTour();
    return 0;
  }
  int level = 0;
  std::uint64_t seed = std::random_device()() % 10'000;
  if (read(argv[2], level) && (argc == 3 || read(argv[3], seed)) && playLevel(level, seed)) return 0;
  fmt::print(stderr, "kx play LEVEL [SEED]: the levels are 1 to 15, a seed is a whole number.\n");
  return 2;
}

static int usage() {
  fmt::print(stderr,
             "kx play              a server, a client and a battle, on this machine\n"
             "kx play LEVEL [SEED] a battle of the story, 1 to 15; a seed gives the same battle each time\n"
             "kx dump TABLE [ID]   a design table, one of its rows, or a settings record\n"
             "kx texts             the displayed texts of the tables and settings, for the catalogue\n");
  return 2;
}

static int run(int argc, char** argv) {
  const std::string command = argc > 1 ? argv[1] : "";
  if (command == "play" && argc <= 4) return play(argc, argv);
  if (command == "dump" && (argc == 3 || argc == 4)) return dumpTable(argv[2], argv[3]);
  if (command == "texts" && argc == 2) return printTexts();
  return usage();
}

}  // namespace kx::host

int main(int argc, char** argv) {
  try {
    return kx::host::run(argc, argv);
  } catch (const std::exception& error) {
    fmt::print(stderr, "{}\n", error.what());
    return 1;
  }
}
