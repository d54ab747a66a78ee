#pragma once

#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

struct KongfuBreak {
  static constexpr std::string_view kNeeded[] = {"needInfo"};

  std::vector<Id<"Item">> needInfo;  // by slot, the break item that belongs in it
};
BOOST_DESCRIBE_STRUCT(KongfuBreak, (), (needInfo))

/// The breaks of kung fu of a kind, first to last. A kung fu has as many as its quality says.
struct KongfuBreaksRow {
  static constexpr std::string_view kNeeded[] = {"breakInfo"};

  egame::KongfuAttrType attrType{};
  std::vector<KongfuBreak> breakInfo;
};
BOOST_DESCRIBE_STRUCT(KongfuBreaksRow, (), (attrType, breakInfo))

inline constinit Table<KongfuBreaksRow, &KongfuBreaksRow::attrType> KongfuBreaks{"Host/KongfuBreaks"};

}  // namespace kx::settings
