/*
 * Measures and wraps UTF-8 text by terminal columns rather than bytes. `wrapped` cuts the text
 * into clauses, measures each with `columnsOf` and starts a new line before one that no longer
 * fits.
 */
#include "host/commands/terminal.hpp"

#include "base/text.hpp"

#include <unistd.h>

#include <cstdlib>

namespace kx::host {

bool showsColour(std::FILE* out) { return isatty(fileno(out)) != 0 && std::getenv("NO_COLOR") == nullptr; }

int columnsOf(std::string_view text) {
  int columns = 0;
  // A colour code is skipped up to its `m`; without one, the rest of the text counts as nothing.
  for (std::size_t at = 0; at < text.size(); at += characterSize(text[at]))
    if (text[at] == '\x1b')
      at = std::min(text.find('m', at), text.size() - 1);
    else
      columns += characterSize(text[at]) == 3 ? 2 : 1;
  return columns;
}

/// The text up to the next comma or stop, including closing quotation marks.
static std::string_view clauseOf(std::string_view text) {
  static constexpr std::string_view kStops = "，。！？；、", kClosing = "，。！？；、”’）」』】…—";
  std::size_t size = 0;
  bool isOver = false;
  while (size < text.size()) {
    const std::string_view character = text.substr(size, characterSize(text[size]));
    // Further stops stay with the clause, so "？！" isn't split.
    if (isOver && kClosing.find(character) == std::string_view::npos) break;
    isOver = isOver || kStops.find(character) != std::string_view::npos;
    size += character.size();
  }
  return text.substr(0, size);
}

std::string wrapped(std::string_view text, int column) {
  std::string lines;
  int end = column;
  while (!text.empty()) {
    const std::string_view clause = clauseOf(text);
    const int columns = columnsOf(clause);
    // With 90 columns filled, a clause of 12 moves down, while one of 10 still fits. The second
    // condition avoids an empty line before a clause that is too long for any line.
    if (end + columns > kWidth && end > column) {
      lines += '\n' + std::string(static_cast<std::size_t>(column), ' ');
      end = column;
    }
    lines += clause;
    end += columns;
    text.remove_prefix(clause.size());
  }
  return lines;
}

}  // namespace kx::host
