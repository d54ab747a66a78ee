/*
 * Does the part of converting between values and C++ types that needs no template. The header's
 * templates pass in objects as `void*` with function pointers, which lead back into the templates
 * for nested parts. An error starts as the bare problem and gains its path on the way out, as
 * enclosing levels prepend their part.
 */
#include "base/convert.hpp"

#include <boost/unordered/unordered_flat_map.hpp>

#include <algorithm>

namespace kx::convert {

// Text that starts with '[' or ':' is appended as it is, while a field name gets a dot before it.
// A bad `x` in the second element of `points` grows from ": expected a number" to "x: expected",
// "[2].x: expected" and "points[2].x: expected".
void throwWithin(const std::string& part, const Error& error) {
  const std::string_view inner = error.what();
  const bool isField = !inner.starts_with('[') && !inner.starts_with(':');
  const bool isMissingRow = inner.starts_with("table ");
  throw Error(part + (isMissingRow ? ": " : isField ? "." : "") + std::string(inner));
}

void wrongType(const char* expected, const Value& value) {
  throw Error(std::string(": expected ") + expected + ", not " + value.typeName());
}

void wrongValue(const std::string& problem) { throw Error(": " + problem); }

const Record& recordOf(const Value& value) {
  if (const Record* record = value.record()) return *record;
  wrongType("a record", value);
}

/// All records made from a struct type share their keys. Absent fields keep their places.
static const KeysRef& keysOf(std::span<const Getter> fields) {
  thread_local boost::unordered_flat_map<const Getter*, KeysRef> known;
  // The address of the getters stands for the struct type, so they need static storage, as in
  // `gettersOf`.
  KeysRef& keys = known[fields.data()];
  if (keys == nullptr) {
    keys = new Keys;
    for (const Getter& field : fields) keys->add(field.name);
  }
  return keys;
}

Value getFields(const void* object, std::span<const Getter> fields) {
  std::vector<Value> values;
  values.reserve(fields.size());
  for (const Getter& field : fields) values.push_back(field.get(object));
  RecordRef made = new Record;
  made->fill(keysOf(fields), std::move(values));
  return made;
}

// Fields that the record lacks are left alone, so they keep the defaults that `readPart` assigned
// first.
void setFields(void* object, std::span<const Setter> fields, const Record& record) {
  for (const auto& [key, value] : record) {
    const std::string* name = key.text();
    const auto field = name == nullptr ? fields.end() : std::ranges::find(fields, *name, &Setter::name);
    if (field == fields.end()) wrongValue("unknown field \"" + textOf(key) + "\"");
    within(*name, [&] { field->set(object, value); });
  }
}

// NaN fails the first check, infinity the second. `above` is exclusive because 2^63 is exact as a
// double, but the largest 64-bit integer is not.
double readWhole(double number, double least, double above) {
  if (number != std::floor(number)) wrongValue("expected a whole number, not " + numberText(number));
  if (number < least || number >= above) wrongValue(numberText(number) + " is out of range");
  return number;
}

bool FromValue::truth(const Value& value) {
  if (const bool* truth = value.truth()) return *truth;
  wrongType("true or false", value);
}

double FromValue::number(const Value& value) {
  if (const double* number = value.number()) return *number;
  wrongType("a number", value);
}

const std::string& FromValue::text(const Value& value) {
  if (const std::string* text = value.text()) return *text;
  wrongType("a text", value);
}

// A text is compared with the names, other values with the numbers: "Right" and 2 both give 2 for
// `Side`.
std::int64_t FromValue::code(const Value& value, std::span<const Code> codes) {
  for (const Code& code : codes)
    if (value.text() ? *value.text() == code.name : value == Value(code.code)) return code.code;
  wrongValue("unknown code " + textOf(value));
}

void FromValue::readList(const Value& value, void* list, Resize resize, ReadElement<Value> read, bool hasGaps) {
  const Record& record = recordOf(value);
  if (record.count() != record.length()) wrongValue("expected a list without gaps");
  // Stays outside the `try`, so that an array's excess length is not blamed on element 1.
  resize(list, record.length());
  std::size_t at = 0;
  try {
    for (; at < record.length(); ++at) {
      const Value& slot = record.get(at + 1);
      // A skipped slot stays the empty optional that it already is.
      if (!hasGaps || slot != Value(false)) read(slot, list, at);
    }
  } catch (const Error& error) {
    throwWithin("[" + std::to_string(at + 1) + "]", error);
  }
}

void FromValue::checkCount(std::size_t count, std::size_t size, bool) {
  if (count > size) wrongValue("expected at most " + std::to_string(size) + " entries");
}

void FromValue::readMap(const Value& value, void* map, ReadEntry<Value> read, bool) {
  for (const auto& [key, part] : recordOf(value)) {
    try {
      read(key, part, map);
    } catch (const Error& error) {
      throwWithin("[" + textOf(key) + "]", error);
    }
  }
}

}  // namespace kx::convert
