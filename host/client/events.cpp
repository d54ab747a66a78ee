#include "host/client/events.hpp"

#include "settings/Activity/Title.hpp"
#include "settings/Scene/Event.hpp"
#include "settings/Scene/Monster.hpp"
#include "settings/placeholders.hpp"

namespace kx::host {

static const std::string& heroName(int heroId) {
  for (const settings::EventNpcRow& group : settings::EventNpc)
    if (const auto hero = group.info.find(heroId); hero != group.info.end()) return hero->second.name.shown;
  throw Error("unknown hero " + std::to_string(heroId));
}

/// The text can have several placeholders for the opponent's name.
std::string tellEvent(const SceneEvent& event) {
  const std::string& name = event.npcId ? heroName(*event.npcId) : settings::MonsterCL[*event.monsterId].name.shown;
  const std::string& text = settings::EventTwoCL[event.twoId].desc;
  return settings::fillPlaceholders(text, std::vector(settings::countPlaceholders(text), name));
}

std::string tellEvents(const SceneEvents& events) {
  int items = 0, sold = 0;
  for (const auto& [itemId, units] : events.item) {
    items += units.get;
    sold += units.sell;
  }
  std::string told =
      tr("你不在的时候，腿自己走了一路：银两多了%s，潜能多了%s，包袱里多了%s件东西。", events.money, events.point, items);
  if (sold > 0) told += tr("另有%s件塞不下，腿也替你卖了。", sold);
  return told;
}

std::string tellTitle(const TitleGain& gain) {
  return tr("又有人叫你“%s”，这回你没有否认。", settings::Title[{gain.titleId, gain.titleLv}].name.shown);
}

}  // namespace kx::host
