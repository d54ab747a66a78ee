#include "settings/Host/FilterWord.hpp"

#include "base/pattern.hpp"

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

void FilterWordRow::complete() const {
  if (word.empty()) convert::wrongValue("word matches every text");
  if (Pattern::isPlain(word)) return;
  if (standsAlone) convert::wrongValue("standsAlone has no effect on a word with special characters");
  std::optional<Pattern> pattern;
  try {
    pattern.emplace(word);
  } catch (const Error& fault) {
    convert::wrongValue(std::string("word is no pattern: ") + fault.what() + ". Put a % before special characters");
  }
  if (pattern->find("")) convert::wrongValue("word matches every text");
  if (hasChineseSet(word) || pattern->find(othersThanIn(word)))
    convert::wrongValue("word matches characters that it doesn't contain. Put a % before special characters, and write "
                        "a row for each Chinese character of a set");
}

}  // namespace kx::settings
