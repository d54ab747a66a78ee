#include "settings/Host/FilterWord.hpp"

#include "base/pattern.hpp"
#include "base/text.hpp"

namespace kx::settings {

/// All Chinese characters that the word doesn't contain.
static std::string othersThanIn(std::string_view word) {
  std::string others;
  for (int number = 0x4e00; number <= 0x9fff; ++number) {
    const std::string character{static_cast<char>(0xe0 | number >> 12), static_cast<char>(0x80 | (number >> 6 & 0x3f)),
                                static_cast<char>(0x80 | (number & 0x3f))};
    if (word.find(character) == word.npos) others += character;
  }
  return others;
}

/// Whether a set contains Chinese characters, such as "[微威]信". It matches each of their bytes, which others have, too.
static bool hasChineseSet(const std::string& word) {
  const Pattern set("[^%%]%[[^%]]*[\x80-\xff]");  // a bracket without a % before it opens a set
  return set.find(" " + word).has_value();
}

/// Whether `*`, `-` or `?` follows a letter, a digit or a Chinese character, and so makes that optional: "G-M" matches
/// each "M". A final `+` is a mistake, too: "V+" matches each "V".
static bool hasOptionalCharacter(std::string_view word) {
  bool isCharacter = false;  // before the current one
  for (std::size_t at = 0; at < word.size(); ++at) {
    const auto c = static_cast<unsigned char>(word[at]);
    if (isCharacter && (c == '*' || c == '-' || c == '?' || (c == '+' && at + 1 == word.size()))) return true;
    isCharacter = std::isalnum(c) || c >= 0x80;
    if (c == '%') ++at;
    if (c == '[') at = std::min(word.find(']', at), word.size());
  }
  return false;
}

void FilterWordRow::complete() const {
  if (withoutEmojiForms(word).empty()) convert::wrongValue("word matches every text");
  if (Pattern::isPlain(word)) return;
  if (standsAlone) convert::wrongValue("standsAlone has no effect on a word with special characters");
  std::optional<Pattern> pattern;
  try {
    pattern.emplace(word);
  } catch (const Error& fault) {
    convert::wrongValue(std::string("word is no pattern: ") + fault.what() + ". Put a % before special characters");
  }
  if (pattern->find("")) convert::wrongValue("word matches every text");
  if (hasOptionalCharacter(word))
    convert::wrongValue("the character before *, - or ? is optional, and a final + has no effect. Put a % before "
                        "special characters. For an optional character, write two rows, or if it is a Latin letter, "
                        "put it in brackets: http[s]?://");
  if (hasChineseSet(word) || pattern->find(othersThanIn(word)))
    convert::wrongValue("word matches characters that it doesn't contain. Put a % before special characters, and write "
                        "a row for each Chinese character of a set");
}

}  // namespace kx::settings
