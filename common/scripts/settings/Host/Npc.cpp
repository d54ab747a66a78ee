#include "settings/Host/Npc.hpp"

#include "settings/Host/Kongfu.hpp"
#include "settings/Story/Chapter.hpp"

#include <cmath>

namespace kx::settings {

using Npcs = std::map<int, NpcRow>;
using enum egame::PlayerFightAttr;

constexpr double kPowerOfDamage = 20.38 / 6;  // what a kung fu's damage counts in fighting power
constexpr double kPowerOfAttack = 3.02;
constexpr double kShareOfKongfu = 0.4;

/// The power that a level asks for, which keeps growing where `fight` no longer does.
static double powerOf(const ChapterRow& level) {
  constexpr int lastThatGrows = 150, growth = 150;
  return level.id <= lastThatGrows ? level.fight : Chapter[lastThatGrows].fight + growth * (level.id - lastThatGrows);
}

/// As high as his experience allows, and no higher than his power.
static int levelOf(const NpcKongfu& kongfu, int most, double damage) {
  int lv = 1;
  for (const auto& [at, figures] : Kongfu[kongfu.kongfuId].lvList)
    if (at <= most && figures.damage <= damage) lv = at;
  return lv;
}

/// What he can do follows from his level. Who has no kung fu puts that much into his bite.
static void strengthen(NpcRow& npc, const ChapterRow& level) {
  const double power = powerOf(level), body = power * (1 - kShareOfKongfu), skill = power * kShareOfKongfu;
  for (NpcKongfu& kongfu : npc.kongfu) {
    kongfu.kongfuLv = levelOf(kongfu, level.id / 2, skill / kPowerOfDamage);
    kongfu.skillLv = (level.class_ + 2) / 2;
  }

  // so much of each for a thousand of power
  constexpr std::pair<egame::PlayerFightAttr, int> usual[] = {
      {Hp, 380}, {Mp, 170}, {Attk, 50}, {Def, 30},         {Fly, 4},            {Hit, 52},
      {Dodge, 17}, {Carom, 6}, {Crit, 20}, {HpRegeneracy, 5}, {MpRegeneracy, 24}};
  for (const auto& [attr, amount] : usual) npc.attrs[attr] = static_cast<int>(std::lround(amount * body / 1000));
  if (npc.kongfu.empty()) npc.attrs[Attk] += static_cast<int>(std::lround(skill / kPowerOfAttack));
}

static NpcRow eliteOf(const NpcRow& twin, int id) {
  constexpr int times = 3;
  NpcRow elite = twin;
  elite.id = id;
  for (auto& [attr, value] : elite.attrs) value *= times;
  return elite;
}

void NpcRow::finish(std::vector<NpcRow>& rows) {
  constexpr int elite = 1000;
  Npcs npcs;
  for (NpcRow& row : rows) npcs[row.id] = std::move(row);
  for (const ChapterRow& level : Chapter) {
    const int id = level.npc.front();
    if (level.id > elite) {
      npcs[id] = eliteOf(npcs.at(Chapter[level.id - elite].npc.front()), id);
      continue;
    }
    const auto npc = npcs.find(id);
    if (npc == npcs.end()) convert::wrongValue(fmt::format("level {} has no opponent: there is no {}", level.id, id));
    if (npc->second.attrs.empty()) strengthen(npc->second, level);
  }
  rows.clear();
  for (auto& [id, npc] : npcs) rows.push_back(std::move(npc));
}

}  // namespace kx::settings
