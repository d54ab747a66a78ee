#pragma once

#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

struct KongfuBreak {
  std::vector<Id<"Item">> needInfo;  // by slot, the break item that belongs in it
};
BOOST_DESCRIBE_STRUCT(KongfuBreak, (), (needInfo))

/// What the breaks of a kind of kung fu need, told by the white break items.
struct KongfuBreaksRow {
  static constexpr std::string_view kNeeded[] = {"each", "inTurn"};

  egame::KongfuAttrType attrType{};
  std::vector<Id<"Item">> each;    // by every break
  std::vector<Id<"Item">> inTurn;  // these fill the other slots, so that each is of use to somebody

  void complete();
  KongfuBreak at(egame::Quality quality, int turn) const;
};
BOOST_DESCRIBE_STRUCT(KongfuBreaksRow, (), (attrType, each, inTurn))

inline constinit Table<KongfuBreaksRow, &KongfuBreaksRow::attrType> KongfuBreaks{"Host/KongfuBreaks"};

}  // namespace kx::settings
