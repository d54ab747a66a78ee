#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

struct KongfuAttr {
  egame::PlayerAttr key{};
  int val = 0;
};
BOOST_DESCRIBE_STRUCT(KongfuAttr, (), (key, val))

/// The figures of a kung fu at a level.
struct KongfuLv {
  int damage = 0;
  int mp = 0;  // what one use costs
  std::vector<KongfuAttr> attrs;
};
BOOST_DESCRIBE_STRUCT(KongfuLv, (), (damage, mp, attrs))

/// What a realm adds to the figures of the level: per mille of them, or an amount. The two attributes are the first and
/// the second of the level's.
struct KongfuPower {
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

struct KongfuBreak {
  std::vector<Id<"Item">> needInfo;  // by slot, the break item that belongs in it
};
BOOST_DESCRIBE_STRUCT(KongfuBreak, (), (needInfo))

/// A kung fu. A row gives the figures at some levels and realms, the first and the last among them; in between they
/// rise evenly.
struct KongfuRow {
  int id = 0;
  Text name;
  egame::KongfuAttrType attrType{};
  egame::Quality quality{};
  std::vector<Id<"Action">> action;    // its moves, in the order in which they are learned
  std::vector<int> activeId;  // the kung fu that have to be in use beside it before it works; as a rule none
  std::map<int, KongfuLv> lvList;        // by level, from 1
  std::map<int, KongfuPower> powerInfo;  // by realm, from 1
  std::vector<KongfuBreak> breakInfo;    // by the breaks done, from 0; the last needs nothing, as no break is left

  void complete();

  template <class Check>
  void eachName(Check check) const {
    for (const int needed : activeId) check("activeId", "Kongfu", needed);
  }
};
BOOST_DESCRIBE_STRUCT(KongfuRow, (), (id, name, attrType, quality, action, activeId, lvList, powerInfo, breakInfo))

inline constinit Table<KongfuRow> Kongfu{"Host/Kongfu"};

}  // namespace kx::settings
