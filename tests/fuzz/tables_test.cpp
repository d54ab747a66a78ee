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

/// Typical mistakes in the game's own rows: a field is misspelt, missing or negative, a line is truncated or missing.
/// None may crash the start, every error must name file, line and reason, and a start that succeeds must not contain
/// unexpected negative numbers. The environment variable KX_SLIPS sets their number; there are some 4,000.
namespace kx::settings {
namespace {

namespace json = boost::json;

enum class Slip { Misspelt, FieldMissing, Negative, Truncated, LineMissing };

struct Damage {
  std::string file;
  std::size_t line = 0;  // from 0
  Slip slip{};
  std::string record;  // the JSON pointer of the record that contains the field
  std::string field;
};

std::vector<std::string> linesOf(const std::string& file) {
  std::vector<std::string> lines;
  std::ifstream stream(file);
  for (std::string line; std::getline(stream, line);) lines.push_back(line);
  return lines;
}

/// Calls `take` for every field, at any depth, with the JSON pointer of its record.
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

/// Each mistake once per field of the file, in a random line.
std::vector<Damage> damagesOf(const std::string& file, Random& random) {
  static const std::regex kPlace("/[0-9]+");
  const std::vector<std::string> lines = linesOf(file);
  std::map<std::pair<std::string, Slip>, std::vector<Damage>> fields;  // by path, without list positions
  for (std::size_t line = 0; line < lines.size(); ++line)
    eachField(json::parse(lines[line]), "", [&](const auto& record, const auto& field, const json::value& value) {
      const std::string way = std::regex_replace(record, kPlace, "/") + "/" + field;
      for (const Slip slip : {Slip::Misspelt, Slip::FieldMissing, Slip::Negative})
        if (slip != Slip::Negative || value.is_number())
          fields[{way, slip}].push_back({file, line, slip, record, field});
    });
  std::vector<Damage> damages;
  for (const auto& [way, places] : fields) damages.push_back(places[placeIn(places.size(), random)]);
  for (const Slip slip : {Slip::Truncated, Slip::LineMissing})
    damages.push_back({file, placeIn(lines.size(), random), slip, {}, {}});
  return damages;
}

std::string damaged(const std::string& line, const Damage& damage) {
  if (damage.slip == Slip::Truncated) return line.substr(0, line.size() / 2);
  json::value row = json::parse(line);
  json::object& record = (damage.record.empty() ? row : row.at_pointer(damage.record)).as_object();
  json::value value = record.at(damage.field);
  if (damage.slip == Slip::Negative) {
    record[damage.field] = -5;
  } else {
    record.erase(damage.field);
    if (damage.slip == Slip::Misspelt) record[damage.field + "s"] = value;
  }
  return json::serialize(row);
}

/// The fields with a negative number: "Item.price".
std::set<std::string> negativeFields() {
  std::set<std::string> found;
  const std::function<void(const Value&, const std::string&)> look = [&](const Value& value, const std::string& place) {
    if (value.number() && *value.number() < 0) found.insert(place);
    if (value.record())
      for (const auto& [key, part] : *value.record()) look(part, key.text() ? place + "." + *key.text() : place);
  };
  for (const auto& table : tables()) look(table->toValue(), std::string(table->name()));
  return found;
}

constexpr const char* kCrash = "crash";

struct Slips : testing::Test {
  test::TestLayer layer;
  const test::TestFolder folder;
  const std::vector<std::string> folders{folder / "common", folder / "host"};
  const std::set<std::string> canBeNegative = negativeFields();

  void SetUp() override {
    constexpr auto whole = std::filesystem::copy_options::recursive;
    std::filesystem::copy(host::gameFile("common/scripts/settings/"), folders[0], whole);
    std::filesystem::copy(host::gameFile("host/settings/"), folders[1], whole);
  }

  /// Starts in a separate process. Returns the error, or an empty text on success.
  std::string start() {
    int ends[2];
    if (pipe(ends) != 0) throw Error("no pipe");
    const pid_t child = fork();
    if (child == 0) {
      std::string said;
      try {
        loadNow(tables(), folders);
        for (const std::string& field : negativeFields())
          if (!canBeNegative.contains(field)) said += field + " is negative";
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

  /// Starts with the damage, and then repairs the file.
  std::string startWith(const Damage& damage) {
    std::vector<std::string> lines = linesOf(damage.file);
    const std::string whole = fmt::format("{}\n", fmt::join(lines, "\n"));
    const auto line = lines.begin() + static_cast<std::ptrdiff_t>(damage.line);
    if (damage.slip == Slip::LineMissing)
      lines.erase(line);
    else
      *line = damaged(*line, damage);
    std::ofstream(damage.file) << fmt::format("{}\n", fmt::join(lines, "\n"));
    const std::string said = start();
    std::ofstream(damage.file) << whole;
    return said;
  }
};

/// A missing field can have a default, some numbers can be negative, and not every row is referenced.
bool canSucceed(Slip slip) { return slip != Slip::Misspelt && slip != Slip::Truncated; }

/// Whether an error contains file, line and reason. If a row is missing, its name is enough.
bool isReason(const std::string& said, Slip slip) {
  static const std::regex kPlaced("(/.*[.]jsonl:[0-9]+[.:]|.* has no row )(.|\n)*");
  return slip == Slip::LineMissing ? said != kCrash : std::regex_match(said, kPlaced);
}

int slips() {
  const char* wanted = std::getenv("KX_SLIPS");
  return wanted == nullptr ? 20 : std::atoi(wanted);
}

TEST_F(Slips, AreReportedWithFileLineAndReason) {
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
    EXPECT_TRUE(said.empty() ? canSucceed(damage.slip) : isReason(said, damage.slip))
        << fmt::format("{}:{}{}/{}: ", damage.file, damage.line + 1, damage.record, damage.field) << said;
    damages.pop_back();
  }
}

}  // namespace
}  // namespace kx::settings
