/*
 * Computes the levels of the story and the client's list of them. ChapterRow::complete() checks
 * what a row sets itself; finish() then moves the rows into a map, adds the elite levels without a
 * row, and derives the rest from ids, normal twins and the first tier. The map's ascending order
 * matters, as a level is completed after those that it copies from. ChapterCLRow::finish() reads
 * the result, so Chapter must be finished before it.
 */
#include "settings/Story/Chapter.hpp"

#include "settings/Item/BreakItem.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Story/numbering.hpp"

#include <fmt/core.h>

#include <map>

namespace kx::settings {

using Levels = std::map<int, ChapterRow>;

static ChapterRow& levelOf(Levels& levels, int id) {
  const auto found = levels.find(id);
  // Indexing the map with [] would insert an empty level instead of reporting the gap.
  if (found == levels.end()) convert::wrongValue(fmt::format("level {} is missing", id));
  return found->second;
}

static void placeLevel(ChapterRow& level) {
  level.diffId = isElite(level.id) ? 2 : 1;
  level.stageId = 100 + stageOf(level.id);
  level.sort = placeInStage(level.id);
  level.diffType = level.sort % 3 == 0 ? 2 : 1;
  level.class_ = tierOf(level.id);
  // The first level of each difficulty gets no predecessor here; completeElite() gives the first
  // elite one a normal level to wait for.
  if (numberOf(level.id) > 1) level.needId = level.id - 1;
  level.firstPrice = firstClearOf(level.id);
  level.price = clearOf(level.id);
}

/// Elite levels open after the first stage. Those of the last two stages have the power and maps of the stage before
/// them.
static void completeElite(ChapterRow& elite, Levels& levels) {
  constexpr int hardestStage = 110;
  const ChapterRow& twin = levelOf(levels, numberOf(elite.id));
  const int stagesBeyond = std::max(0, elite.stageId - hardestStage);
  // Stage 112 is 2 beyond 110, so its elite levels go back two stages, to the same position in
  // stage 110. Up to stage 110, this is the twin itself.
  const ChapterRow& like = levelOf(levels, twin.id - stagesBeyond * kLevelsOfStage);
  if (!elite.needId) elite.needId = kLevelsOfStage;
  if (elite.name.empty()) elite.name = twin.name;
  elite.desc = twin.desc;
  elite.energy = 2 * twin.energy;
  elite.firstEnergy = 2 * twin.firstEnergy;
  elite.times = 3;
  // front() needs an opponent, which complete() guarantees for normal levels.
  elite.npc = {eliteOpponentOf(twin.npc.front())};
  if (elite.battleMap == 0) elite.battleMap = like.battleMap;
  if (elite.fight == 0) elite.fight = 3 * like.fight;
}

/// The counterpart, in the level's tier, of an item that the corresponding level of the first tier drops. Break items
/// drop as fragments, except in normal levels of the last tier.
static int dropLike(int first, const ChapterRow& level) {
  const ItemRow& item = Item[first];
  // Other items are the same in every tier.
  if (!item.equipPoint && !isBreakItem(item)) return first;
  // Equipment ids are 10 apart per tier and those of break items 100, so in tier 3 they grow by 20
  // or 200.
  const int id = first + (item.equipPoint ? 10 : 100) * (level.class_ - 1);
  const ItemRow* const better = Item.find(id);
  if (better == nullptr)
    convert::wrongValue(fmt::format("Item has no row {}, the counterpart of {} in level {}: set price1 or price2 here",
                                    id, first, level.id - (level.class_ - 1) * kLevelsOfTier));
  if (item.equipPoint || (level.diffId == 1 && level.class_ == 6)) return id;
  if (!better->fuseItemId) convert::wrongValue(fmt::format("item {} has no fragments", id));
  return *better->fuseItemId;
}

static void completeLevel(ChapterRow& level, Levels& levels) {
  placeLevel(level);
  if (isElite(level.id)) completeElite(level, levels);
  if (level.class_ == 1) {
    if (level.price1 == 0 || level.price2 == 0) convert::wrongValue("price1 or price2 is missing");
    for (const int drop : {level.price1.id, level.price2.id})  // or the levels that copy them would be blamed
      if (Item.find(drop) == nullptr) convert::wrongValue(fmt::format("Item has no row {}", drop));
    return;
  }
  const ChapterRow& first = levelOf(levels, level.id - (level.class_ - 1) * kLevelsOfTier);
  // Price items set in the row take precedence. An elite level copies from the elite level of the
  // first tier, not from its normal twin.
  if (level.price1 == 0) level.price1 = dropLike(first.price1, level);
  if (level.price2 == 0) level.price2 = dropLike(first.price2, level);
}

RowReference ChapterRow::followsFrom() const { return {"Chapter", RowKey(numberOf(id))}; }

void ChapterRow::complete() {
  if (numberOf(id) < 1 || numberOf(id) > kLevels || id > eliteOf(kLevels))
    convert::wrongValue(
        fmt::format("the id must be 1 to {}, or {} to {} for an elite level", kLevels, eliteOf(1), eliteOf(kLevels)));
  const ChapterRow usual;
  // These numbers have no absent state, so they count as set when they differ from the defaults of
  // an empty row.
  if (isElite(id) && (!desc.empty() || !npc.empty() || times || energy != usual.energy ||
                      firstEnergy != usual.firstEnergy))
    convert::wrongValue("desc, npc, times, energy and firstEnergy of an elite level are computed: leave them out");
  if (!isElite(id) && name.shown.empty()) convert::wrongValue("name is missing");
  if (!isElite(id) && npc.size() != 1) convert::wrongValue("npc must list one opponent");
  if (!isElite(id) && (fight == 0 || battleMap == 0)) convert::wrongValue("fight or battleMap is missing");
}

void ChapterRow::finish(std::vector<ChapterRow>& rows) {
  Levels levels;
  for (ChapterRow& row : rows) levels[row.id] = std::move(row);
  // Creates missing elite levels and leaves existing ones as they are. Missing normal levels are
  // not created: completeElite() reports them when it looks for the twin.
  for (int level = 1; level <= kLevels; ++level) levels[eliteOf(level)].id = eliteOf(level);

  // Nothing is inserted during this loop, and the levels stay in place, so references between them
  // remain valid.
  for (auto& [id, level] : levels) makeFrom(Chapter, level, [&] { completeLevel(level, levels); });
  rows.clear();
  for (auto& [id, level] : levels) rows.push_back(std::move(level));
}

void ChapterCLRow::finish(std::vector<ChapterCLRow>& rows) {
  for (const ChapterRow& level : Chapter)
    rows.push_back({level.diffId, level.stageId, level.sort, level.id, level.needId.value_or(0), level.name});
}

}  // namespace kx::settings
