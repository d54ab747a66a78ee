#pragma once

#include "base/i18n.hpp"
#include "settings/table.hpp"

/// Events of a travelling character. An event of a kind is drawn, then one of its results. The tables for both, and
/// those of the client, are generated from `Event` and `Scenario`.
namespace kx::settings {

/// The type of a result, which selects a group of the scene's opponents.
enum class SceneResult { Treasure = 1, Won = 2, Draw = 3, Lost = 4, Avoided = 5, Hero = 6 };
KX_DESCRIBE_CODES(SceneResult, Treasure, Won, Draw, Lost, Avoided, Hero)

struct EventResult {
  static constexpr std::string_view kNeeded[] = {"id", "rate", "type", "desc"};

  int id = 0;
  int rate = -1;
  int type = 0;     // a `SceneResult`; from 10 on, the outcomes of encounters
  TextFormat desc;  // every placeholder is for the opponent's name

  static constexpr auto kKey = &EventResult::id;
};
BOOST_DESCRIBE_STRUCT(EventResult, (), (id, rate, type, desc))

/// Possible rewards of an encounter, by tier.
using EventGains = std::array<std::array<Id<"Item">, 3>, 6>;

struct EventRow {
  static constexpr std::string_view kNeeded[] = {"desc"};

  int id = 0;    // starts with its kind
  int rate = 0;  // 0: not in play
  Text text;     // of an encounter: a mark of one character ...
  Text text2;    // ... and its title
  Text desc;
  std::optional<EventGains> dropList;
  std::vector<EventResult> results;  // in addition to those of the scenarios

  int kind() const { return id / 1000; }
  void complete() const;
};
BOOST_DESCRIBE_STRUCT(EventRow, (), (id, rate, text, text2, desc, dropList, results))
inline constinit Table<EventRow> Event{"Scene/Event"};

struct Ending {
  static constexpr std::string_view kNeeded[] = {"type", "text"};

  SceneResult type{};
  TextFormat text;
};
BOOST_DESCRIBE_STRUCT(Ending, (), (type, text))

/// A meeting on the road with five possible endings.
struct ScenarioRow {
  static constexpr std::string_view kNeeded[] = {"opening"};
  static constexpr Numbered kNumbered = Numbered::FromOne;

  int id = 0;
  TextFormat opening;
  std::vector<Ending> endings;
  std::optional<Id<"Scenario">> endingsOf;  // the scenario whose endings this one shares

  void complete() const;
  static void finish(std::vector<ScenarioRow>& rows);
};
BOOST_DESCRIBE_STRUCT(ScenarioRow, (), (id, opening, endings, endingsOf))
inline constinit Table<ScenarioRow> Scenario{"Scene/Scenario"};

struct EventOneInfo {
  int id = 0;
  int rate = 0;
  int type = 0;  // its kind
  Text text;
  Text desc;
};
BOOST_DESCRIBE_STRUCT(EventOneInfo, (), (id, rate, type, text, desc))

/// The events of a kind: 1 on the road, 2 encounters, 4 visits of heroes.
struct EventOneRow {
  static constexpr std::string_view kHidden[] = {"type"};

  int type = 0;
  int rate = 0;
  std::map<int, EventOneInfo> info;

  static void finish(std::vector<EventOneRow>& rows);
};
BOOST_DESCRIBE_STRUCT(EventOneRow, (), (type, rate, info))
inline constinit Table<EventOneRow, &EventOneRow::type> EventOne{"Scene/EventOne"};

struct EventOneCLRow {
  static constexpr std::string_view kHidden[] = {"id"};

  int id = 0;
  int type = 0;
  Text desc;
  Text text;
  Text text2;
  std::optional<EventGains> dropList;

  static void finish(std::vector<EventOneCLRow>& rows);
};
BOOST_DESCRIBE_STRUCT(EventOneCLRow, (), (id, type, desc, text, text2, dropList))
inline constinit Table<EventOneCLRow> EventOneCL{"Scene/EventOneCL"};

/// The results of an event.
struct EventTwoRow {
  static constexpr std::string_view kHidden[] = {"eventId"};

  int eventId = 0;
  int rate = 0;
  std::map<int, EventResult> info;

  static void finish(std::vector<EventTwoRow>& rows);
};
BOOST_DESCRIBE_STRUCT(EventTwoRow, (), (eventId, rate, info))
inline constinit Table<EventTwoRow, &EventTwoRow::eventId> EventTwo{"Scene/EventTwo"};

struct EventTwoCLRow {
  static constexpr std::string_view kHidden[] = {"id"};

  int id = 0;
  int eventId = 0;
  int type = 0;
  TextFormat desc;

  static void finish(std::vector<EventTwoCLRow>& rows);
  RowReference followsFrom() const { return {"Event", RowKey(eventId)}; }
};
BOOST_DESCRIBE_STRUCT(EventTwoCLRow, (), (id, eventId, type, desc))
inline constinit Table<EventTwoCLRow> EventTwoCL{"Scene/EventTwoCL"};

}  // namespace kx::settings
