#include "settings/row_reader.hpp"

namespace kx::settings::reader {

void wrongType(const char* wanted, const Json& json) {
  const char* const found = json.is_string()   ? "a text"
                            : json.is_number() ? "a number"
                            : json.is_array()  ? "a list"
                            : json.is_object() ? "a record"
                            : json.is_null()   ? "nothing"
                                               : "true or false";
  throw Error(std::string(": ") + wanted + " is wanted, not " + found);
}

double number(const Json& json) {
  if (!json.is_number()) wrongType("a number", json);
  return json.to_number<double>();
}

std::string text(const Json& json) {
  if (!json.is_string()) wrongType("a text", json);
  return std::string(std::string_view(json.get_string()));
}

std::int64_t codeOf(const Json& json, std::span<const convert::Code> codes) {
  for (const convert::Code& code : codes)
    if (json.is_string() ? std::string_view(json.get_string()) == code.name : number(json) == code.code)
      return code.code;
  convert::wrongValue("no such code: " + (json.is_string() ? text(json) : numberText(number(json))));
}

const boost::json::object& record(const Json& json) {
  if (!json.is_object()) wrongType("a record", json);
  return json.get_object();
}

const boost::json::array& list(const Json& json, std::size_t atMost) {
  if (!json.is_array()) wrongType("a list", json);
  if (json.get_array().size() > atMost)
    convert::wrongValue("at most " + std::to_string(atMost) + " entries are wanted");
  return json.get_array();
}

void readRecord(const boost::json::object& record, std::span<const Field> fields, void* into) {
  for (const auto& [key, json] : record) {
    const std::string_view name = key;
    if (name == kFamily || name == kLike) continue;
    const auto field = std::ranges::find(fields, name, &Field::name);
    if (field == fields.end()) convert::wrongValue("unknown field \"" + std::string(name) + "\"");
    try {
      json.is_null() ? field->reset(into) : field->read(into, json);
    } catch (const Error& error) {
      convert::throwWithin(std::string(name), error);
    }
  }
}

}  // namespace kx::settings::reader
