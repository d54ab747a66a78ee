#pragma once

#include "global/setting.hpp"

namespace kx::global {

struct BagExpansion {
  int Count;  // total extra slots
  int Rmb;    // price of this expansion
};
BOOST_DESCRIBE_STRUCT(BagExpansion, (), (Count, Rmb))

/// The slots of a bag.
struct BagCount {
  static constexpr int InitBagCount = 200;

  // clang-format off
  static constexpr auto AddCount = rows<BagExpansion>({
      { 15,  10}, { 30,  20}, { 45,  30}, { 60,  40}, { 75,  50}, { 90,   60},
      {105,  70}, {120,  90}, {135, 110}, {150, 130}, {165, 150}, {180,  180},
      {195, 210}, {210, 250}, {225, 290}, {240, 340}, {255, 400}, {270,  460},
      {285, 530}, {300, 610}, {315, 700}, {330, 800}, {345, 900}, {360, 1000},
  });
  // clang-format on
};
BOOST_DESCRIBE_STRUCT(BagCount, (), (InitBagCount, AddCount))

}  // namespace kx::global
