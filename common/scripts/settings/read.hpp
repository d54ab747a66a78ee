#pragma once

#include <cstddef>
#include <map>
#include <utility>

namespace boost::json {
class value;
}

/// A row type can say how a part of it is written. It has a function `from`, whose source includes
/// `settings/row_reader.hpp`:
///
///   static AttrRange from(const Json& json);
namespace kx::settings {

using Json = boost::json::value;

bool isNumber(const Json& json);
bool isList(const Json& json);
bool isRecord(const Json& json);
std::size_t sizeOf(const Json& listOrRecord);

/// Weights by key, and their sum: for drawing one of them.
std::pair<int, std::map<int, int>> readWeights(const Json& json);

}  // namespace kx::settings
