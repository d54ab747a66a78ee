#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A kind of acupoint effect: what is raised or lowered, and against what. Whoever names it brings the amount.
struct PlasterRow {
  int id = 0;
  Text name;
  Text desc;
  std::string icon;
  egame::BufferPlasterType bufferType{};
  int attrOne = 0;   // by kind: a `KongfuAttrType`, `PlayerAttr`, `SkillEffectState`, `PlasterDamage` or a sect
  int attrTwo = -1;  // against a sect: a `PlasterMenpaiAttr`
  egame::ValType valType = egame::ValType::Ratio;
};
BOOST_DESCRIBE_STRUCT(PlasterRow, (), (id, name, desc, icon, bufferType, attrOne, attrTwo, valType))

inline constinit Table<PlasterRow> Plaster{"Kongfu/Plaster"};

}  // namespace kx::settings
