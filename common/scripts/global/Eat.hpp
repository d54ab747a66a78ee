#pragma once

#include "global/setting.hpp"

namespace kx::global {

struct Meal {
  int upTime;  // hours of the day
  int downTime;
  int inTimeEnergy = 120;  // for a meal between these hours
  int outTimeEnergy = 60;
};
BOOST_DESCRIBE_STRUCT(Meal, (), (upTime, downTime, inTimeEnergy, outTimeEnergy))

/// Lunch and dinner, which give energy.
inline constexpr auto Eat = rows<Meal>({{12, 14}, {18, 20}});

}  // namespace kx::global
