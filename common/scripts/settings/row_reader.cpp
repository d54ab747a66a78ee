/*
 * Turns JSON into the fields of row structs through type-erased operations. readFields looks up
 * each key in a table of fields and calls the read function of the field's type, which uses the
 * FromJson functions and can lead back to readFields for nested records. An Error on its way out
 * is rethrown at each level with the field name or index, so that the message can lead to the bad
 * value. Required fields are judged afterwards, on the filled struct.
 */
#include "settings/row_reader.hpp"

#include "base/text.hpp"

#include <boost/json/value.hpp>
#include <fmt/core.h>

namespace kx::settings {

bool isNumber(const Json& json) { return json.is_number(); }
bool isList(const Json& json) { return json.is_array(); }
bool isRecord(const Json& json) { return json.is_object(); }
// The value must be a list or a record: get_object doesn't check the kind.
std::size_t sizeOf(const Json& json) { return json.is_array() ? json.get_array().size() : json.get_object().size(); }

std::pair<int, std::map<int, int>> readWeights(const Json& json, int least, int most) {
  std::map<int, int> weights;
  // The weights can be a record or a list, whose keys count from 1: [5, 3] gives number 1 the
  // weight 5 and number 2 the weight 3, with the sum 8. A list thus fails if `least` is above 1.
  read(json, weights);
  int sum = 0;
  for (const auto& [number, weight] : weights) {
    if (number < least || number > most)
      convert::wrongValue(fmt::format("the numbers must be from {} to {}, not {}", least, most, number));
    sum += weight;
  }
  return {sum, std::move(weights)};
}

[[noreturn]] static void wrongType(const char* expected, const Json& json) {
  const char* const found = json.is_string()   ? "a text"
                            : json.is_number() ? "a number"
                            : json.is_array()  ? "a list"
                            : json.is_object() ? "a record"
                            : json.is_null()   ? "nothing"
                                               : "true or false";
  throw Error(std::string(": expected ") + expected + ", not " + found);
}

static const boost::json::object& recordOf(const Json& json) {
  if (!json.is_object()) wrongType("a record", json);
  return json.get_object();
}

void readFields(const Json& record, std::span<const Field> fields, void* into, std::optional<std::string_view> apart) {
  for (const auto& [key, json] : recordOf(record)) {
    const std::string_view name = key;
    if (name == apart) continue;
    const auto field = std::ranges::find(fields, name, &Field::name);
    if (field == fields.end()) convert::wrongValue("unknown field \"" + std::string(name) + "\"");
    if (field->isComputed) convert::wrongValue(std::string(name) + " is computed: leave it out");
    try {
      // A null restores the default, even if `into` held another value. In a required field,
      // checkNeeded then rejects it.
      json.is_null() ? field->type->copy(field->usual, field->of(into)) : field->type->read(json, field->of(into));
    } catch (const Error& error) {
      convert::throwWithin(std::string(name), error);
    }
  }
}

// Must run after readFields, since it looks at the values in the object and uses the record only
// to choose the message. A required field that still has its default was left out, is null or an
// empty list, or was written as that very number, such as 0.
void checkNeeded(const Json& record, std::span<const Field> fields, void* object) {
  for (const Field& field : fields) {
    if (!field.isUsual || !field.isUsual(field.of(object), field.usual)) continue;
    const Json* const written = recordOf(record).if_contains(field.name);
    if (written == nullptr) convert::wrongValue(fmt::format("{} is missing", field.name));
    if (!written->is_number()) convert::wrongValue(fmt::format("{} is empty or incomplete", field.name));
    convert::wrongValue(fmt::format("{} can't be {}", field.name, numberText(written->to_number<double>())));
  }
}

int readFromOne(const Json& json, int most) {
  // Takes any number, so that -3 gets the message below and not the one about negative numbers.
  // With a `most` of 6, 7 fails with "must be at most 6, not 7".
  const double number = reader::FromJson::anyNumber(json);
  if (number < 1) convert::wrongValue("must be positive, not " + numberText(number));
  if (number > most) convert::wrongValue(fmt::format("must be at most {}, not {}", most, numberText(number)));
  return static_cast<int>(convert::readWhole(number, 1, std::ldexp(1.0, std::numeric_limits<int>::digits)));
}

namespace reader {

bool FromJson::truth(const Json& json) {
  if (!json.is_bool()) wrongType("true or false", json);
  return json.get_bool();
}

double FromJson::number(const Json& json) {
  const double number = anyNumber(json);
  if (number < 0) convert::wrongValue(numberText(number) + " is negative");
  return number;
}

double FromJson::anyNumber(const Json& json) {
  if (!json.is_number()) wrongType("a number", json);
  return json.to_number<double>();
}

std::string FromJson::text(const Json& json) {
  if (!json.is_string()) wrongType("a text", json);
  return std::string(std::string_view(json.get_string()));
}

int FromJson::rowId(const Json& json, std::string_view table) {
  // The upper bound is 2 to the power of 31, just above the largest int. The lower bound of -1
  // lets 0 and -1 through to the next line, whose message names the table.
  const double id = convert::readWhole(anyNumber(json), -1, std::ldexp(1.0, std::numeric_limits<int>::digits));
  if (id < 1) convert::wrongValue(fmt::format("{} has no row {}", table, numberText(id)));
  return static_cast<int>(id);
}

Formula FromJson::formula(const Json& json) {
  // A number becomes the formula's text without a check, as it has the same value at every level.
  if (json.is_number()) return {numberText(anyNumber(json))};
  const Formula formula{text(json)};
  formula.check();
  return formula;
}

// A code can be written as its name or its number. Anything else, such as a list or null, fails in
// anyNumber with an error about the type.
std::int64_t FromJson::code(const Json& json, std::span<const Code> codes) {
  for (const Code& code : codes)
    if (json.is_string() ? std::string_view(json.get_string()) == code.name : anyNumber(json) == code.code)
      return code.code;
  if (!json.is_string()) convert::wrongValue("unknown code " + numberText(anyNumber(json)));
  std::string names;
  for (const Code& code : codes) names += (names.empty() ? "" : ", ") + std::string(code.name);
  convert::wrongValue(fmt::format("unknown code {} (valid: {})", text(json), names));
}

bool isNoCode(std::int64_t code, std::span<const Code> codes) {
  return std::ranges::find(codes, code, &Code::code) == codes.end();
}

double FromJsonOrNone::number(const Json& json) {
  const double number = anyNumber(json);
  // Only exactly -1 is let through: -2 and -0.5 still throw as negative.
  return number == -1 ? number : FromJson::number(json);
}

// Keeps 0 and -1 apart and leaves their meaning to the callers: FromJsonOrNone::own turns both
// into 0, FromSigned::own keeps the -1.
int FromJsonOrNone::rowIdOrNone(const Json& json, std::string_view table) {
  const double number = anyNumber(json);
  return number == 0 || number == -1 ? static_cast<int>(number) : rowId(json, table);
}

void FromJson::readList(const Json& json, void* list, convert::Resize resize, convert::ReadElement<Json> read, bool) {
  if (!json.is_array()) wrongType("a list", json);
  const auto& elements = json.get_array();
  // The list gets its full size first, because `read` stores each element by its index.
  resize(list, elements.size());
  // Declared outside the try block so that the handler knows which element failed. The message
  // counts from 1: a failure at index 2 is reported as "[3]".
  std::size_t at = 0;
  try {
    for (; at < elements.size(); ++at) read(elements[at], list, at);
  } catch (const Error& error) {
    convert::throwWithin("[" + std::to_string(at + 1) + "]", error);
  }
}

void FromJson::checkCount(std::size_t count, std::size_t size, bool areNumbers) {
  convert::FromValue::checkCount(count, size, areNumbers);
  // An array of three prices with two entries throws here; for elements that aren't numbers, this
  // line demands nothing.
  if (areNumbers && count < size) convert::wrongValue("expected " + std::to_string(size) + " entries");
}

static int wholeKey(std::string_view name) {
  if (const auto key = readWholeNumber<int>(name)) return *key;
  convert::wrongValue("expected a whole number, not " + std::string(name));
}

// Keys reach `read` as JSON, like the values. JSON writes a record's keys as texts, so for a map
// with numeric keys "5" is first converted to 5, and a key such as "x" throws.
void FromJson::readMap(const Json& json, void* map, convert::ReadEntry<Json> read, bool hasNumbers) {
  if (hasNumbers && json.is_array()) {
    const auto& elements = json.get_array();
    for (std::size_t at = 1; at <= elements.size(); ++at)
      convert::within("[" + std::to_string(at) + "]", [&] { read(at, elements[at - 1], map); });
    return;
  }
  for (const auto& [name, value] : recordOf(json)) {
    const std::string key = name;
    convert::within("[" + key + "]", [&] { read(hasNumbers ? Json(wholeKey(key)) : Json(key), value, map); });
  }
}

}  // namespace reader

}  // namespace kx::settings
