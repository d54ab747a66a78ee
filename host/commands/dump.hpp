#pragma once

#include <optional>
#include <string>

/// The command `kx dump`, which prints design tables and settings records.
namespace kx::host {

void printNames();

/// Prints a table, one of its rows, or a settings record. Returns false if it doesn't exist, after printing an error.
bool dump(const std::string& name, std::optional<int> id);

}  // namespace kx::host
