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

/// What a line break leaves whole: words of letters and digits, or all that stands between two commas.
enum class Whole { Word, Clause };

/// A text that begins in a column, with line breaks where it would be too wide. All its lines begin in that column.
std::string wrapped(std::string_view text, int column, Whole whole = Whole::Word);

}  // namespace kx::host
