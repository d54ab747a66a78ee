#include "host/commands/terminal.hpp"

#include "base/text.hpp"

#include <unistd.h>

#include <cstdlib>

namespace kx::host {

bool showsColour(std::FILE* out) { return isatty(fileno(out)) != 0 && std::getenv("NO_COLOR") == nullptr; }

int columnsOf(std::string_view text) {
  int columns = 0;
  for (std::size_t at = 0; at < text.size(); at += characterSize(text[at]))
    if (text[at] == '\x1b')
      at = std::min(text.find('m', at), text.size() - 1);
    else
      columns += characterSize(text[at]) == 3 ? 2 : 1;
  return columns;
}

static bool isOneOf(std::string_view character, std::string_view all) {
  return all.find(character) != std::string_view::npos;
}

static bool isOfWord(std::string_view character) {
  return character.size() == 1 && character != " ";
}

/// What stands together at the beginning of a text. No line begins with the end of a sentence, or of a quotation.
static std::string_view pieceOf(std::string_view text, Whole whole) {
  const auto characterAt = [&](std::size_t at) { return text.substr(at, characterSize(text[at])); };
  std::string_view last = characterAt(0);
  std::size_t size = last.size();
  while (size < text.size()) {
    const std::string_view next = characterAt(size);
    const bool isWhole = whole == Whole::Word ? isOfWord(last) && isOfWord(next) : !isOneOf(last, "，。！？；、");
    if (!isWhole && !isOneOf(next, "，。！？、；：”’）」』】》…—")) break;
    last = next;
    size += next.size();
  }
  return text.substr(0, size);
}

std::string wrapped(std::string_view text, int column, Whole whole) {
  std::string lines;
  int end = column;
  while (!text.empty()) {
    const std::string_view piece = pieceOf(text, whole);
    const int columns = columnsOf(piece);
    if (end + columns > kWidth && end > column) {
      lines += '\n' + std::string(static_cast<std::size_t>(column), ' ');
      end = column;
    }
    lines += piece;
    end += columns;
    text.remove_prefix(piece.size());
  }
  return lines;
}

}  // namespace kx::host
