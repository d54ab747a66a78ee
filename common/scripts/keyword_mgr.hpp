#pragma once

#include "consts/egame.hpp"

#include <optional>
#include <string>

/// The word filter: finds the words of the table `FilterWord` in texts that players choose, and masks them. A word is a
/// text pattern. A plain one is found in simplified and traditional characters, in any case and width.
namespace kx::keyword_mgr {

/// The text itself when it is listed; else, when `precise`, a listed word that is found in it; else nothing. Where
/// there is no such list, every text counts as filtered.
std::optional<std::string> isFilterWord(egame::KeyWrodType what, const std::string& word, bool precise = false);

/// The text with a "*" for each character of the listed words found in it; nothing where there is no such list.
std::optional<std::string> alterWord(egame::KeyWrodType what, const std::string& word);

}  // namespace kx::keyword_mgr
