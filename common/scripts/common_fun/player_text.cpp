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

/// Characters that nobody sees (blanks, fillers, those that control a terminal, a line's direction or another character),
/// and the doubles of others: two names must not look alike.
static bool isDeceptive(char32_t character) {
  constexpr std::pair<char32_t, char32_t> ranges[] = {
      {0x00, 0x20},     {0x7f, 0xa0},     {0xad, 0xad},     {0x34f, 0x34f},   {0x61c, 0x61c},   {0x115f, 0x1160},
      {0x1680, 0x1680}, {0x17b4, 0x17b5}, {0x180b, 0x180f}, {0x2000, 0x200f}, {0x2028, 0x202f}, {0x205f, 0x206f},
      {0x2800, 0x2800}, {0x2e80, 0x2fdf}, {0x3000, 0x3000}, {0x3164, 0x3164}, {0xf900, 0xfaff}, {0xfe00, 0xfe0f},
      {0xfeff, 0xfeff}, {0xffa0, 0xffa0}, {0xfff0, 0xfffb}, {0x1bca0, 0x1bca3}, {0x1d173, 0x1d17a}, {0x1d400, 0x1d7ff},
      {0x2f800, 0x2fa1f}, {0xe0000, 0xe0fff}};
  return std::ranges::any_of(ranges, [&](const auto& range) {
    return range.first <= character && character <= range.second;
  });
}

/// A character that no name may contain, if there is one.
static std::optional<std::string> forbiddenCharacter(std::string_view name) {
  for (std::string& character : splitString(name))
    if (isDeceptive(characterOf(character).value()) || global::SpString.contains(character))
      return std::move(character);
  return {};
}

/// Stands for bytes that are no text.
constexpr const char* kNoText = "\uFFFD";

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
  if (!isUtf8(name)) return {eopr::FactionNameFilter, kNoText};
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
  if (!isUtf8(desc)) return {eopr::FactionDescFilter, kNoText};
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
