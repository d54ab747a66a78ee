/*
 * Converts between JSON text and the layer's values, with Boost.JSON's tree as the step in
 * between. `parse` builds the tree and `read` copies it recursively into records; `write` has
 * `convert` build a tree and then serialises it. JSON has only text keys, so `keyOf` turns whole
 * numbers back into numeric keys on the way in.
 */
#include "base/json.hpp"

#include "base/error.hpp"
#include "base/text.hpp"

#include <boost/json.hpp>

#include <cmath>

namespace kx::json {

using boost::json::value;

// Only the spelling that `std::to_string` gives becomes a number: "7" turns into 7, while "07"
// stays text, so the two remain different keys.
static Value keyOf(std::string_view text) {
  if (const auto number = readWholeNumber<int>(text); number && std::to_string(*number) == text) return *number;
  return text;
}

static Value read(const value& source) {
  switch (source.kind()) {
    case boost::json::kind::null: return {};
    case boost::json::kind::bool_: return source.get_bool();
    case boost::json::kind::int64: return source.get_int64();
    case boost::json::kind::uint64: return source.get_uint64();
    case boost::json::kind::double_:
      if (!std::isfinite(source.get_double())) throw Error("a number is too large");
      return source.get_double();
    case boost::json::kind::string: return std::string_view(source.get_string());
    case boost::json::kind::array: {
      RecordRef made = new Record;
      made->reserve(source.get_array().size(), 0);
      std::size_t position = 0;
      for (const value& element : source.get_array()) made->set(++position, read(element));
      return made;
    }
    case boost::json::kind::object: {
      RecordRef made = new Record;
      made->reserve(0, source.get_object().size());
      for (const auto& [name, element] : source.get_object()) made->set(keyOf(name), read(element));
      return made;
    }
  }
  return {};
}

Value parse(std::string_view text) {
  // Declared before the parser, as the tree that the parser builds lives in this memory.
  boost::json::monotonic_resource memory;
  boost::json::stream_parser parser(&memory);
  boost::system::error_code fault;
  const std::size_t taken = parser.write_some(text.data(), text.size(), fault);
  if (!fault) parser.finish(fault);
  // `write_some` stops after the first complete value, so only blanks may follow; in `{} x`, the x
  // is extra data.
  const bool isAll = text.find_first_not_of(" \t\r\n", taken) == std::string_view::npos;
  if (!fault && !isAll) fault = boost::json::error::extra_data;
  if (fault) throw Error(fault.message() + " at character " + std::to_string(utf8Length(text.substr(0, taken)) + 1));
  return read(parser.release());
}

static value convert(const Value& source, int depth) {
  // The outermost value has depth 0. The limit also ends the recursion for a record that contains
  // itself.
  if (depth > 64) throw Error("the record is nested too deeply for JSON");
  if (const bool* truth = source.truth()) return *truth;
  if (const std::string* text = source.text()) return boost::json::string(*text);
  if (const double* number = source.number()) {
    if (*number == std::trunc(*number) && std::abs(*number) < 0x1p53) return static_cast<std::int64_t>(*number);
    return *number;
  }
  const Record* record = source.record();
  if (record == nullptr) return nullptr;
  // Holds if the keys are exactly 1 to n. An empty record would fit too, but is written as `{}`.
  if (record->count() == record->length() && record->count() != 0) {
    boost::json::array made;
    for (const auto& [position, element] : *record) made.push_back(convert(element, depth + 1));
    return made;
  }
  boost::json::object made;
  for (const auto& [key, element] : *record) made[textOf(key)] = convert(element, depth + 1);
  return made;
}

std::string write(const Value& source) { return boost::json::serialize(convert(source, 0)); }

}  // namespace kx::json
