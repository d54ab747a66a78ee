#include "settings/Story/Chapter.hpp"

#include "settings/Item/BreakItem.hpp"
#include "settings/Item/Item.hpp"

#include <fmt/core.h>

#include <map>

namespace kx::settings {

constexpr int kLevels = 180;
constexpr int kLevelsOfStage = 15;
constexpr int kLevelsOfTier = 2 * kLevelsOfStage;
constexpr int kElite = 1000;  // from a level's id to that of its elite twin

using Levels = std::map<int, ChapterRow>;

static ChapterRow& levelOf(Levels& levels, int id) {
  const auto found = levels.find(id);
  if (found == levels.end()) convert::wrongValue(fmt::format("there is no level {}", id));
  return found->second;
}

static void placeLevel(ChapterRow& level) {
  const bool isElite = level.id > kElite;
  const int number = level.id % kElite;
  const int stage = (number - 1) / kLevelsOfStage;
  level.diffId = isElite ? 2 : 1;
  level.stageId = 101 + stage;
  level.sort = (number - 1) % kLevelsOfStage + 1;
  level.diffType = level.sort % 3 == 0 ? 2 : 1;
  level.class_ = stage / 2 + 1;
  if (number > 1) level.needId = level.id - 1;
  level.firstPrice = (isElite ? 100'500 : 100'000) + number;
  level.price = (isElite ? 102'000 : 101'000) + number;
}

/// The way to the elite levels opens behind the first stage. Those of the last two stages are no harder than those of the
/// stage before, and fought in the same places.
static void completeElite(ChapterRow& elite, Levels& levels) {
  constexpr int hardestStage = 110;
  const ChapterRow& twin = levelOf(levels, elite.id - kElite);
  const int stagesBeyond = std::max(0, elite.stageId - hardestStage);
  const ChapterRow& like = levelOf(levels, twin.id - stagesBeyond * kLevelsOfStage);
  if (!elite.needId) elite.needId = kLevelsOfStage;
  if (elite.name.empty()) elite.name = twin.name;
  elite.desc = twin.desc;
  elite.energy = 2 * twin.energy;
  elite.firstEnergy = 2 * twin.firstEnergy;
  elite.times = 3;
  elite.npc = {twin.npc.front() + 20'000};
  if (elite.battleMap == 0) elite.battleMap = like.battleMap;
  if (elite.fight == 0) elite.fight = 3 * like.fight;
}

/// What a level drops where one of the first tier drops this: the forging material of its own tier, and of the books to
/// break through with a fragment, or a whole one at the end of the normal levels.
static int dropLike(int first, const ChapterRow& level) {
  const ItemRow& item = Item[first];
  const int tiers = level.class_ - 1;
  if (item.equipPoint) return first + 10 * tiers;
  if (!isBreakItem(item)) return first;
  const ItemRow& better = Item[first + 100 * tiers];
  return level.diffId == 1 && level.class_ == 6 ? better.id : better.fuseItemId->id;
}

void ChapterRow::complete() {
  if (id < kElite && npc.size() != 1) convert::wrongValue("a level has one opponent");
}

void ChapterRow::finish(std::vector<ChapterRow>& rows) {
  Levels levels;
  for (ChapterRow& row : rows) levels[row.id] = std::move(row);
  for (int id = kElite + 1; id <= kElite + kLevels; ++id) levels[id].id = id;

  for (auto& [id, level] : levels) {
    placeLevel(level);
    if (id > kElite) completeElite(level, levels);
    if (level.class_ == 1) continue;
    const ChapterRow& first = levelOf(levels, id - (level.class_ - 1) * kLevelsOfTier);
    if (level.price1 == 0) level.price1 = dropLike(first.price1, level);
    if (level.price2 == 0) level.price2 = dropLike(first.price2, level);
  }
  rows.clear();
  for (auto& [id, level] : levels) rows.push_back(std::move(level));
}

void ChapterCLRow::finish(std::vector<ChapterCLRow>& rows) {
  for (const ChapterRow& level : Chapter)
    rows.push_back({level.diffId, level.stageId, level.sort, level.id, level.needId.value_or(0), level.name});
}

}  // namespace kx::settings
