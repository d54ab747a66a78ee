#pragma once

#include <optional>
#include <string>

/// The commands `kx dump` and `kx texts`: what the design tables and the settings records hold.
namespace kx::host {

void printNames();

/// Prints a table, one of its rows, or a settings record. False where there is none; then it says what there is.
bool dump(const std::string& name, std::optional<int> id);

/// Prints the displayed texts as a gettext template. What would stop a server or a client stops it, and so the build.
void printTexts();

}  // namespace kx::host
