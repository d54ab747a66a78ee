/*
 * Checks names and descriptions in a fixed order, where the first failed test decides the result,
 * and draws random names from word lists. Each check starts with the UTF-8 test, since the later
 * steps split the text into characters. Questions about taken names go to the host's service, and
 * only on a server. The limits, word lists and chat delays come from the global settings.
 */
#include "common_fun/player_text.hpp"

#include "base/layer.hpp"
#include "base/log.hpp"
#include "common_fun/text.hpp"
#include "global/Faction.hpp"
#include "global/GameSet.hpp"
#include "global/SpString.hpp"
#include "keyword_mgr.hpp"
#include "platform/names.hpp"

#include <algorithm>
#include <span>
#include <utility>

namespace kx::common_fun {

using egame::KeyWrodType;
using global::Faction;
using global::GameSet;

// Both bounds are allowed lengths. A failure carries the limit that was missed, as the argument
// for its message.
static TextCheck checkLength(std::string_view text, int least, int most) {
  const auto length = static_cast<int>(getStringLength(text));
  if (length < least) return {eopr::CheckNameTooLess, least};
  if (length > most) return {eopr::CheckNameTooLong, most};
  return {};
}

using Range = std::pair<char32_t, char32_t>;

static bool isIn(std::span<const Range> ranges, char32_t character) {
  return std::ranges::any_of(ranges, [&](const Range& range) {
    return range.first <= character && character <= range.second;
  });
}

/// Allows letters, Chinese characters and symbols, but nothing invisible and no second form of the same character: no
/// white space, fillers, control characters, bidirectional and other format characters, combining marks, duplicates of
/// other characters, or characters without a glyph. Names can still look alike: some Greek and Cyrillic letters look
/// like Latin ones.
static bool isNameCharacter(char32_t character) {
  // Both ends of a range are included, and gaps are deliberate exclusions: U+00AD, the soft
  // hyphen, falls between the second and third range, and U+3000, the ideographic space, just
  // before U+3001. U+FE0F is also absent, because its permission depends on the character before
  // it.
  constexpr Range ranges[] = {
      {0x21, 0x7e},       {0xa1, 0xac},       {0xae, 0x2ff},      {0x370, 0x377},     {0x37a, 0x37f},
      {0x384, 0x38a},     {0x38c, 0x38c},     {0x38e, 0x3a1},     {0x3a3, 0x482},     {0x48a, 0x52f},
      {0x1e00, 0x1eff},   {0x2010, 0x2027},   {0x2030, 0x205e},   {0x2070, 0x2071},   {0x2074, 0x208e},
      {0x2090, 0x209c},   {0x20a0, 0x20bf},   {0x2100, 0x218b},   {0x2190, 0x2426},   {0x2440, 0x244a},
      {0x2460, 0x27ff},   {0x2801, 0x2b73},   {0x2b76, 0x2b95},   {0x2b97, 0x2bff},   {0x3001, 0x3029},
      {0x3030, 0x303f},   {0x3041, 0x3096},   {0x309b, 0x30ff},   {0x3105, 0x312f},   {0x3131, 0x3163},
      {0x3165, 0x318e},   {0x3190, 0x31e3},   {0x31f0, 0x321e},   {0x3220, 0xa48c},   {0xac00, 0xd7a3},
      {0xfa0e, 0xfa0f},   {0xfa11, 0xfa11},   {0xfa13, 0xfa14},   {0xfa1f, 0xfa1f},   {0xfa21, 0xfa21},
      {0xfa23, 0xfa24},   {0xfa27, 0xfa29},   {0xfe30, 0xfe52},   {0xfe54, 0xfe66},   {0xfe68, 0xfe6b},
      {0xff01, 0xff9f},   {0xffe0, 0xffe6},   {0x1f004, 0x1f004}, {0x1f0cf, 0x1f0cf}, {0x1f170, 0x1f171},
      {0x1f17e, 0x1f17f}, {0x1f18e, 0x1f18e}, {0x1f191, 0x1f19a}, {0x1f1e6, 0x1f1ff}, {0x1f201, 0x1f202},
      {0x1f21a, 0x1f21a}, {0x1f22f, 0x1f22f}, {0x1f232, 0x1f23a}, {0x1f250, 0x1f251}, {0x1f300, 0x1f6d8},
      {0x1f6dc, 0x1f6ec}, {0x1f6f0, 0x1f6fc}, {0x1f7e0, 0x1f7eb}, {0x1f7f0, 0x1f7f0}, {0x1f900, 0x1f9ff},
      {0x1fa70, 0x1fa7c}, {0x1fa80, 0x1fa8a}, {0x1fa8e, 0x1fac6}, {0x1fac8, 0x1fac8}, {0x1facd, 0x1fadc},
      {0x1fadf, 0x1faea}, {0x1faef, 0x1faf8}, {0x20000, 0x2a6df}, {0x2a700, 0x2b738}, {0x2b740, 0x2b81d},
      {0x2b820, 0x2cea1}, {0x2ceb0, 0x2ebe0}, {0x30000, 0x3134a}};
  return isIn(ranges, character);
}

/// Symbols, many of which have a second form, as an emoji, which a following U+FE0F selects.
static bool isSymbol(char32_t character) {
  constexpr Range ranges[] = {{0xa9, 0xa9},     {0xae, 0xae},     {0x2010, 0x2bff}, {0x3030, 0x3030},
                              {0x303d, 0x303d}, {0x3297, 0x3297}, {0x3299, 0x3299}, {0x1f000, 0x1faff}};
  return isIn(ranges, character);
}

/// The first character that names may not contain, if any.
static std::optional<std::string> forbiddenCharacter(std::string_view name) {
  // False at the start, so a name can't begin with an emoji selector.
  bool isAfterSymbol = false;
  for (std::string& character : splitString(name)) {
    // `value` throws if there is no code point, so callers must have checked the UTF-8 first.
    const char32_t number = characterOf(character).value();
    // The selector is judged by its predecessor alone, and other characters must be in the ranges
    // and not in `SpString`. For example, U+00A9 followed by U+FE0F passes, but "a" followed by
    // U+FE0F doesn't.
    const bool isAllowed = character == kEmojiForm
                               ? isAfterSymbol
                               : isNameCharacter(number) && !global::SpString.contains(character);
    if (!isAllowed) return std::move(character);
    // The selector itself isn't a symbol, so a second one in a row is refused.
    isAfterSymbol = isSymbol(number);
  }
  return {};
}

constexpr const char* kReplacementCharacter = "\uFFFD";  // shown for invalid UTF-8

TextCheck checkName(const std::string& name, bool isServer) {
  if (!isUtf8(name)) return {eopr::CheckNameFilter};
  // This comes before the length and word tests, so a taken name is reported as taken even if it
  // would fail those too.
  if (isServer && hostService(&Services::names).checkPlayerName(name)) return {eopr::LoginPlayerReName};
  // Selectors don't count towards the length: a symbol with U+FE0F is as long as the symbol alone.
  // The word filter and the character test still get the full name.
  const TextCheck length = checkLength(withoutEmojiForms(name), GameSet::NameMinLength, GameSet::NameMaxLength);
  if (length.result != eopr::Ok) return length;
  if (keyword_mgr::isFilterWord(KeyWrodType::PlayerNameLimit, name, true)) return {eopr::CheckNameFilter};
  if (forbiddenCharacter(name)) return {eopr::CheckNameFilter};
  return {};
}

TextCheck checkFactionName(const std::string& name, bool isServer) {
  // The invalid bytes can't be shown in the message, so a replacement character stands in for
  // them.
  if (!isUtf8(name)) return {eopr::FactionNameFilter, kReplacementCharacter};
  if (isServer && hostService(&Services::names).checkFactionName(name)) return {eopr::FactionRepeatName};
  // Anything that `readNumber` accepts is refused, whatever its length.
  if (readNumber(name)) return {eopr::FactionNameNoNumber};
  const TextCheck length = checkLength(withoutEmojiForms(name), Faction::NameMinLength, Faction::NameMaxLength);
  if (length.result != eopr::Ok) return length;
  // Unlike `checkName`, the failures here name the offending word or character.
  if (const auto word = keyword_mgr::isFilterWord(KeyWrodType::PlayerNameLimit, name, true))
    return {eopr::FactionNameFilter, *word};
  if (const auto character = forbiddenCharacter(name)) return {eopr::FactionNameFilter, *character};
  return {};
}

// Differs from the name checks: emoji selectors count towards the length, another word list
// applies, and there is no test of single characters, so white space isn't refused here.
TextCheck checkFactionDesc(const std::string& desc) {
  if (!isUtf8(desc)) return {eopr::FactionDescFilter, kReplacementCharacter};
  if (TextCheck length = checkLength(desc, Faction::DescMinLength, Faction::DescMaxLength); length.result != eopr::Ok)
    return length;
  if (const auto word = keyword_mgr::isFilterWord(KeyWrodType::MulitChatLimit, desc, true))
    return {eopr::FactionDescFilter, *word};
  return {};
}

// An empty male list marks a part that is the same for both sexes. The common list also serves
// when no sex is given.
static const global::Words& wordsFor(const global::NamePart& part, std::optional<egame::Sex> sex) {
  const bool hasSexes = part.randomInfoMale.size() != 0;
  if (!sex || !hasSexes) return part.randomInfo;
  return *sex == egame::Male ? part.randomInfoMale : part.randomInfoFemale;
}

static std::string composeName(std::optional<egame::Sex> sex) {
  std::string name;
  for (const global::NamePart& part : GameSet::RandomName) {
    const global::Words& words = wordsFor(part, sex);
    // The words are indexed from 1 up to and including the size. A part may contribute several
    // words, each drawn independently, so the same one can repeat.
    for (int time = 0; time < part.randomTimes; ++time)
      name += words[Layer::current().random().between(1, words.size())];
  }
  return name;
}

std::optional<std::string> randomName(bool isClient, std::optional<egame::Sex> sex) {
  for (int tries = 1;; ++tries) {
    std::string name = composeName(sex);
    // A client returns its first draw without asking the service, so its name may be taken.
    if (isClient || !hostService(&Services::names).checkPlayerName(name)) return name;
    // Reached only after a taken name. The 51st to 100th of them log this warning and draw again;
    // the 101st logs both messages and gives up, which ends the otherwise endless loop.
    if (tries > 50) log::error("随机生成的角色名将要用尽,请更改算法!!!!!!!!");
    if (tries > 100) {
      log::error("随机生成的角色名将用尽,创建角色名失败!!!!!!!!");
      return {};
    }
  }
}

std::optional<int> getChatLimitTime(int lv, int vipLvl) {
  // Any VIP level gives the same delay, and the player's level is then ignored.
  if (vipLvl > 0) return GameSet::ChatDelay.vip1;
  const int* delay = GameSet::ChatDelay.Lv.find(lv);
  return delay ? std::optional(*delay) : std::nullopt;
}

}  // namespace kx::common_fun
