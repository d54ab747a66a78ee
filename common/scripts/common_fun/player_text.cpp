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
#include <utility>

namespace kx::common_fun {

using egame::KeyWrodType;
using global::Faction;
using global::GameSet;

static TextCheck checkLength(std::string_view text, int least, int most) {
  const auto length = static_cast<int>(getStringLength(text));
  if (length < least) return {eopr::CheckNameTooLess, least};
  if (length > most) return {eopr::CheckNameTooLong, most};
  return {};
}

/// Allows letters, Chinese characters and symbols, but nothing invisible and no second form of the same character: no
/// white space, fillers, control characters, bidirectional and other format characters, combining marks, duplicates of
/// other characters, or characters without a glyph. Names can still look alike: some Greek and Cyrillic letters look
/// like Latin ones.
static bool isNameCharacter(char32_t character) {
  constexpr std::pair<char32_t, char32_t> ranges[] = {
      {0x21, 0x7e},       {0xa1, 0xac},       {0xae, 0x2ff},      {0x370, 0x377},     {0x37a, 0x37f},
      {0x384, 0x38a},     {0x38c, 0x38c},     {0x38e, 0x3a1},     {0x3a3, 0x482},     {0x48a, 0x52f},
      {0x1e00, 0x1eff},   {0x2010, 0x2027},   {0x2030, 0x205e},   {0x2070, 0x2071},   {0x2074, 0x208e},
      {0x2090, 0x209c},   {0x20a0, 0x20bf},   {0x2100, 0x218b},   {0x2190, 0x2426},   {0x2440, 0x244a},
      {0x2460, 0x27ff},   {0x2801, 0x2b73},   {0x2b76, 0x2b95},   {0x2b97, 0x2bff},   {0x3001, 0x3029},
      {0x3030, 0x303f},   {0x3041, 0x3096},   {0x309b, 0x30ff},   {0x3105, 0x312f},   {0x3131, 0x3163},
      {0x3165, 0x318e},   {0x3190, 0x31e3},   {0x31f0, 0x321e},   {0x3220, 0xa48c},   {0xac00, 0xd7a3},
      {0xfe30, 0xfe52},   {0xfe54, 0xfe66},   {0xfe68, 0xfe6b},   {0xff01, 0xff9f},   {0xffe0, 0xffe6},
      {0x1f300, 0x1f3fa}, {0x1f400, 0x1f6d7}, {0x1f900, 0x1f9ff}, {0x20000, 0x2a6df}, {0x2a700, 0x2b738},
      {0x2b740, 0x2b81d}, {0x2b820, 0x2cea1}, {0x2ceb0, 0x2ebe0}, {0x30000, 0x3134a}};
  return std::ranges::any_of(ranges, [&](const auto& range) {
    return range.first <= character && character <= range.second;
  });
}

/// The first character that names may not contain, if any.
static std::optional<std::string> forbiddenCharacter(std::string_view name) {
  for (std::string& character : splitString(name))
    if (!isNameCharacter(characterOf(character).value()) || global::SpString.contains(character))
      return std::move(character);
  return {};
}

constexpr const char* kReplacementCharacter = "\uFFFD";  // shown for invalid UTF-8

TextCheck checkName(const std::string& name, bool isServer) {
  if (!isUtf8(name)) return {eopr::CheckNameFilter};
  if (isServer && hostService(&Services::names).checkPlayerName(name)) return {eopr::LoginPlayerReName};
  if (TextCheck length = checkLength(name, GameSet::NameMinLength, GameSet::NameMaxLength); length.result != eopr::Ok)
    return length;
  if (keyword_mgr::isFilterWord(KeyWrodType::PlayerNameLimit, name, true)) return {eopr::CheckNameFilter};
  if (forbiddenCharacter(name)) return {eopr::CheckNameFilter};
  return {};
}

TextCheck checkFactionName(const std::string& name, bool isServer) {
  if (!isUtf8(name)) return {eopr::FactionNameFilter, kReplacementCharacter};
  if (isServer && hostService(&Services::names).checkFactionName(name)) return {eopr::FactionRepeatName};
  if (readNumber(name)) return {eopr::FactionNameNoNumber};
  if (TextCheck length = checkLength(name, Faction::NameMinLength, Faction::NameMaxLength); length.result != eopr::Ok)
    return length;
  if (const auto word = keyword_mgr::isFilterWord(KeyWrodType::PlayerNameLimit, name, true))
    return {eopr::FactionNameFilter, *word};
  if (const auto character = forbiddenCharacter(name)) return {eopr::FactionNameFilter, *character};
  return {};
}

TextCheck checkFactionDesc(const std::string& desc) {
  if (!isUtf8(desc)) return {eopr::FactionDescFilter, kReplacementCharacter};
  if (TextCheck length = checkLength(desc, Faction::DescMinLength, Faction::DescMaxLength); length.result != eopr::Ok)
    return length;
  if (const auto word = keyword_mgr::isFilterWord(KeyWrodType::MulitChatLimit, desc, true))
    return {eopr::FactionDescFilter, *word};
  return {};
}

static const global::Words& wordsFor(const global::NamePart& part, std::optional<egame::Sex> sex) {
  const bool hasSexes = part.randomInfoMale.size() != 0;
  if (!sex || !hasSexes) return part.randomInfo;
  return *sex == egame::Male ? part.randomInfoMale : part.randomInfoFemale;
}

static std::string composeName(std::optional<egame::Sex> sex) {
  std::string name;
  for (const global::NamePart& part : GameSet::RandomName) {
    const global::Words& words = wordsFor(part, sex);
    for (int time = 0; time < part.randomTimes; ++time)
      name += words[Layer::current().random().between(1, words.size())];
  }
  return name;
}

std::optional<std::string> randomName(bool isClient, std::optional<egame::Sex> sex) {
  for (int tries = 1;; ++tries) {
    std::string name = composeName(sex);
    if (isClient || !hostService(&Services::names).checkPlayerName(name)) return name;
    if (tries > 50) log::error("随机生成的角色名将要用尽,请更改算法!!!!!!!!");
    if (tries > 100) {
      log::error("随机生成的角色名将用尽,创建角色名失败!!!!!!!!");
      return {};
    }
  }
}

std::optional<int> getChatLimitTime(int lv, int vipLvl) {
  if (vipLvl > 0) return GameSet::ChatDelay.vip1;
  const int* delay = GameSet::ChatDelay.Lv.find(lv);
  return delay ? std::optional(*delay) : std::nullopt;
}

}  // namespace kx::common_fun
