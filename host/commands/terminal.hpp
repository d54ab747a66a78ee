#pragma once

#include <cstdio>
#include <string>
#include <string_view>

/// Texts to read in a terminal.
namespace kx::host {

constexpr int kWidth = 100;

/// Whether a stream shows colours: it is a terminal, and NO_COLOR isn't set.
bool showsColour(std::FILE* out);

/// Chinese characters and their punctuation take two columns, what sets a colour takes none.
int columnsOf(std::string_view text);

/// A text that begins in a column, with line breaks behind its commas and stops where it would be too wide. All its
/// lines begin in that column.
std::string wrapped(std::string_view text, int column);

}  // namespace kx::host
