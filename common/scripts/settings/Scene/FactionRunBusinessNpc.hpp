#pragma once

#include "base/i18n.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A team that others meet on a trade run: a hero alone, three heroes of one way as they happened to meet, or three of
/// the same rank from different scenes. Rows are written for the second kind, and say who they are.
struct FactionRunBusinessNpcRow {
  int id = 0;
  int sceneId = 0;                      // the stop of the run's route where they stand
  std::array<int, 3> npcId{-1, -1, -1};  // heroes of `EventNpc`; -1: nobody
  int tradeType = 0;                    // 0 one hero, 1 three
  int tradeNum = 1;
  int carryMoney = 0;
  int carryToken = 0;
  Text factionName;

  void complete() const;
  static void finish(std::vector<FactionRunBusinessNpcRow>& rows);
};
BOOST_DESCRIBE_STRUCT(FactionRunBusinessNpcRow, (), (id, sceneId, npcId, tradeType, tradeNum, carryMoney, carryToken,
                                                     factionName))

inline constinit Table<FactionRunBusinessNpcRow> FactionRunBusinessNpc{"Scene/FactionRunBusinessNpc"};

}  // namespace kx::settings
