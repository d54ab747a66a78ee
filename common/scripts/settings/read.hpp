#pragma once

#include <cstddef>
#include <map>
#include <utility>

namespace boost::json {
class value;
}

/// A type can define its own form in JSON with a function `from`, whose source file includes `settings/row_reader.hpp`:
///
///   static AttrRange from(const Json& json);
namespace kx::settings {

using Json = boost::json::value;

bool isNumber(const Json& json);
bool isList(const Json& json);
bool isRecord(const Json& json);
std::size_t sizeOf(const Json& listOrRecord);

/// The sum of the weights, and the weights by number, which must be from `least` to `most`.
std::pair<int, std::map<int, int>> readWeights(const Json& json, int least, int most);

}  // namespace kx::settings
