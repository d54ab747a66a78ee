#pragma once

#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

struct KongfuAttr {
  static constexpr std::string_view kNeeded[] = {"val"};

  egame::PlayerAttr key{};
  int val = 0;
};
BOOST_DESCRIBE_STRUCT(KongfuAttr, (), (key, val))

/// The figures of a kung fu at a level.
struct KongfuLv {
  static constexpr std::string_view kNeeded[] = {"mp"};

  int damage = 0;
  int mp = 0;  // cost of one use
  std::vector<KongfuAttr> attrs;
};
BOOST_DESCRIBE_STRUCT(KongfuLv, (), (damage, mp, attrs))

/// What a realm adds to the figures of the level, per mille or as a flat amount. The two attributes are the first two
/// of the level.
struct KongfuPower {
  static constexpr std::string_view kSigned[] = {"mpVal"};
  std::optional<egame::ValType> weiliType;
  int weiliVal = 0;
  std::optional<egame::ValType> mpType;
  int mpVal = 0;
  std::optional<egame::ValType> attrType1;
  int attrVal1 = 0;
  std::optional<egame::ValType> attrType2;
  int attrVal2 = 0;
};
BOOST_DESCRIBE_STRUCT(KongfuPower, (), (weiliType, weiliVal, mpType, mpVal, attrType1, attrVal1, attrType2, attrVal2))

/// The growth of kung fu of these kinds and this quality. A row lists the figures at some levels and realms, including
/// the first and the last; those in between are interpolated linearly. An attribute without a key is the kind's own,
/// such as `Sword`.
struct KongfuGrowthRow {
  egame::BufferKongfuType kinds{};
  egame::Quality quality{};
  std::map<int, KongfuLv> lvList;        // by level, from 1
  std::map<int, KongfuPower> powerInfo;  // by realm, from 1

  void complete();
};
BOOST_DESCRIBE_STRUCT(KongfuGrowthRow, (), (kinds, quality, lvList, powerInfo))

inline constinit Table<KongfuGrowthRow, &KongfuGrowthRow::kinds, &KongfuGrowthRow::quality> KongfuGrowth{
    "Host/KongfuGrowth"};

}  // namespace kx::settings
