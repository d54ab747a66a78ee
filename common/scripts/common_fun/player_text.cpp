#include "common_fun/player_text.hpp"

#include "base/layer.hpp"
#include "base/log.hpp"
#include "common_fun/text.hpp"
#include "global/Faction.hpp"
#include "global/GameSet.hpp"
#include "global/SpString.hpp"
#include "keyword_mgr.hpp"
#include "platform/names.hpp"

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

static bool isControl(char c) { return (c >= 0 && c < ' ') || c == 127; }

/// A character that no name may contain, if there is one.
static std::optional<std::string> forbiddenCharacter(std::string_view name) {
  for (std::string& character : splitString(name))
    if (isControl(character.front()) || global::SpString.contains(character)) return std::move(character);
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
