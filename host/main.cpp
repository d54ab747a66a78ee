#include "base/dumper.hpp"
#include "global/records.hpp"
#include "host/services.hpp"
#include "settings/any_table.hpp"

#include <fmt/format.h>

#include <cstring>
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
    if (record.name == name) found = record.show();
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

static int usage() {
  fmt::print(stderr,
             "kx dump TABLE [ID]   a design table, one of its rows, or a settings record\n"
             "kx texts             the displayed texts of the tables and settings, for the catalogue\n");
  return 2;
}

static int run(int argc, char** argv) {
  const std::string command = argc > 1 ? argv[1] : "";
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
