#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// The limits of a kung-fu loadout.
struct Kongfu {
  static constexpr int MaxKongfuUseNum = 6;
  static constexpr List<Id<"Kongfu">, 4> BaseKongfuId{1000, 1001, 1002, 1003};
  /// The maximum number of each kind, by `KongfuAttrType`; 0 is no limit.
  static constexpr List MaxKongfuTypeNum{0, 0, 0, 0, 1, 1, 1};
};
BOOST_DESCRIBE_STRUCT(Kongfu, (), (MaxKongfuUseNum, BaseKongfuId, MaxKongfuTypeNum))

}  // namespace kx::global
