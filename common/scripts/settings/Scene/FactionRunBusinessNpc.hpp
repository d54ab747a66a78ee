#pragma once

#include "base/i18n.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A team of opponents on a trade run: a single hero, three mixed heroes of the same way, or three of the same rank
/// from different scenes. Only the mixed teams have rows, which list their heroes.
struct FactionRunBusinessNpcRow {
  static constexpr std::string_view kComputed[] = {"sceneId", "tradeType", "carryMoney", "carryToken", "factionName"};

  int id = 0;
  int sceneId = 0;                       // their stop on the route
  std::array<int, 3> npcId{-1, -1, -1};  // heroes of `EventNpc`; -1: nobody
  int tradeType = 0;                     // 0 one hero, 1 three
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
