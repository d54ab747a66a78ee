#pragma once

#include "global/setting.hpp"

namespace kx::global {

struct VipPackRow {
  int originalPrice;  // for display
  int presentPrice;   // charged
  Few<PrizeEntry, 3> PackId;
  bool enable = true;
};
BOOST_DESCRIBE_STRUCT(VipPackRow, (), (originalPrice, presentPrice, PackId, enable))

// clang-format off
/// The discounted packs, one for each VIP level from 1.
inline constexpr auto VipPack = rows<VipPackRow>({
    // price, now   items, each with its count
    {    50,     5, {{9541528,    1}, {9541513,   1}}},
    {    56,    10, {{9540019,    1}, {9541514,   1}}},
    {   140,    20, {{9540057,    5}, {9540019,   2}}},
    {   170,    50, {{95430006,   1}, {9540058,   2}}},
    {   300,   100, {{95430005,   1}, {9540059,   1}}},
    {  1100,   400, {{95430003,   1}, {9541538,  10}}},
    {   650,   250, {{9541515,    3}, {9541537,  10}, {9541539, 100}}},
    {  2100,  1000, {{95430005,   1}, {9520514,   1}}},
    {  1100,   500, {{9541516,    2}, {9541515,  10}, {9541514,  20}}},
    {  2600,  1300, {{95405050,   1}}},
    {  2500,  1200, {{9541517,    3}, {9541516,   8}, {9541539, 500}}},
    {  6800,  2500, {{9540058,  100}, {9540043, 100}}},
    {  7000,  2600, {{95405050,   2}, {95404050,  1}}},
    { 17700,  8000, {{9540059,  150}, {9540044, 150}}},
    { 80000, 40000, {{95406051,   1}}},
});
// clang-format on

}  // namespace kx::global
