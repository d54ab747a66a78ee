#include "settings/row_reader.hpp"

#include <boost/json/value.hpp>

#include <charconv>

namespace kx::settings {

bool isNumber(const Json& json) { return json.is_number(); }
bool isList(const Json& json) { return json.is_array(); }
bool isRecord(const Json& json) { return json.is_object(); }
std::size_t sizeOf(const Json& json) { return json.is_array() ? json.get_array().size() : json.get_object().size(); }

std::pair<int, std::map<int, int>> readWeights(const Json& json) {
  std::map<int, int> weights;
  read(json, weights);
  int sum = 0;
  for (const auto& [key, weight] : weights) sum += weight;
  return {sum, std::move(weights)};
}

[[noreturn]] static void wrongType(const char* wanted, const Json& json) {
  const char* const found = json.is_string()   ? "a text"
                            : json.is_number() ? "a number"
                            : json.is_array()  ? "a list"
                            : json.is_object() ? "a record"
                            : json.is_null()   ? "nothing"
                                               : "true or false";
  throw Error(std::string(": ") + wanted + " is wanted, not " + found);
}

static const boost::json::object& recordOf(const Json& json) {
  if (!json.is_object()) wrongType("a record", json);
  return json.get_object();
}

void readFields(const Json& record, std::span<const Field> fields, void* into) {
  for (const auto& [key, json] : recordOf(record)) {
    const std::string_view name = key;
    if (name == kFamily || name == kLike) continue;
    const auto field = std::ranges::find(fields, name, &Field::name);
    if (field == fields.end()) convert::wrongValue("unknown field \"" + std::string(name) + "\"");
    try {
      json.is_null() ? field->type->copy(field->usual, field->of(into)) : field->type->read(json, field->of(into));
    } catch (const Error& error) {
      convert::throwWithin(std::string(name), error);
    }
  }
}

namespace reader {

bool truth(const Json& json) {
  if (!json.is_bool()) wrongType("true or false", json);
  return json.get_bool();
}

double number(const Json& json) {
  if (!json.is_number()) wrongType("a number", json);
  return json.to_number<double>();
}

double whole(const Json& json, double least, double above) { return convert::readWhole(number(json), least, above); }

std::string text(const Json& json) {
  if (!json.is_string()) wrongType("a text", json);
  return std::string(std::string_view(json.get_string()));
}

Formula formula(const Json& json) {
  if (json.is_number()) return {numberText(number(json))};
  const Formula formula{text(json)};
  formula.check();
  return formula;
}

std::int64_t codeOf(const Json& json, std::span<const Code> codes) {
  for (const Code& code : codes)
    if (json.is_string() ? std::string_view(json.get_string()) == code.name : number(json) == code.code)
      return code.code;
  convert::wrongValue("no such code: " + (json.is_string() ? text(json) : numberText(number(json))));
}

bool isNone(std::int64_t code, std::span<const Code> codes) {
  return std::ranges::find(codes, code, &Code::code) == codes.end();
}

static void readElement(const Json& json, const std::string& key, void* into, const PartType& type) {
  try {
    type.read(json, into);
  } catch (const Error& error) {
    convert::throwWithin("[" + key + "]", error);
  }
}

void readList(const Json& json, void* list, Resize resize, const PartType& element, std::size_t size) {
  if (!json.is_array()) wrongType("a list", json);
  const auto& elements = json.get_array();
  char* const first = static_cast<char*>(resize(list, elements.size()));
  for (std::size_t at = 0; at < elements.size(); ++at)
    readElement(elements[at], std::to_string(at + 1), first + at * size, element);
}

static int wholeKey(std::string_view name) {
  int key{};
  const auto [end, fault] = std::from_chars(name.data(), name.data() + name.size(), key);
  if (fault != std::errc() || end != name.data() + name.size())
    convert::wrongValue("a whole number is wanted, not " + std::string(name));
  return key;
}

void readMap(const Json& json, void* map, Emplace emplace, const PartType& element, bool hasNumbers) {
  if (hasNumbers && json.is_array()) {
    int key = 0;
    for (const Json& value : json.get_array()) {
      ++key;
      readElement(value, std::to_string(key), emplace(map, key), element);
    }
    return;
  }
  for (const auto& [name, value] : recordOf(json)) {
    const std::string key = name;
    convert::within("[" + key + "]", [&] {
      void* const place = emplace(map, hasNumbers ? Json(wholeKey(key)) : Json(key));
      element.read(value, place);
    });
  }
}

}  // namespace reader

}  // namespace kx::settings
