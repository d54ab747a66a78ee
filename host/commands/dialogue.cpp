/*
 * Turns the rows of one drama segment into terminal text. A first pass collects the rows and
 * measures the widest speaker name, because the padding of even the first line depends on it. A
 * second pass fills in the words that vary with the player, and lays out names and speech.
 */
#include "host/commands/dialogue.hpp"

#include "host/commands/terminal.hpp"
#include "settings/Story/Drama.hpp"
#include "settings/Story/Mark.hpp"
#include "settings/placeholders.hpp"

#include <fmt/color.h>

namespace kx::host {

using settings::DramaRow;

/// The replacement for a token such as "1" (the player's name) or "2;3" (a group and a word of `Mark`).
static const std::string& wordFor(const std::string& token, const Listener& player) {
  if (token == "1") return player.name;
  // Group and word are single digits, and words count from 1: "2;3" reads `address.at(2)` of
  // `Mark[2]`. Groups other than 2 also depend on the sect, which counts from 1 here.
  const int group = token[0] - '0';
  const auto word = static_cast<std::size_t>(token[2] - '1');
  const settings::MarkRow& mark = settings::Mark[group];
  const settings::MarkForms& forms =
      group == 2 ? mark.address.at(word) : mark.sect.at(word).at(static_cast<std::size_t>(player.sect - 1));
  return forms[player.sex == egame::Female ? 1 : 0];
}

static std::string spoken(const DramaRow& line, const Listener& player) {
  std::vector<std::string> words;
  for (const std::string& token : line.param) words.push_back(wordFor(token, player));
  return settings::fillPlaceholders(line.content, words);
}

static fmt::text_style styleOf(const DramaRow& line) {
  return fmt::fg(line.name.empty() ? fmt::terminal_color::cyan : fmt::terminal_color::magenta);
}

std::string dialogue(int dramaId, int segment, const Listener& player, bool isColoured) {
  // The explicit reference type matters: `last` below keeps the address of the result, so it must
  // not be a temporary copy.
  const auto nameOf = [&](const DramaRow& line) -> const std::string& {
    return line.name.empty() ? player.name : line.name.shown;
  };
  const auto painted = [&](const std::string& text, const fmt::text_style& style) {
    return isColoured ? fmt::format(style, "{}", text) : text;
  };

  std::vector<const DramaRow*> lines;
  int width = 0;
  // Rows are numbered from 1, and the first gap ends the segment.
  for (int at = 1; const DramaRow* line = settings::Drama.find({dramaId, segment, at}); ++at) {
    lines.push_back(line);
    width = std::max(width, columnsOf(nameOf(*line)));
  }

  std::string text;
  const std::string* last = nullptr;
  for (const DramaRow* line : lines) {
    const std::string& name = nameOf(*line);
    const bool goesOn = last != nullptr && *last == name;
    last = &name;
    // Names are aligned right: with a width of 6, a name of 4 columns gets 2 spaces. A speaker who
    // goes on gets 6 spaces instead of his name.
    text += std::string(static_cast<std::size_t>(goesOn ? width : width - columnsOf(name)), ' ');
    if (!goesOn) text += painted(name, styleOf(*line));
    const std::string said = wrapped(spoken(*line, player), width + 2);
    const bool isThought = said.starts_with("（");
    text += "  " + (isThought ? painted(said, fmt::fg(fmt::terminal_color::bright_black)) : said) + '\n';
  }
  return text;
}

}  // namespace kx::host
