#pragma once

#include "consts/egame.hpp"
#include "settings/formula.hpp"
#include "settings/read.hpp"
#include "settings/table.hpp"

#include <fmt/core.h>

namespace kx::settings {

struct ItemCost {
  static constexpr std::string_view kNeeded[] = {"id", "num"};

  Id<"Item"> id;
  int num = 0;

  static constexpr auto kKey = &ItemCost::id;
};
BOOST_DESCRIBE_STRUCT(ItemCost, (), (id, num))

constexpr int kMostMoves = 5;  // of any kung fu

/// The cost of learning a move and its weight, by its position in the kung fu. Schedule 1 is for kung fu that players
/// learn, 2 for those that only opponents have.
struct MoveScheduleRow {
  static constexpr std::string_view kNeeded[] = {"needLv", "needMoney", "needInfo"};
  static constexpr std::string_view kSigned[] = {"rate"};
  static constexpr Numbered kNumbered = Numbered::FromOne;
  int id = 0;
  int position = 0;  // from 1
  int needLv = -1;
  int needMoney = -1;
  std::vector<ItemCost> needInfo;
  int rate = 0;                                     // the move's weight in the power figure of its kung fu
  egame::Quality rateFrom = egame::Quality::White;  // for kung fu of a lower quality, the weight is 0

  void complete() const {
    if (position > kMostMoves)
      convert::wrongValue(fmt::format("position must be at most {}: a kung fu has no more moves", kMostMoves));
    if (needLv > kHighestLv) convert::wrongValue(fmt::format("needLv must be at most {}", kHighestLv));
    if (rate > 0 && needMoney == 0) convert::wrongValue("needMoney must be positive: the move has a rate");
  }
};
BOOST_DESCRIBE_STRUCT(MoveScheduleRow, (), (id, position, needLv, needMoney, needInfo, rate, rateFrom))

inline constinit Table<MoveScheduleRow, &MoveScheduleRow::id, &MoveScheduleRow::position> MoveSchedule{
    "Kongfu/MoveSchedule"};

}  // namespace kx::settings
