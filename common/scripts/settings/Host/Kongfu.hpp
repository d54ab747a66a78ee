#pragma once

#include "base/i18n.hpp"
#include "settings/Host/KongfuBreaks.hpp"
#include "settings/Host/KongfuGrowth.hpp"

namespace kx::settings {

/// A kung fu with all its figures. The rows are generated from `Art` and `KongfuGrowth`.
struct KongfuRow {
  int id = 0;
  Text name;
  egame::KongfuAttrType attrType{};
  egame::Quality quality{};
  std::vector<Id<"Action">> action;      // its moves, in the order in which they are learned
  std::vector<int> activeId;             // the kung fu that must be in use as well for it to work; usually none
  std::vector<KongfuLv> lvList;          // by level, from 1
  std::map<int, KongfuPower> powerInfo;  // by realm, from 1
  std::map<int, KongfuBreak> breakInfo;  // by the number of breaks done; empty after the last one

  RowReference followsFrom() const { return {"Art", RowKey(id)}; }
  static void finish(std::vector<KongfuRow>& rows);
};
BOOST_DESCRIBE_STRUCT(KongfuRow, (), (id, name, attrType, quality, action, activeId, lvList, powerInfo, breakInfo))

inline constinit Table<KongfuRow> Kongfu{"Host/Kongfu"};

}  // namespace kx::settings
