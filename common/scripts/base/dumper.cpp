#include "base/dumper.hpp"

#include "base/i18n.hpp"
#include "base/log.hpp"

#include <fmt/core.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <unordered_set>
#include <vector>

namespace kx::dumper {

static std::string numberLiteral(double number) {
  if (std::isnan(number)) return "0/0";
  if (std::isinf(number)) return number > 0 ? "1/0" : "-1/0";
  std::string text = numberText(number);
  return std::strtod(text.c_str(), nullptr) == number ? text : fmt::format("{}", number);
}

static std::string quotedLiteral(std::string_view text) {
  std::string literal = "\"";
  for (const char c : text) {
    if (c == '\\' || c == '\'' || c == '"')
      literal.append({'\\', c});
    else if (c == '\n')
      literal += "\\n";
    else if (c == '\r')
      literal += "\\r";
    else if (c == '\0')
      literal += "\\000";
    else
      literal += c;
  }
  return literal + '"';
}

/// A text between "[[" and "]]" isn't escaped. A reader drops a line break at its start, converts carriage returns to
/// line breaks and ends the text at the first "]]".
static std::string textLiteral(std::string_view text) {
  const auto holds = [&](std::string_view part) { return text.find(part) != std::string_view::npos; };
  const bool readsBack = !holds("\r") && !holds({"\0", 1}) && !holds("[[") && !holds("]]") && !text.ends_with(']');
  if (!holds("\n") || !readsBack) return quotedLiteral(text);
  return (text.starts_with('\n') ? "[[\n" : "[[") + std::string(text) + "]]";
}

/// Whether a key needs no quotes.
static bool isName(std::string_view text) {
  static constexpr std::string_view kReserved[] = {
      "and", "break", "do",  "else", "elseif", "end",    "false",  "for",  "function", "goto",  "if",
      "in",  "local", "nil", "not",  "or",     "repeat", "return", "then", "true",     "until", "while"};
  const auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; };
  const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
  return !text.empty() && !isDigit(text.front()) &&
         std::ranges::all_of(text, [&](char c) { return isLetter(c) || isDigit(c); }) &&
         std::ranges::find(kReserved, text) == std::end(kReserved);
}

static std::string keyLiteral(const Value& key) {
  if (const double* number = key.number()) return "[" + numberLiteral(*number) + "]";
  if (key.truth()) return "[" + textOf(key) + "]";
  const std::string text = textOf(key);
  return isName(text) ? text : "[" + quotedLiteral(text) + "]";
}

struct Writer {
  std::string text;
  std::unordered_set<const Record*> written;

  void writeEntries(const Record& record, std::size_t depth) {
    struct Entry {
      std::string order;
      Value key;
      const Value* value;
    };
    std::vector<Entry> entries;
    entries.reserve(record.count());
    for (const auto& [key, value] : record) entries.push_back({textOf(key), key, &value});
    std::ranges::sort(entries, {}, &Entry::order);
    for (const Entry& entry : entries) {
      text.append(4 * depth, ' ') += keyLiteral(entry.key) + " = ";
      writeValue(*entry.value, depth);
      text += ",\n";
    }
  }

  void writeValue(const Value& value, std::size_t depth) {
    if (const Record* record = value.record())
      writeRecord(*record, depth);
    else if (const double* number = value.number())
      text += numberLiteral(*number);
    else if (const std::string* words = value.text())
      text += textLiteral(*words);
    else if (value.truth())
      text += textOf(value);
    else
      text += "nil, -- userdata can't serialization";
  }

  void writeRecord(const Record& record, std::size_t depth) {
    if (!written.insert(&record).second) {
      text += "\"@reference\"";
    } else if (record.count() == 0) {
      text += "{}";
    } else {
      text += "{\n";
      writeEntries(record, depth + 1);
      text.append(4 * depth, ' ') += "}";
    }
  }
};

std::string dump(const Record& record) {
  Writer writer;
  writer.text = "return ";
  writer.writeRecord(record, 0);
  if (record.count() != 0) writer.text += "\n";
  return std::move(writer.text);
}

bool dump(const Record& record, const std::string& fileName) {
  if (writeFile(fileName, dump(record))) return true;
  log::error(tr("Can't create file: %s", fileName));
  return false;
}

bool writeFile(const std::string& fileName, std::string_view bytes) {
  std::string temporary = fileName + ".XXXXXX";
  const int file = mkstemp(temporary.data());
  if (file == -1) return false;
  bool written = true;
  while (written && !bytes.empty()) {
    const ssize_t taken = write(file, bytes.data(), bytes.size());
    if (taken > 0)
      bytes.remove_prefix(static_cast<std::size_t>(taken));
    else
      written = taken == -1 && errno == EINTR;
  }
  written = close(file) == 0 && written && std::rename(temporary.c_str(), fileName.c_str()) == 0;
  if (!written) unlink(temporary.c_str());
  return written;
}

}  // namespace kx::dumper
