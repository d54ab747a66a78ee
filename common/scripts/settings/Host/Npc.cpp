#include "settings/Host/Npc.hpp"

#include "global/Arena.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Story/Chapter.hpp"
#include "settings/Story/numbering.hpp"

#include <fmt/core.h>

#include <cmath>

namespace kx::settings {

using enum egame::PlayerFightAttr;

constexpr double kPowerOfDamage = 20.38 / 6;  // fighting power per point of a kung fu's damage
constexpr double kPowerOfAttack = 3.02;
constexpr double kShareOfKongfu = 0.4;
constexpr int kGrowth = 150;   // of the power per story level
constexpr int kLeastHp = 200;  // added to all HP, so that beginners can't win with a single hit

/// The power that a level requires. It keeps growing after `fight` stops.
static int powerOf(const ChapterRow& level) {
  constexpr int lastThatGrows = 150;
  return level.id <= lastThatGrows ? level.fight : Chapter[lastThatGrows].fight + kGrowth * (level.id - lastThatGrows);
}

/// The highest level, up to `most`, whose damage doesn't exceed `damage`.
static int levelOf(const NpcKongfu& kongfu, int most, double damage) {
  const auto& levels = Kongfu[kongfu.kongfuId].lvList;
  int lv = std::min(most, static_cast<int>(levels.size()));
  while (lv > 1 && levels[lv - 1].damage > damage) --lv;
  return std::max(lv, 1);
}

/// Opponents in the arena have the power of players, which overstates their strength compared with opponents in the
/// story. This converts it to the story's scale.
static int worthOf(const NpcRow& npc) {
  constexpr int kFirst = 60'000;
  if (npc.id < global::Arena::MatchNpc.MinNpcId) return npc.power;
  return static_cast<int>(std::lround(0.55 * std::min(npc.power, kFirst) + 0.2 * std::max(npc.power - kFirst, 0)));
}

static void strengthen(NpcRow& npc) {
  if (npc.power == 0) convert::wrongValue("power is missing, and no story level has this opponent");
  const int power = worthOf(npc);
  const double body = power * (1 - kShareOfKongfu), skill = power * kShareOfKongfu;
  const int level = 1 + (power - Chapter[1].fight) / kGrowth;  // the story level with this power, also beyond the last
  const int tier = tierOf(std::min(level, kLevels));
  for (NpcKongfu& kongfu : npc.kongfu) {
    kongfu.kongfuLv = levelOf(kongfu, level / 2, skill / kPowerOfDamage);
    kongfu.skillLv = (tier + 2) / 2;
  }

  // per 1000 power
  constexpr std::pair<egame::PlayerFightAttr, int> usual[] = {
      {Hp, 170},   {Mp, 170},  {Attk, 90}, {Def, 30},         {Fly, 4},           {Hit, 52},
      {Dodge, 17}, {Carom, 6}, {Crit, 20}, {HpRegeneracy, 5}, {MpRegeneracy, 24}};
  for (const auto& [attr, amount] : usual) {
    const bool isUnarmed = attr == Attk && npc.kongfu.empty();
    npc.attrs[attr] = static_cast<int>(std::lround(amount * body / 1000 + (isUnarmed ? skill / kPowerOfAttack : 0)));
  }
  npc.attrs[Hp] += kLeastHp;
}

/// The arena has opponents of every power. Each written row is repeated until the next one.
static void fillArena(std::vector<NpcRow>& rows) {
  constexpr global::ArenaMatchNpc arena = global::Arena::MatchNpc;
  const auto first = std::ranges::lower_bound(rows, arena.MinNpcId, {}, &NpcRow::id);
  std::vector<NpcRow> written{std::move_iterator(first), std::move_iterator(rows.end())};
  rows.erase(first, rows.end());
  if (written.empty() || written.front().id != arena.MinNpcId)
    convert::wrongValue(fmt::format("the arena's weakest opponent, {}, is missing", arena.MinNpcId));
  auto next = written.begin();
  for (int id = arena.MinNpcId; id <= arena.MaxNpcId; ++id) {
    if (next != written.end() && next->id == id) ++next;
    NpcRow& npc = rows.emplace_back(*std::prev(next));
    npc.id = id;
    npc.power = 2 * arena.FightAbs * (id - arena.MinNpcId + 1);
  }
  if (next != written.end()) throw RowError(Npc, *next, fmt::format("the arena's last opponent is {}", arena.MaxNpcId));
}

/// The opponent of a story level, whose power depends on this level alone.
static NpcRow& opponentOf(const ChapterRow& level, std::vector<NpcRow>& rows, std::map<int, int>& levels) {
  const int id = level.npc.front();
  NpcRow* const npc = findRow(rows, id);
  if (npc == nullptr) convert::wrongValue(fmt::format("npc: Npc has no row {}", id));
  if (const auto [first, isNew] = levels.emplace(id, level.id); !isNew)
    convert::wrongValue(fmt::format("npc: {} is the opponent of level {} already", id, first->second));
  if (npc->power != 0) convert::wrongValue(fmt::format("npc: {} has a power of his own, for other battles", id));
  return *npc;
}

void NpcRow::complete() const {
  const NpcRow usual;
  const bool hasStrength = strength != usual.strength || eliteStrength != usual.eliteStrength;
  const bool isInArena = id >= global::Arena::MatchNpc.MinNpcId;
  if (isInArena && (power != 0 || hasStrength))
    convert::wrongValue("power follows from the id in the arena: leave out power, strength and eliteStrength");
  if (power != 0 && hasStrength)
    convert::wrongValue("strength and eliteStrength only count in the story: change power instead");
}

void NpcRow::finish(std::vector<NpcRow>& rows) {
  fillArena(rows);
  std::map<int, int> levels;  // by opponent
  std::vector<NpcRow> elites;
  for (const ChapterRow& level : Chapter) {
    if (level.diffId != 1) continue;
    makeFrom(Chapter, level, [&] {
      NpcRow& npc = opponentOf(level, rows, levels);
      NpcRow& elite = elites.emplace_back(npc);
      elite.id = eliteOpponentOf(npc.id);
      elite.power = powerOf(level) * npc.eliteStrength / 100;
      npc.power = powerOf(level) * npc.strength / 100;
    });
  }
  std::ranges::move(elites, std::back_inserter(rows));
  for (NpcRow& npc : rows) makeFrom(Npc, npc, [&] { strengthen(npc); });
}

}  // namespace kx::settings
