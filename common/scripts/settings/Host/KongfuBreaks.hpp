#pragma once

#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

struct KongfuBreak {
  std::vector<Id<"Item">> needInfo;  // by slot, the break item that belongs in it
};
BOOST_DESCRIBE_STRUCT(KongfuBreak, (), (needInfo))

/// The items for the breaks of a kind of kung fu. White items are listed; better ones follow by quality.
struct KongfuBreaksRow {
  static constexpr std::string_view kNeeded[] = {"each", "inTurn"};

  egame::KongfuAttrType attrType{};
  std::vector<Id<"Item">> each;    // for every break
  std::vector<Id<"Item">> inTurn;  // fill the other slots in turn, so that every item is used by some kung fu

  void complete();
  KongfuBreak at(egame::Quality quality, int turn) const;
};
BOOST_DESCRIBE_STRUCT(KongfuBreaksRow, (), (attrType, each, inTurn))

inline constinit Table<KongfuBreaksRow, &KongfuBreaksRow::attrType> KongfuBreaks{"Host/KongfuBreaks"};

}  // namespace kx::settings
