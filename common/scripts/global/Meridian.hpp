/*
 * Publishes a single limit, 2, as a constant open to reflection.
 */
#pragma once

#include "global/setting.hpp"

namespace kx::global {

struct Meridian {
  static constexpr int limitLv = 2;
};
BOOST_DESCRIBE_STRUCT(Meridian, (), (limitLv))

}  // namespace kx::global
