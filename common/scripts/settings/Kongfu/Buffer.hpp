#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// Per mille or a flat amount.
struct AttrChange {
  static constexpr std::string_view kNeeded[] = {"val"};

  int val = 0;
  egame::ValType valType = egame::ValType::Value;
};
BOOST_DESCRIBE_STRUCT(AttrChange, (), (val, valType))

/// A lasting bonus that a player takes into battle.
struct BufferRow {
  static constexpr std::string_view kNeeded[] = {"name", "desc"};
  static constexpr std::string_view kSigned[] = {"elseInfo"};
  int id = 0;
  Text name;
  Text desc;
  std::string icon;
  std::string effect;
  int rate = 1000;  // per mille
  egame::TargetType target = egame::TargetType::Self;
  std::map<egame::PlayerAttr, AttrChange> changeAttr;
  /// Bonuses for kung fu of a kind: damage and MP cost per mille, chances in per-mille points.
  std::map<egame::BufferKongfuType, std::map<egame::BufferAddType, std::array<int, 1>>> elseInfo;
  std::vector<Id<"Skill">> touchInfo;  // skills that are triggered on every action
};
BOOST_DESCRIBE_STRUCT(BufferRow, (), (id, name, desc, icon, effect, rate, target, changeAttr, elseInfo, touchInfo))

inline constinit Table<BufferRow> Buffer{"Kongfu/Buffer"};

}  // namespace kx::settings
