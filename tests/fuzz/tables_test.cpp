#include "base/random.hpp"
#include "settings/any_table.hpp"
#include "support/test_folder.hpp"
#include "support/test_layer.hpp"

#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>
#include <fmt/ranges.h>
#include <gtest/gtest.h>

#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <regex>

/// Slips in the game's own rows: a field is misspelt, left out or below nothing, a line is cut short or gone. None
/// crashes the start; one that stops it is told with file, line and reason; and where the start goes on, no figure is
/// below nothing that can't be so. The environment variable KX_SLIPS asks for more of them: there are some 4,000.
namespace kx::settings {
namespace {

namespace json = boost::json;

enum class Slip { Misspelt, LeftOut, BelowNothing, Cut, Gone };

struct Damage {
  std::string file;
  std::size_t line = 0;  // from 0
  Slip slip{};
  std::string record;  // the pointer to the record in which the field stands
  std::string field;
};

std::vector<std::string> linesOf(const std::string& file) {
  std::vector<std::string> lines;
  std::ifstream stream(file);
  for (std::string line; std::getline(stream, line);) lines.push_back(line);
  return lines;
}

/// Hands on every field, at any depth, and the pointer to its record.
using TakeField = std::function<void(const std::string& record, const std::string& field, const json::value& value)>;
void eachField(const json::value& part, const std::string& place, const TakeField& take) {
  if (const json::array* list = part.if_array())
    for (std::size_t at = 0; at < list->size(); ++at) eachField((*list)[at], place + "/" + std::to_string(at), take);
  if (const json::object* record = part.if_object())
    for (const auto& [name, value] : *record) {
      take(place, name, value);
      eachField(value, place + "/" + std::string(name), take);
    }
}

std::size_t placeIn(std::size_t size, Random& random) {
  return static_cast<std::size_t>(random.between(0, static_cast<std::int64_t>(size) - 1));
}

/// Every slip once for each field of the file, in a line that chance chooses.
std::vector<Damage> damagesOf(const std::string& file, Random& random) {
  static const std::regex kPlace("/[0-9]+");
  const std::vector<std::string> lines = linesOf(file);
  std::map<std::pair<std::string, Slip>, std::vector<Damage>> fields;  // by their way through the row
  for (std::size_t line = 0; line < lines.size(); ++line)
    eachField(json::parse(lines[line]), "", [&](const auto& record, const auto& field, const json::value& value) {
      const std::string way = std::regex_replace(record, kPlace, "/") + "/" + field;
      for (const Slip slip : {Slip::Misspelt, Slip::LeftOut, Slip::BelowNothing})
        if (slip != Slip::BelowNothing || value.is_number())
          fields[{way, slip}].push_back({file, line, slip, record, field});
    });
  std::vector<Damage> damages;
  for (const auto& [way, places] : fields) damages.push_back(places[placeIn(places.size(), random)]);
  for (const Slip slip : {Slip::Cut, Slip::Gone})
    damages.push_back({file, placeIn(lines.size(), random), slip, {}, {}});
  return damages;
}

std::string damaged(const std::string& line, const Damage& damage) {
  if (damage.slip == Slip::Cut) return line.substr(0, line.size() / 2);
  json::value row = json::parse(line);
  json::object& record = (damage.record.empty() ? row : row.at_pointer(damage.record)).as_object();
  json::value value = record.at(damage.field);
  if (damage.slip == Slip::BelowNothing) {
    record[damage.field] = -5;
  } else {
    record.erase(damage.field);
    if (damage.slip == Slip::Misspelt) record[damage.field + "s"] = value;
  }
  return json::serialize(row);
}

/// The fields that hold a number below 0: "Item.price".
std::set<std::string> fieldsBelowNothing() {
  std::set<std::string> found;
  const std::function<void(const Value&, const std::string&)> look = [&](const Value& value, const std::string& place) {
    if (value.number() && *value.number() < 0) found.insert(place);
    if (value.record())
      for (const auto& [key, part] : *value.record()) look(part, key.text() ? place + "." + *key.text() : place);
  };
  for (const auto& table : tables()) look(table->toValue(), std::string(table->name()));
  return found;
}

constexpr const char* kCrash = "it crashes";

struct Slips : testing::Test {
  test::TestLayer layer;
  const test::TestFolder folder;
  const std::vector<std::string> folders{folder / "common", folder / "host"};
  const std::set<std::string> usual = fieldsBelowNothing();

  void SetUp() override {
    constexpr auto whole = std::filesystem::copy_options::recursive;
    std::filesystem::copy(host::gameFile("common/scripts/settings/"), folders[0], whole);
    std::filesystem::copy(host::gameFile("host/settings/"), folders[1], whole);
  }

  /// What the start says, in a process of its own: nothing where it goes on.
  std::string start() {
    int ends[2];
    if (pipe(ends) != 0) throw Error("no pipe");
    const pid_t child = fork();
    if (child == 0) {
      std::string said;
      try {
        loadNow(tables(), folders);
        for (const std::string& field : fieldsBelowNothing())
          if (!usual.contains(field)) said += field + " is below nothing";
      } catch (const Error& error) {
        said = error.what();
      }
      const bool isWritten = ::write(ends[1], said.data(), said.size()) == std::ssize(said);
      _exit(isWritten ? 0 : 1);
    }
    close(ends[1]);
    std::string said;
    char part[4096];
    for (ssize_t size; (size = ::read(ends[0], part, sizeof part)) > 0;)
      said.append(part, static_cast<std::size_t>(size));
    close(ends[0]);
    int status = 0;
    waitpid(child, &status, 0);
    return status == 0 ? said : kCrash;
  }

  /// What the start says of the damage.
  std::string startWith(const Damage& damage) {
    std::vector<std::string> lines = linesOf(damage.file);
    const std::string whole = fmt::format("{}\n", fmt::join(lines, "\n"));
    const auto line = lines.begin() + static_cast<std::ptrdiff_t>(damage.line);
    if (damage.slip == Slip::Gone)
      lines.erase(line);
    else
      *line = damaged(*line, damage);
    std::ofstream(damage.file) << fmt::format("{}\n", fmt::join(lines, "\n"));
    const std::string said = start();
    std::ofstream(damage.file) << whole;
    return said;
  }
};

/// What is left out can have a usual value, some numbers can be less than nothing, and not every row is missed.
bool canGoOn(Slip slip) { return slip != Slip::Misspelt && slip != Slip::Cut; }

/// File, line and what is wrong there. Where a row is gone, it can be its name instead.
bool isReason(const std::string& said, Slip slip) {
  static const std::regex kPlaced("/.*[.]jsonl:[0-9]+[.:](.|\n)*");
  return slip == Slip::Gone ? said != kCrash : std::regex_match(said, kPlaced);
}

int slips() {
  const char* wanted = std::getenv("KX_SLIPS");
  return wanted == nullptr ? 20 : std::atoi(wanted);
}

TEST_F(Slips, StopTheStartWithFileLineAndReason) {
  ASSERT_EQ(start(), "");
  std::set<std::string> files;
  for (const std::string& path : folders)
    for (const auto& file : std::filesystem::recursive_directory_iterator(path))
      if (file.path().extension() == ".jsonl") files.insert(file.path());
  Random random(1);
  std::vector<Damage> damages;
  for (const std::string& file : files) std::ranges::move(damagesOf(file, random), std::back_inserter(damages));
  for (int slip = 0; slip < slips() && !damages.empty(); ++slip) {
    std::swap(damages[placeIn(damages.size(), random)], damages.back());
    const Damage& damage = damages.back();
    const std::string said = startWith(damage);
    EXPECT_TRUE(said.empty() ? canGoOn(damage.slip) : isReason(said, damage.slip))
        << fmt::format("{}:{}{}/{}: ", damage.file, damage.line + 1, damage.record, damage.field) << said;
    damages.pop_back();
  }
}

}  // namespace
}  // namespace kx::settings
