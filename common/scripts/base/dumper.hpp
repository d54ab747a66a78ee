#pragma once

#include "base/value.hpp"

#include <string>

/// Writes any record as text that reads back as the same record:
///
///   return {
///       [2] = true,
///       name = "x y",
///       bag = {
///           count = 1,
///       },
///   }
namespace kx::dumper {

/// Entries are sorted by their keys as texts. A record that occurred before is written as "@reference", an object as
/// nil.
std::string dump(const Record& record);

/// Writes the dump to a file. False if that fails, which is logged as an error.
bool dump(const Record& record, const std::string& fileName);

/// Writes a file atomically, by renaming a temporary one. Only the owner can read the file.
bool writeFile(const std::string& fileName, std::string_view bytes);

}  // namespace kx::dumper
