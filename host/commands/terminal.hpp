#pragma once

#include <cstdio>
#include <string>
#include <string_view>

/// Formatting texts for a terminal.
namespace kx::host {

constexpr int kWidth = 100;

/// Whether to use colours: the stream is a terminal, and NO_COLOR isn't set.
bool showsColour(std::FILE* out);

/// The width of a text. Chinese characters and punctuation take two columns, colour codes none.
int columnsOf(std::string_view text);

/// Wraps a text after commas and stops, to at most `kWidth` columns. It starts in `column`, to which further lines are
/// indented.
std::string wrapped(std::string_view text, int column);

}  // namespace kx::host
