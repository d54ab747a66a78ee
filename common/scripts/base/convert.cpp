#include "base/convert.hpp"

#include <boost/unordered/unordered_flat_map.hpp>

#include <algorithm>

namespace kx::convert {

void throwWithin(const std::string& part, const Error& error) {
  const std::string_view inner = error.what();
  throw Error(part + (inner.starts_with('[') || inner.starts_with(':') ? "" : ".") + std::string(inner));
}

void wrongType(const char* wanted, const Value& value) {
  throw Error(std::string(": ") + wanted + " is wanted, not " + value.typeName());
}

void wrongValue(const std::string& problem) { throw Error(": " + problem); }

const Record& recordOf(const Value& value) {
  if (const Record* record = value.record()) return *record;
  wrongType("a record", value);
}

/// The records of a struct share their keys. A field that is absent keeps its place among them.
static const KeysRef& keysOf(std::span<const Getter> fields) {
  thread_local boost::unordered_flat_map<const Getter*, KeysRef> known;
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

void setFields(void* object, std::span<const Setter> fields, const Record& record) {
  for (const auto& [key, value] : record) {
    const std::string* name = key.text();
    const auto field = name == nullptr ? fields.end() : std::ranges::find(fields, *name, &Setter::name);
    if (field == fields.end()) wrongValue("unknown field \"" + textOf(key) + "\"");
    try {
      field->set(object, value);
    } catch (const Error& error) {
      throwWithin(*name, error);
    }
  }
}

std::int64_t readCode(const Value& value, std::span<const Code> codes) {
  for (const Code& code : codes)
    if (value.text() ? *value.text() == code.name : value == Value(code.code)) return code.code;
  wrongValue("no such code: " + textOf(value));
}

double readWhole(double number, double least, double above) {
  if (number != std::floor(number)) wrongValue("a whole number is wanted, not " + numberText(number));
  if (number < least || number >= above) wrongValue(numberText(number) + " is out of range");
  return number;
}

const Record& listOf(const Value& value, std::size_t atMost) {
  const Record& record = recordOf(value);
  if (record.count() != record.length()) wrongValue("a list without gaps is wanted");
  if (record.length() > atMost) wrongValue("at most " + std::to_string(atMost) + " entries are wanted");
  return record;
}

}  // namespace kx::convert
