/*
 * Turns reported events and titles into Chinese text, from the argument and the settings tables
 * alone, with no state kept. A single event is told as a story about its opponent, while those of
 * an absence are summed into one report. Both add a note if items were sold.
 */
#include "host/client/events.hpp"

#include "settings/Activity/Title.hpp"
#include "settings/Scene/Event.hpp"
#include "settings/Scene/Monster.hpp"
#include "settings/placeholders.hpp"

#include <fmt/ranges.h>

namespace kx::host {

static int soldOf(const SceneGains& gains) {
  int sold = 0;
  for (const auto& [itemId, units] : gains.item) sold += units.sell;
  return sold;
}

/// The text can have several placeholders for the opponent's name.
std::string tellEvent(const SceneEvent& event) {
  // An event without an `npcId` must have a `monsterId`.
  const std::string& name =
      (event.npcId ? settings::heroOf(*event.npcId).name : settings::MonsterCL[*event.monsterId].name).shown;
  const std::string& text = settings::EventTwoCL[event.twoId].desc;
  std::string told = settings::EventOneCL[event.oneId].desc.shown + "\n" +
                     settings::fillPlaceholders(text, std::vector(settings::countPlaceholders(text), name));
  if (const int sold = soldOf(event.price); sold > 0) told += "\n" + tr("包袱快满了，有%s件东西没带走，就地卖了。", sold);
  return told;
}

std::string tellEvents(const SceneEvents& events) {
  int items = 0;
  for (const auto& [itemId, units] : events.item) items += units.get;
  std::vector<std::string> gained;
  // Totals of zero leave no clause: 0 silver, 5 potential and 2 items give two clauses. With none
  // left, the sentence for empty hands is used, and the note on sales can still follow it.
  if (events.money > 0) gained.push_back(tr("银两多了%s", events.money));
  if (events.point > 0) gained.push_back(tr("潜能多了%s", events.point));
  if (items > 0) gained.push_back(tr("包袱里多了%s件东西", items));
  std::string told = gained.empty() ? tr("你不在的时候，腿自己走了一路，空着手回来的。")
                                    : tr("你不在的时候，腿自己走了一路：%s。", fmt::format("{}", fmt::join(gained, "，")));
  if (const int sold = soldOf(events); sold > 0) told += tr("另有%s件怕塞不下，腿也替你卖了。", sold);
  return told;
}

std::string tellTitle(const TitleGain& gain) {
  return tr("又有人叫你“%s”，这回你没有否认。", settings::Title[{gain.titleId, gain.titleLv}].name.shown);
}

}  // namespace kx::host
