/*
 * Loads tables from files with one JSON object per line and checks them. `open` reads the families
 * and notes the other files, `read` turns the lines of a file into rows, and `close` gathers,
 * completes, sorts and checks these before it fills the table. `checkReferences` needs the filled
 * tables and still uses the sources to say where a mistake is, so `clearSources` comes last.
 * Mistakes are collected instead of thrown, which lets one run report many of them.
 */
#include "settings/any_table.hpp"

#include "base/text.hpp"
#include "settings/placeholders.hpp"

#include <boost/json/monotonic_resource.hpp>
#include <boost/json/stream_parser.hpp>
#include <fmt/core.h>

#include <fstream>
#include <ranges>

namespace kx::settings {

/// Keys of a line that aren't fields of its row: the name of the family that it defines, or that its row inherits from.
constexpr std::string_view kFamily = "family";
constexpr std::string_view kLike = "like";

// Exceptions other than these two kinds pass through to the caller. An out_of_range, as from a
// failed `at`, is taken for a reference to a missing row.
void keepMistake(Mistakes& mistakes, const std::string& place, const std::function<void()>& run) {
  try {
    convert::within(place, run);
  } catch (const Error& error) {
    mistakes.push_back(error.what());
  } catch (const std::out_of_range&) {
    mistakes.push_back(place + ": " + kMissingRow);
  }
}

/// Boost.JSON drops duplicate fields, so they are detected by comparing the number of fields with that of colons.
static std::size_t countFields(const Json& json) {
  std::size_t count = 0;
  if (json.is_array())
    for (const Json& element : json.get_array()) count += countFields(element);
  if (json.is_object())
    for (const auto& [name, element] : json.get_object()) count += 1 + countFields(element);
  return count;
}
// Counts only the colons outside of strings. The character after a backslash is skipped, so that
// \" doesn't end the string. For {"a":1,"a":2} this gives 2 while `countFields` gives 1, which
// reveals the duplicate.
static std::size_t countColons(std::string_view text) {
  std::size_t count = 0;
  bool isInText = false;
  for (std::size_t at = 0; at < text.size(); ++at) {
    if (text[at] == '"') isInText = !isInText;
    if (isInText && text[at] == '\\') ++at;
    if (!isInText && text[at] == ':') ++count;
  }
  return count;
}

static Json parse(std::string_view text, boost::json::stream_parser& parser) {
  if (text.find_first_not_of(" \t\r") == text.npos) convert::wrongValue("the line is empty: delete it");
  if (text.starts_with("\xEF\xBB\xBF")) convert::wrongValue("the file has a byte order mark: save it without one");
  boost::system::error_code fault;
  const std::size_t taken = parser.write_some(text.data(), text.size(), fault);
  if (!fault && taken != text.size()) fault = boost::json::error::extra_data;
  if (!fault) parser.finish(fault);
  // With four characters taken, the message names character 5; it counts characters rather than
  // bytes.
  if (fault)
    convert::wrongValue(fmt::format("{} at character {}", fault.message(), utf8Length(text.substr(0, taken)) + 1));
  Json json = parser.release();
  if (countFields(json) != countColons(text)) convert::wrongValue("duplicate field");
  return json;
}

/// Passes each line of a file to `take`, with its file and line number.
static void eachLine(const std::string& file, Mistakes& mistakes,
                     const std::function<void(const Json& json, const std::string& place)>& take) {
  // The Json passed to `take` lives in memory that the next line reuses, so `take` must copy what
  // it keeps.
  std::ifstream stream(file);
  std::vector<unsigned char> buffer(64 * 1024);
  boost::json::monotonic_resource memory(buffer.data(), buffer.size());
  boost::json::stream_parser parser;
  std::string text;
  for (int line = 1; std::getline(stream, text); ++line) {
    parser.reset(&memory);  // releases the previous line, whose memory is reused
    memory.release();
    const std::string place = file + ":" + std::to_string(line);
    keepMistake(mistakes, place, [&] { take(parse(text, parser), place); });
    // UTF-16 stores an ASCII letter with a zero byte, hence the search for one. A single message
    // replaces the parser's, and the rest of the file is skipped.
    if (!mistakes.empty() && (!isUtf8(text) || text.find('\0') != text.npos)) {
      mistakes.back() = place + ": the file isn't in UTF-8: save it as UTF-8";
      return;
    }
  }
  // Reading normally stops at the end of the file; a file that couldn't be opened doesn't get
  // there.
  if (stream.bad() || !stream.eof()) mistakes.push_back(file + ": the file can't be read");
}

bool AnyTable::has(const RowKey& key) const {
  // The rows are sorted by key, and cutting their keys to the length of the wanted one keeps that
  // order, so a binary search works. For `Drama`, a key with only an id finds a row of the drama
  // with that id.
  const auto keyAt = [&](std::size_t at) { return keyOf(row(at)).first(key.count); };
  const auto places = std::views::iota(std::size_t{0}, size());
  const auto found = std::ranges::lower_bound(places, key, {}, keyAt);
  return found != places.end() && keyAt(*found) == key;
}

Value AnyTable::toValue(std::optional<int> id) const {
  const RecordRef made = record();
  for (std::size_t at = 0; at < size(); ++at) {
    const RowKey key = keyOf(row(at));
    if (id && key.numbers[0] != *id) continue;
    std::vector<Value> parts(key.numbers.begin(), key.numbers.begin() + key.count);
    if (!key.text.empty()) parts.push_back(key.text);
    Record* within = made.get();
    for (std::size_t part = 0; part + 1 < parts.size(); ++part) {
      if (within->get(parts[part]).isAbsent()) within->set(parts[part], record());
      within = within->get(parts[part]).record();
    }
    within->set(parts.back(), valueOf(row(at)));
  }
  return id ? made->get(*id) : Value(made);
}

void AnyTable::open(const std::vector<std::string>& files, Mistakes& mistakes) {
  clearSources();
  // Only families are parsed here, since `read` needs all of them, whichever file comes first.
  for (const std::string& file : files)
    if (!file.ends_with("/families.jsonl"))
      mFiles.push_back({file, {}});
    else
      eachLine(file, mistakes, [&](const Json& json, const std::string&) {
        const auto* record = json.if_object();
        const Json* name = record ? record->if_contains(kFamily) : nullptr;
        if (name == nullptr || record->contains(kLike))
          convert::wrongValue("a family needs a name and can't have a family itself");
        RowPointer family = newRow(nullptr);
        readFields(json, fields(), family.get(), kFamily);
        if (!mFamilies.emplace(reader::FromJson::text(*name), std::move(family)).second)
          convert::wrongValue("duplicate family name");
      });
}

/// The line must contain the key's fields, and codes without a valid default must be in the line or its family.
RowPointer AnyTable::read(const Json& json) const {
  const void* family = nullptr;
  if (const Json* like = json.is_object() ? json.get_object().if_contains(kLike) : nullptr) {
    const auto found = mFamilies.find(reader::FromJson::text(*like));
    if (found == mFamilies.end()) convert::wrongValue("unknown family " + reader::FromJson::text(*like));
    family = found->second.get();
  }
  RowPointer row = newRow(family);
  readFields(json, fields(), row.get(), kLike);
  for (const Field& field : fields()) {
    const void* const part = field.of(row.get());
    if (isOfKey(part, row.get()) ? !json.get_object().contains(field.name)
                                 : field.type->isNoCode && field.type->isNoCode(part))
      convert::wrongValue(fmt::format("{} is missing", field.name));
  }
  checkNeeded(json, fields(), row.get());
  const Json* id = json.get_object().if_contains("id");
  if (id != nullptr && id->is_number() && id->to_number<double>() < 1) convert::wrongValue("id must be positive");
  return row;
}

// Changes only its own entry of `mFiles` and just looks up families, so files can be read in
// parallel as long as the threads don't share `mistakes`.
void AnyTable::read(std::size_t at, Mistakes& mistakes) {
  File& file = mFiles[at];
  eachLine(file.path, mistakes, [&](const Json& json, const std::string& place) {
    RowPointer row = read(json);
    std::string key = textOf(keyOf(row.get()));
    file.lines.push_back({place, std::move(row), std::move(key)});
  });
}

void AnyTable::close(Mistakes& mistakes) {
  for (const File& file : mFiles)
    for (const Line& line : file.lines) mLines.push_back(&line);
  completeRows(mistakes);
  // Runs before the sort, so that the later line in file order is the one reported; the stable
  // sort does the same for `checkKeys`.
  checkDistinct(mistakes);
  std::ranges::stable_sort(mLines, {}, [&](const Line* line) { return keyOf(line->row.get()); });
  checkKeys(mistakes);
  // After an earlier mistake, a gap may just be a line that couldn't be read.
  if (mistakes.empty()) checkGaps(mistakes);
  if (mistakes.empty()) finish(mistakes);
}

void AnyTable::completeRows(Mistakes& mistakes) {
  // Renews the shown texts before `complete`, so that its checks, such as the count of
  // placeholders in `DramaRow`, see the new ones.
  const Visitor translate{.text = [](Text& text, bool) { text.shown = Text(text.shown).shown; }};
  for (const Line* line : mLines) {
    for (const Field& field : fields())
      if (field.type->visit) field.type->visit(field.of(line->row.get()), translate);
    keepMistake(mistakes, line->place, [&] { complete(line->row.get()); });
  }
}

void AnyTable::checkDistinct(Mistakes& mistakes) const {
  std::map<std::string, const Line*> distinct;
  for (const Line* line : mLines)
    if (const std::string part = distinctPart(line->row.get()); !part.empty())
      if (const auto [first, isNew] = distinct.emplace(part, line); !isNew)
        mistakes.push_back(fmt::format("{}: {} already exists at {}", line->place, part, first->second->place));
}

void AnyTable::checkKeys(Mistakes& mistakes) const {
  // Equal keys are neighbours after the sort. Of three equal lines, the third is reported against
  // the second.
  for (const Line* last = nullptr; const Line* line : mLines) {
    if (last != nullptr && line->key == last->key)
      mistakes.push_back(fmt::format("{}: row {} already exists at {}", line->place, line->key, last->place));
    last = line;
  }
}

void AnyTable::checkGaps(Mistakes& mistakes) const {
  for (RowKey last; const Line* line : mLines) {
    // With rows 1, 2 and 4 in a table numbered from 1, row 4 expects 3 before it but finds 2.
    // Tables without numbering pass, as `canBeFirst` is true for all their keys.
    const RowKey key = keyOf(line->row.get());
    if (!canBeFirst(key) && last != key.before())
      mistakes.push_back(
          fmt::format("{}: row {} is missing before this one. Rows keep their numbers, and new ones come last",
                      line->place, textOf(key.before())));
    last = key;
  }
}

void AnyTable::finish(Mistakes& mistakes) {
  std::vector<void*> rows;
  for (const Line* line : mLines) rows.push_back(line->row.get());
  try {
    // `keep` moves the contents out of the rows, so from here on lines are found by their stored
    // key text.
    keepMistake(mistakes, std::string(name()), [&] { keep(rows); });
  } catch (const RowError& error) {
    mistakes.push_back(tableNamed(error.table).placeOf(error.key) + ": " + error.what());
  }
  // Written rows have distinct keys by now, so an equal pair in the sorted table includes a
  // generated row.
  for (std::size_t at = 1; at < size(); ++at)
    if (const RowKey key = keyOf(row(at)); key == keyOf(row(at - 1)))
      mistakes.push_back(placeOfRow(row(at)) + ": a generated row has this key already");
}

const AnyTable::Line* AnyTable::lineOf(std::string_view key) const {
  const auto found = std::ranges::find(mLines, key, &Line::key);
  return found == mLines.end() ? nullptr : *found;
}

std::string AnyTable::placeOf(std::string_view key) const {
  const Line* const line = lineOf(key);
  return line == nullptr ? fmt::format("{} {}", name(), key) : line->place;
}

std::string AnyTable::placeOfRow(const void* row) const {
  const std::string key = textOf(keyOf(row));
  // A row without a line is generated. Its source may be in another table, which must still have
  // its own sources to name the line.
  const auto source = lineOf(key) == nullptr ? followsFrom(row) : std::nullopt;
  return (source ? tableNamed(source->table).placeOf(textOf(source->key)) + ": " : "") + placeOf(key);
}

const AnyTable& AnyTable::tableNamed(std::string_view name) const {
  return name == this->name() ? *this : *findTable(name);
}

void AnyTable::checkReferences(const FindsRow& findsRow, Mistakes& mistakes) {
  // The loop below sets `current` and `within`, which tell the callbacks the row and the field
  // that they are called for.
  const void* current = nullptr;
  std::string_view within;
  const auto check = [&](std::string_view field, std::string_view table, const RowKey& key) {
    // Numbers of 0 or less stand for no reference.
    if (key.numbers[0] <= 0 || findsRow(table, key)) return;
    const bool isGenerated = lineOf(textOf(keyOf(current))) == nullptr;
    if (isGenerated && !mistakes.empty()) return;  // most likely, it repeats that of its source
    mistakes.push_back(fmt::format("{}.{}: {} has no row {}", placeOfRow(current), field, table, textOf(key)));
  };
  const auto checkText = [&](const Text& text, bool isFilledLater) {
    if (!isFilledLater && hasPlaceholders(text.shown))
      mistakes.push_back(fmt::format("{}.{}: unfilled placeholder in \"{}\"", placeOfRow(current), within, text.shown));
  };
  const Visitor visitor{.text = checkText,
                        .reference = [&](std::string_view table, int id) { check(within, table, id); }};
  for (std::size_t at = 0; at < size(); ++at) {
    current = row(at);
    for (const Field& field : fields()) {
      within = field.name;
      if (field.type->visit) field.type->visit(field.of(const_cast<void*>(current)), visitor);
    }
    eachReference(current, check);
  }
}

void AnyTable::clearSources() {
  mFamilies.clear();
  mFiles.clear();
  mLines.clear();
}

}  // namespace kx::settings
