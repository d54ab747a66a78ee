#pragma once

#include <optional>
#include <string>

/// The commands `kx dump` and `kx texts`, which print design tables and settings records.
namespace kx::host {

void printNames();

/// Prints a table, one of its rows, or a settings record. Returns false if it doesn't exist, after printing an error.
bool dump(const std::string& name, std::optional<int> id);

/// Prints the displayed texts as a gettext template. What would stop a server or a client stops it, and so the build.
void printTexts();

}  // namespace kx::host
