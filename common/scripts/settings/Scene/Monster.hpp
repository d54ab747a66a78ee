#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// Somebody whom a character meets on its way. An event pays his reward package.
struct Opponent {
  static constexpr std::string_view kNeeded[] = {"priceId", "name"};

  int id = 0;
  Id<"Price"> priceId;
  int rate = 0;  // his weight in his group
  Text desc;     // a label for those who edit the tables
  Text name;
};
BOOST_DESCRIBE_STRUCT(Opponent, (), (id, priceId, rate, desc, name))

/// Those of whom one is drawn in a scene when an event ends with this type of result.
struct OpponentsRow {
  int sceneId = 0;
  int type = 0;
  int rate = 0;  // of all together
  std::map<int, Opponent> info;

  void add(Opponent opponent);
  Value toValue() const;
};
BOOST_DESCRIBE_STRUCT(OpponentsRow, (), (sceneId, type, rate, info))

/// The opponents of the regular scenes. They follow from the scenes and their casts.
struct MonsterRow : OpponentsRow {
  RowName followsFrom() const { return {"Scene", RowKey(sceneId)}; }
  static void finish(std::vector<MonsterRow>& rows);
};
BOOST_DESCRIBE_STRUCT(MonsterRow, (OpponentsRow), ())
inline constinit Table<MonsterRow, &MonsterRow::sceneId, &MonsterRow::type> Monster{"Scene/Monster"};

/// What the client shows of them.
struct MonsterCLRow {
  int id = 0;
  Text name;
  Text desc;
  egame::Quality quality{};

  static void finish(std::vector<MonsterCLRow>& rows);
  Value toValue() const;
};
BOOST_DESCRIBE_STRUCT(MonsterCLRow, (), (id, name, desc, quality))
inline constinit Table<MonsterCLRow> MonsterCL{"Scene/MonsterCL"};

/// The heroes of each scene, whom a result of type 6 brings. Rows are written for the heroes of holidays only.
struct EventNpcRow : OpponentsRow {
  void complete();
  RowName followsFrom() const { return {"Scene", RowKey(sceneId)}; }
  static void finish(std::vector<EventNpcRow>& rows);
};
BOOST_DESCRIBE_STRUCT(EventNpcRow, (OpponentsRow), ())
inline constinit Table<EventNpcRow, &EventNpcRow::sceneId, &EventNpcRow::type> EventNpc{"Scene/EventNpc"};

}  // namespace kx::settings
