#pragma once

#include "consts/egame.hpp"

#include <optional>
#include <string>

/// The word filter: finds and masks the words of the table `FilterWord` in texts that players write. A word is a text
/// pattern. One without special characters matches simplified and traditional characters, in any case and width. Emojis
/// are the same as their symbols.
namespace kx::keyword_mgr {

/// The text itself if it is listed; else, if `precise`, a listed word found in it; else nothing. If there is no such
/// list, every text counts as filtered.
std::optional<std::string> isFilterWord(egame::KeyWrodType what, const std::string& word, bool precise = false);

/// The text with a "*" for each character of the listed words found in it; nothing if there is no such list.
std::optional<std::string> alterWord(egame::KeyWrodType what, const std::string& word);

}  // namespace kx::keyword_mgr
