#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// The time at which the one-time bonuses of `Vip::Item` are reset.
struct ResetPayGiveRmb {
  static constexpr Date openTime{2015, 10, 13, 0, 0, 1};
};
BOOST_DESCRIBE_STRUCT(ResetPayGiveRmb, (), (openTime))

}  // namespace kx::global
