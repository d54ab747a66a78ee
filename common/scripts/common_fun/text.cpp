/*
 * Splits UTF-8 texts into characters or at separators, and masks characters that GBK lacks. The
 * loops over characters consume the front of a local view, so the caller's text is left alone and
 * the results own their copies.
 */
#include "common_fun/text.hpp"

#include "base/pattern.hpp"

#include <algorithm>

namespace kx::common_fun {

std::vector<std::string> splitString(std::string_view str) {
  std::vector<std::string> characters;
  while (!str.empty()) characters.emplace_back(takeCharacter(str));
  return characters;
}

std::string vertString(std::string_view str) {
  std::string lines;
  for (const std::string& character : splitString(str)) lines += character + '\n';
  return lines;
}

std::vector<std::string> subString(std::string_view szFullString, std::string_view szSeparator) {
  std::vector<std::string> stretches;
  std::size_t from = 0;
  for (const auto& [begin, end] : Pattern(szSeparator).findAll(szFullString)) {
    // Skipping it keeps `from` in place, so the text isn't cut between characters.
    if (begin == end) continue;  // an empty match
    stretches.emplace_back(szFullString.substr(from, begin - from));
    from = end;
  }
  // The rest is added even if it is empty: "a;b;" split at ";" gives "a", "b" and "". The result
  // thus has at least one element.
  stretches.emplace_back(szFullString.substr(from));
  return stretches;
}

/// The GBK code page without ASCII: the first and the last character of each range.
constexpr std::u32string_view kInGbk =
    U"¤¤§¨°±··××àáèêìíòó÷÷ùúüüāāēēěěīīńńňňōōūūǎǎǐǐǒǒǔǔǖǖǘǘǚǚǜǜɑɑɡɡˇˇˉˋ˙˙ΑΡΣΩαρσωЁЁАяёё‐‐–‖‘’“”‥…‰‰′″‵‵※※€€℃℃℅℅℉℉№№"
    U"℡℡ⅠⅫⅰⅹ←↓↖↙∈∈∏∏∑∑∕∕√√∝∠∣∣∥∥∧∫∮∮∴∷∽∽≈≈≌≌≒≒≠≡≤≧≮≯⊕⊕⊙⊙⊥⊥⊿⊿⌒⌒①⑩⑴⒛─╋═╳▁▏▓▕■□▲△▼▽◆◇○○◎●◢◥★☆☉☉♀♀♂♂\u3000〃々〗〝〞"
    U"〡〩ぁん゛ゞァヶーヾㄅㄩ㈠㈩㈱㈱㊣㊣㎎㎏㎜㎞㎡㎡㏄㏄㏎㏎㏑㏒㏕㏕一龥\uf92c\uf92c\uf979\uf979\uf995\uf995"
    U"\uf9e7\uf9e7\uf9f1\uf9f1\ufa0c\ufa0f\ufa11\ufa11\ufa13\ufa14\ufa18\ufa18\ufa1f\ufa21\ufa23\ufa24\ufa27\ufa29"
    U"︰︱︳﹄﹉﹒﹔﹗﹙﹦﹨﹫！～￠￥";

static bool isInGbk(char32_t character) {
  // The table must stay sorted and paired. A character inside a range or at its end has an odd
  // number of bounds below it, as the range's first bound is counted without its last. The first
  // character of a range gives an even number and is found by the comparison.
  const std::size_t below = std::ranges::lower_bound(kInGbk, character) - kInGbk.begin();
  return below % 2 == 1 || (below < kInGbk.size() && kInGbk[below] == character);
}

/// The size of the first character, or of what is left of it if the text is malformed.
static std::size_t sizeOfFirst(std::string_view text) {
  const std::size_t whole = std::min(characterSize(text.front()), text.size());
  // Starting at 1 guarantees progress in `cheakString`, even on a stray byte.
  std::size_t size = 1;
  while (size < whole && (text[size] & 0xc0) == 0x80) ++size;
  return size;
}

std::string cheakString(std::string_view str) {
  std::string kept;
  kept.reserve(str.size());
  while (!str.empty()) {
    const std::string_view character = str.substr(0, sizeOfFirst(str));
    const auto known = characterOf(character);
    // The table omits ASCII, so single-byte characters are let through before it is consulted.
    if (characterSize(str.front()) == 1 || (known && isInGbk(*known)))
      kept += character;
    else
      kept += '*';
    str.remove_prefix(character.size());
  }
  return kept;
}

}  // namespace kx::common_fun
