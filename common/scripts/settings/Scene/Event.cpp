/*
 * Checks the events and scenarios and generates four tables from them. EventOne groups the events
 * by kind and sums their rates, while EventTwo collects the results of each event, including those
 * of the scenarios. EventOneCL and EventTwoCL are flat lists; the latter reads EventTwo rather
 * than Event, so that it also has the scenario results with their generated ids.
 */
#include "settings/Scene/Event.hpp"

#include "settings/Scene/Monster.hpp"
#include "settings/placeholders.hpp"

#include <fmt/core.h>

namespace kx::settings {

/// Without an opponent, the event would be lost.
static void checkOpponents(const EventResult& result) {
  // Heroes are kept in EventNpc, so Monster has no group of this type.
  if (result.type == code(SceneResult::Hero)) return;
  if (std::ranges::find(Monster, result.type, &MonsterRow::type) == Monster.end())
    convert::wrongValue(fmt::format("results: type must be 1 to 6, or 10 to {} in an encounter, not {}",
                                    std::prev(Monster.end())->type, result.type));
}

void EventRow::complete() const {
  constexpr int kEncounters = 2;
  if (kind() == kEncounters && (text.shown.empty() || text2.shown.empty()))
    convert::wrongValue("an encounter needs text and text2");
  if (dropList)
    for (const auto& gains : *dropList)
      if (std::ranges::count(gains, 0, &Id<"Item">::id) > 0)
        convert::wrongValue("dropList needs 3 items for each tier");
  for (const EventResult& result : results) {
    countPlaceholders(result.desc.shown);
    checkOpponents(result);
  }
}

void ScenarioRow::complete() const {
  if (endingsOf && !endings.empty()) convert::wrongValue("set endings or endingsOf, not both");
  countPlaceholders(opening.shown);
  for (const Ending& ending : endings) countPlaceholders(ending.text.shown);
}

// The results of scenarios have consecutive ids, with room for eight scenarios on each road.
constexpr std::size_t kEndings = 5, kMaxScenarios = 8;

void ScenarioRow::finish(std::vector<ScenarioRow>& rows) {
  if (rows.size() > kMaxScenarios)
    throw RowError(Scenario, rows[kMaxScenarios], fmt::format("at most {} scenarios", kMaxScenarios));
  for (ScenarioRow& scenario : rows) {
    // A scenario can borrow from a later row that has its own endings. If the model borrows too,
    // it must come earlier, since its endings are only filled in when the loop reaches it.
    const int model = scenario.endingsOf ? scenario.endingsOf->id : scenario.id;
    const auto like = std::ranges::find(rows, model, &ScenarioRow::id);
    if (like == rows.end() || like->endings.size() != kEndings)
      throw RowError(Scenario, scenario, fmt::format("a scenario needs {} endings", kEndings));
    if (scenario.endingsOf) scenario.endings = like->endings;
  }
}

// Events

void EventOneRow::finish(std::vector<EventOneRow>& rows) {
  for (const EventRow& event : Event) {
    if (event.kind() < 1 || event.kind() > 4)
      throw RowError(Event, event, "the id must be 1000 times the kind, 1 to 4, plus a number");
    // Only the last group is compared, so the events of a kind must be adjacent, or the kind would
    // get two rows.
    if (rows.empty() || rows.back().type != event.kind()) rows.push_back({event.kind(), 0, {}});
    rows.back().rate += event.rate;
    rows.back().info[event.id] = {event.id, event.rate, event.kind(), event.text, event.desc};
  }
}

void EventOneCLRow::finish(std::vector<EventOneCLRow>& rows) {
  for (const EventRow& event : Event)
    rows.push_back({event.id, event.kind(), event.desc, event.text, event.text2, event.dropList});
}

// Results

static int rateOf(SceneResult type) {
  switch (type) {
    case SceneResult::Won: return 610;
    case SceneResult::Draw: return 730;
    case SceneResult::Lost: return 335;
    case SceneResult::Avoided: return 75;
    // An ending of another type adds nothing to the event's total rate.
    default: return 0;
  }
}

/// Adds the results of all scenarios, which can happen on every road. The event's own results have precedence.
static void addScenarios(std::map<int, EventResult>& info, int road) {
  // Each road has 8 * 5 = 40 ids: road 1 starts at 20001, road 2 at 20041.
  int id = 20'001 + static_cast<int>(kMaxScenarios * kEndings) * (road - 1);
  for (const ScenarioRow& scenario : Scenario)
    for (const Ending& ending : scenario.endings) {
      EventResult result{id, rateOf(ending.type), static_cast<int>(ending.type), {}};
      result.desc.shown = scenario.opening.shown + "\n" + ending.text.shown;
      // An id that the event already uses keeps the event's result. The counter advances all the
      // same, so the ids of the endings behind it don't shift.
      info.emplace(id++, std::move(result));
    }
}

void EventTwoRow::finish(std::vector<EventTwoRow>& rows) {
  constexpr int kRoads = 4;
  for (const EventRow& event : Event) {
    EventTwoRow row{event.id, 0, {}};
    // The event's own results go in first, because emplace() never replaces an entry.
    for (const EventResult& result : event.results) row.info.emplace(result.id, result);
    // Events 1001 to 1004 are the roads. Event 2001 gives 1001 here, and so has only its own
    // results.
    const int road = event.id - 1000;
    if (road <= kRoads) addScenarios(row.info, road);
    // Summed after the merge, so that a scenario result displaced by the event's own isn't
    // counted.
    for (const auto& [id, result] : row.info) row.rate += result.rate;
    if (row.rate == 0) throw RowError(Event, event, "results is missing, or all their rates are 0");
    rows.push_back(std::move(row));
  }
}

void EventTwoCLRow::finish(std::vector<EventTwoCLRow>& rows) {
  // The key of info becomes the id of a row, so a result id shared by two events would appear
  // twice.
  for (const EventTwoRow& event : EventTwo)
    for (const auto& [id, result] : event.info) rows.push_back({id, event.eventId, result.type, result.desc});
}

}  // namespace kx::settings
