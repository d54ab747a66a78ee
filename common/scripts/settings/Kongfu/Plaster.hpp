#pragma once

#include "consts/egame.hpp"
#include "settings/placeholders.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A kind of acupoint effect: what it changes, and against what. The amount is given where the effect is used.
struct PlasterRow {
  static constexpr std::string_view kNeeded[] = {"desc"};

  int id = 0;
  Text name;
  TextFormat desc;  // for the amount
  std::string icon;
  egame::BufferPlasterType bufferType{};
  int attrOne = 0;   // by type: a `KongfuAttrType`, `PlayerAttr`, `SkillEffectState`, `PlasterDamage` or a sect
  int attrTwo = -1;  // against a sect: a `PlasterMenpaiAttr`
  egame::ValType valType = egame::ValType::Ratio;

  void complete() const;
  void eachReference(const CheckReference& check) const;
};
BOOST_DESCRIBE_STRUCT(PlasterRow, (), (id, name, desc, icon, bufferType, attrOne, attrTwo, valType))

inline constinit Table<PlasterRow> Plaster{"Kongfu/Plaster"};

}  // namespace kx::settings
