#pragma once

#include "global/RunsForSale.hpp"

namespace kx::global {

struct TrialHall {
  Phrase name;
  int count;                     // runs per day
  List<Id<"Copies">, 6> copies;  // by floor
};
BOOST_DESCRIBE_STRUCT(TrialHall, (), (name, count, copies))

/// The trial halls of the sects.
struct MenpaiCopies : RunsForSale {
  // clang-format off
  static constexpr auto Copies = rows<TrialHall>({  // by sect
      {"少林试炼堂", 5, {121, 122, 123, 124, 125, 126}},
      {"武当试炼堂", 5, {127, 128, 129, 130, 131, 132}},
      {"峨眉试炼堂", 5, {133, 134, 135, 136, 137, 138}},
      {"全真试炼堂", 5, {139, 140, 141, 142, 143, 144}},
      {"丐帮试炼堂", 5, {145, 146, 147, 148, 149, 150}},
      {"华山试炼堂", 5, {151, 152, 153, 154, 155, 156}},
      {"铜人试炼堂", 5, {157, 158, 159, 160, 161, 162}},
      {"古灯试炼堂", 5, {163, 164, 165, 166, 167, 168}},
      {"血枫试炼堂", 5, {169, 170, 171, 172, 173, 174}},
      {"明教试炼堂", 5, {175, 176, 177, 178, 179, 180}},
  });
  // clang-format on
};
BOOST_DESCRIBE_STRUCT(MenpaiCopies, (RunsForSale), (Copies))

}  // namespace kx::global
