/*
 * Holds two settings, a break time in seconds and an amount of 3000.
 */
#pragma once

#include "global/setting.hpp"

namespace kx::global {

struct StudyTour {
  static constexpr int BreakTime = 172800;  // two days
  static constexpr int Rmb = 3000;
};
BOOST_DESCRIBE_STRUCT(StudyTour, (), (BreakTime, Rmb))

}  // namespace kx::global
