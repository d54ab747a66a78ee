#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// An opponent in an event, with the reward package that the event pays.
struct Opponent {
  static constexpr std::string_view kNeeded[] = {"priceId", "name"};
  static constexpr std::string_view kComputed[] = {"id"};

  int id = 0;
  Id<"Price"> priceId;
  int rate = 100;  // his weight in his group
  Text desc;       // a label for those who edit the tables
  Text name;
};
BOOST_DESCRIBE_STRUCT(Opponent, (), (id, priceId, rate, desc, name))

/// The opponents of a scene for a type of result, of whom one is drawn.
struct OpponentsRow {
  static constexpr std::string_view kComputed[] = {"rate"};
  static constexpr std::string_view kHidden[] = {"sceneId", "type"};

  int sceneId = 0;
  int type = 0;
  int rate = 0;  // the sum of the weights
  std::map<int, Opponent> info;

  void add(Opponent opponent);
};
BOOST_DESCRIBE_STRUCT(OpponentsRow, (), (sceneId, type, rate, info))

/// The opponents of the regular scenes, generated from the scenes and their casts.
struct MonsterRow : OpponentsRow {
  RowReference followsFrom() const { return {"Scene", RowKey(sceneId)}; }
  static void finish(std::vector<MonsterRow>& rows);
};
BOOST_DESCRIBE_STRUCT(MonsterRow, (OpponentsRow), ())
inline constinit Table<MonsterRow, &MonsterRow::sceneId, &MonsterRow::type> Monster{"Scene/Monster"};

/// What the client shows of the opponents.
struct MonsterCLRow {
  static constexpr std::string_view kHidden[] = {"id"};

  int id = 0;
  Text name;
  Text desc;
  egame::Quality quality{};

  static void finish(std::vector<MonsterCLRow>& rows);
};
BOOST_DESCRIBE_STRUCT(MonsterCLRow, (), (id, name, desc, quality))
inline constinit Table<MonsterCLRow> MonsterCL{"Scene/MonsterCL"};

/// The heroes of each scene, for results of type 6. Only the heroes of holidays have rows.
struct EventNpcRow : OpponentsRow {
  static constexpr std::string_view kNeeded[] = {"info"};

  void complete();
  void eachReference(const CheckReference& check) const { check("sceneId", "Scene", sceneId); }
  RowReference followsFrom() const { return {"Scene", RowKey(sceneId)}; }
  static void finish(std::vector<EventNpcRow>& rows);
};
BOOST_DESCRIBE_STRUCT(EventNpcRow, (OpponentsRow), ())
inline constinit Table<EventNpcRow, &EventNpcRow::sceneId, &EventNpcRow::type> EventNpc{"Scene/EventNpc"};

/// The hero of any scene. Throws if there is none.
const Opponent& heroOf(int heroId);

}  // namespace kx::settings
