/*
 * Lists login prizes as compile-time rows, each pairing a time in seconds with four item stacks.
 * Some rows add amounts in `rmb` and `vip`. Both structs are described to Boost, so reflection can
 * walk their fields.
 */
#pragma once

#include "global/setting.hpp"

namespace kx::global {

struct LoginPrizeItem {
  Id<"Item"> id;
  int count;
};
BOOST_DESCRIBE_STRUCT(LoginPrizeItem, (), (id, count))

struct LoginPrizeRow {
  int time;  // seconds
  Few<LoginPrizeItem, 4> items;
  // Filled in only together with `vip`: 99 with 1, and 199 with 5.
  std::optional<int> rmb{};
  std::optional<int> vip{};
};
BOOST_DESCRIBE_STRUCT(LoginPrizeRow, (), (time, items, rmb, vip))

// clang-format off
inline constexpr auto LoginPrize = rows<LoginPrizeRow>({
    { 86400, {{951125100, 1}, {951125200, 1}, {951125300, 1}, {951125400,  1}}},
    { 86400, {{951199926, 3}, {9541517,   1}, {9540044,   2}, {9540043,    5}},  99, 1},
    { 86400, {{951199926, 3}, {9541517,   1}, {9540044,   2}, {9540043,    5}}},
    {345600, {{951135100, 1}, {951135200, 1}, {951135300, 1}, {951135400,  1}}},
    {432000, {{951135100, 1}, {951135200, 1}, {951135300, 1}, {951135400,  1}}},
    { 86400, {{9541518,   1}, {951199936, 3}, {9540044,   5}, {9540043,   10}}, 199, 5},
});
// clang-format on

}  // namespace kx::global
