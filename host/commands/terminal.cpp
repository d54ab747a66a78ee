#include "host/commands/terminal.hpp"

#include "base/text.hpp"

#include <unistd.h>

#include <cstdlib>

namespace kx::host {

bool showsColour(std::FILE* out) { return isatty(fileno(out)) != 0 && std::getenv("NO_COLOR") == nullptr; }

int columnsOf(std::string_view text) {
  int columns = 0;
  for (std::size_t at = 0; at < text.size(); at += characterSize(text[at]))
    columns += characterSize(text[at]) == 3 ? 2 : 1;
  return columns;
}

/// No line begins with one of these.
static bool closes(std::string_view character) {
  return std::string_view("，。！？、；：”’）」』】》…—").find(character) != std::string_view::npos;
}

std::string wrapped(std::string_view text, int column) {
  std::string lines;
  int end = column;
  for (std::size_t at = 0, size = 0; at < text.size(); at += size) {
    size = characterSize(text[at]);
    const std::string_view character = text.substr(at, size);
    if (end + columnsOf(character) > kWidth - 2 && !closes(character)) {
      lines += '\n' + std::string(static_cast<std::size_t>(column), ' ');
      end = column;
    }
    lines += character;
    end += columnsOf(character);
  }
  return lines;
}

}  // namespace kx::host
