#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// When the bonuses of `Vip::Item` begin anew.
struct ResetPayGiveRmb {
  static constexpr Date openTime{2015, 10, 13, 0, 0, 1};
};
BOOST_DESCRIBE_STRUCT(ResetPayGiveRmb, (), (openTime))

}  // namespace kx::global
