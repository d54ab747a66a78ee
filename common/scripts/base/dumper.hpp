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

/// The entries stand in the order of their keys' texts. A record that was written already is "@reference", an object
/// is nil.
std::string dump(const Record& record);

/// The same into a file. False, and an error line, when it can't be written.
bool dump(const Record& record, const std::string& fileName);

/// Writes beside the file and renames, so that the file is whole or as it was; only its owner can read it.
bool writeFile(const std::string& fileName, std::string_view bytes);

}  // namespace kx::dumper
