#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// What limits a loadout of kung fu.
struct Kongfu {
  static constexpr int MaxKongfuUseNum = 6;
  static constexpr List<Id<"Kongfu">, 4> BaseKongfuId{1000, 1001, 1002, 1003};
  /// The most of a kind, by `KongfuAttrType`; 0 where a kind has no limit of its own.
  static constexpr List MaxKongfuTypeNum{0, 0, 0, 0, 1, 1, 1};
};
BOOST_DESCRIBE_STRUCT(Kongfu, (), (MaxKongfuUseNum, BaseKongfuId, MaxKongfuTypeNum))

}  // namespace kx::global
