#include "common_fun/text.hpp"

#include "base/layer.hpp"
#include "base/pattern.hpp"

#include <iconv.h>

namespace kx::common_fun {

std::vector<std::string> splitString(std::string_view str) {
  std::vector<std::string> characters;
  for (std::size_t at = 0; at < str.size(); at += characterSize(str[at]))
    characters.emplace_back(str.substr(at, characterSize(str[at])));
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
    if (begin == end) continue;  // a pattern that also matches nothing
    stretches.emplace_back(szFullString.substr(from, begin - from));
    from = end;
  }
  stretches.emplace_back(szFullString.substr(from));
  return stretches;
}

/// Opening a converter takes longer than a text does, so each thread keeps one.
class GbkConverter {
 public:
  GbkConverter() : mHandle(iconv_open("GBK", "UTF-8")) {
    if (mHandle == reinterpret_cast<iconv_t>(-1)) throw Error("this system doesn't know GBK");
  }
  ~GbkConverter() { iconv_close(mHandle); }
  GbkConverter(const GbkConverter&) = delete;
  GbkConverter& operator=(const GbkConverter&) = delete;

  bool canHold(std::string_view character) {
    if (character.size() > 3) return false;  // the converter drops some of these without a word
    char* from = const_cast<char*>(character.data());
    std::size_t left = character.size();
    char gbk[4];
    char* to = gbk;
    std::size_t room = sizeof(gbk);
    return iconv(mHandle, &from, &left, &to, &room) != static_cast<std::size_t>(-1);
  }

 private:
  iconv_t mHandle;
};

/// The bytes of the first character, or of what is left of it in a broken text.
static std::size_t sizeOfFirst(std::string_view text) {
  const std::size_t whole = std::min(characterSize(text.front()), text.size());
  std::size_t size = 1;
  while (size < whole && (text[size] & 0xc0) == 0x80) ++size;
  return size;
}

std::string cheakString(std::string_view str) {
  std::string kept;
  kept.reserve(str.size());
  while (!str.empty()) {
    const std::string_view character = str.substr(0, sizeOfFirst(str));
    const bool isOneByte = characterSize(str.front()) == 1;
    if (isOneByte || state<GbkConverter>().canHold(character))
      kept += character;
    else
      kept += '*';
    str.remove_prefix(character.size());
  }
  return kept;
}

}  // namespace kx::common_fun
