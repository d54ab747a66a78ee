#pragma once

#include "global/setting.hpp"

namespace kx::global {

/// Where a battle report may be shared.
struct ShareChannels {
  bool private_;
  bool world;
};
BOOST_DESCRIBE_STRUCT(ShareChannels, (), (private_, world))

struct ShareFightReport {
  static constexpr int shareRmb = 2;
  // Seconds until a report is deleted: a shared one, and any other.
  static constexpr int shareDelTime = 3600;
  static constexpr int noShareDelTime = 300;

  // clang-format off
  static constexpr Map<ShareChannels, 11> Share{  // by the host's kind of battle
      //   private world
      { 1, {false, true}},
      { 2, {false, true}},
      { 3, {true,  false}},
      { 4, {false, true}},
      { 5, {false, true}},
      { 6, {true,  true}},
      { 7, {true,  true}},
      { 9, {true,  false}},
      {11, {true,  true}},
      {14, {false, true}},
      {15, {false, true}},
  };
  // clang-format on
};
BOOST_DESCRIBE_STRUCT(ShareFightReport, (), (shareRmb, shareDelTime, noShareDelTime, Share))

}  // namespace kx::global
