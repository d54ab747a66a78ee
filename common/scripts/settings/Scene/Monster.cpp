#include "settings/Scene/Monster.hpp"

#include "base/format.hpp"
#include "settings/Scene/Event.hpp"
#include "settings/Scene/Scene.hpp"

#include <fmt/core.h>

#include <ranges>

namespace kx::settings {

using egame::Quality;

void OpponentsRow::add(Opponent opponent) {
  rate += opponent.rate;
  const int id = opponent.id;
  info.emplace(id, std::move(opponent));
}

// Monsters. Their ids and reward packages are computed from the scene and their number in it.

namespace {

constexpr int kFirstEncounter = 10;  // types 10 and 11 are its good and its bad result, and so on
constexpr int kFirstVisitor = 24;

/// The weights of a scene's cast for fights that are won, drawn, lost and avoided.
constexpr int kCastRates[4][6] = {{5500, 3000, 880, 500, 100, 20},
                                  {0, 0, 4000, 3000, 2000, 1000},
                                  {0, 0, 0, 1000, 3000, 6000},
                                  {2000, 2000, 2000, 2000, 2000, 2000}};

struct Visitor {
  const char* name;
  int priceId;  // in tier 1
};
/// The visitors, who appear in all scenes.
constexpr std::array kVisitors{Visitor{"送月饼的", 502}, Visitor{"蒙面贵客", 548}, Visitor{"凑双的人", 554}};

/// Designers' notes on the packages of the first scene's cast.
constexpr const char* kLabels[2][6] = {
    {"20.00%--1、2类装备", "12.00%--1、2类装备", "15.00%--2、3类装备", "30.00%--2、3类装备", "100.00%--好装备",
     "100.00%--好装备"},
    {"", "", "1.00%--零碎道具", "5.00%--零碎道具", "2.00%--书的残本", "0.50%--书的残本"}};

void addGroups(const SceneRow& scene, std::vector<MonsterRow>& rows) {
  const bool isFirst = scene.id == 101;
  const int place = (scene.lv - 1) * 5 + scene.sort;
  const int ids = scene.lv * 10'000 + scene.sort * 1000;
  const int packages = scene.lv * 1000 + scene.sort * 100;
  const auto newGroup = [&](int type) -> MonsterRow& {
    MonsterRow& group = rows.emplace_back();
    group.sceneId = scene.id;
    group.type = type;
    return group;
  };

  newGroup(code(SceneResult::Treasure)).add({ids, {scene.lv * 1000}, 100, Text(isFirst ? "宝箱掉落" : ""),
                                             Text("没人认的箱子")});
  for (int outcome = 0; outcome < 4; ++outcome) {
    MonsterRow& group = newGroup(code(SceneResult::Won) + outcome);
    for (int slot = 0; slot < 6; ++slot)
      group.add({ids + 6 * outcome + slot + 1, {packages + 10 * (outcome + 1) + slot}, kCastRates[outcome][slot],
                 Text(isFirst && outcome < 2 ? kLabels[outcome][slot] : ""), scene.cast[slot]});
  }
  for (int type = kFirstEncounter; type < kFirstVisitor; ++type)
    newGroup(type).add({ids + type + 15, {packages + type + 40}, 100, {},
                        Cast[scene.lv].encounters[(type - kFirstEncounter) / 2]});
  for (int type = kFirstVisitor, id = 100'000 + place; const Visitor& visitor : kVisitors) {
    newGroup(type++).add({id, {visitor.priceId + scene.lv - 1}, 100, {}, Text(visitor.name)});
    id += 30;
  }
}

}  // namespace

void MonsterRow::finish(std::vector<MonsterRow>& rows) {
  for (const SceneRow& scene : Scene)
    if (scene.type == 1) makeFrom(Scene, scene, [&] { addGroups(scene, rows); });
}

/// The cast has the qualities from white to red. In encounters, the bad result is red and the good one gold, except in
/// the first scene, where it is red too.
static Quality qualityOf(const MonsterRow& group, int id) {
  if (group.type == code(SceneResult::Treasure)) return Quality::Red;
  if (group.type < kFirstEncounter) return Quality((id % 1000 - 1) % 6 + 1);
  if (group.type >= kFirstVisitor) return Quality::Gold;
  return group.type % 2 == 1 || group.sceneId == 101 ? Quality::Red : Quality::Gold;
}

void MonsterCLRow::finish(std::vector<MonsterCLRow>& rows) {
  for (const MonsterRow& group : Monster)
    for (const auto& [id, monster] : group.info)
      rows.push_back({id, monster.name, monster.desc, qualityOf(group, id)});
}

// Heroes

void EventNpcRow::complete() {
  if (type != code(SceneResult::Hero)) convert::wrongValue(fmt::format("type must be {}", code(SceneResult::Hero)));
  for (auto& [id, hero] : info) {
    hero.id = id;
    rate += hero.rate;
  }
}

namespace {

struct Grade {
  const char* word;
  int count;
  int rate;
  bool isPackageShared;  // all heroes of the grade have the first one's package
};
constexpr std::array kGrades{Grade{"白", 3, 1466, false}, Grade{"绿", 3, 833, false}, Grade{"蓝", 3, 600, true},
                             Grade{"紫", 2, 400, true},   Grade{"金", 2, 225, true},  Grade{"红", 1, 50, false}};

const Text& heroName(const CastRow& cast, Quality quality, int n) {
  if (quality == Quality::Red) return cast.red;
  if (quality <= Quality::Blue) return cast.heroes[n - 1];
  return quality == Quality::Gold && !cast.gold[n - 1].empty() ? cast.gold[n - 1] : cast.purple[n - 1];
}

}  // namespace

void EventNpcRow::finish(std::vector<EventNpcRow>& rows) {
  for (const SceneRow& scene : Scene) {
    if (scene.type != 1) continue;
    EventNpcRow group;
    group.sceneId = scene.id;
    group.type = code(SceneResult::Hero);
    for (int quality = 1; quality <= int(kGrades.size()); ++quality) {
      const Grade& grade = kGrades[quality - 1];
      const int before = scene.lv * 1000 + scene.sort * 100 + quality * 10;
      for (int n = 1; n <= grade.count; ++n)
        group.add({before + n, {10'000 + before + (grade.isPackageShared ? 1 : n)}, grade.rate,
                   Text(fmt::format("{}阶{}图{}{}", scene.lv, scene.sort, grade.word, n)),
                   heroName(Cast[scene.lv], Quality(quality), n)});
    }
    rows.push_back(std::move(group));
  }
  std::map<int, int> scenes;  // by hero: a player only keeps the hero's id
  for (const EventNpcRow& group : rows | std::views::reverse)  // the generated ones first
    for (const auto& [id, hero] : group.info)
      if (const auto [first, isNew] = scenes.emplace(id, group.sceneId); !isNew)
        throw RowError(EventNpc, group, fmt::format("hero {} belongs to scene {} already", id, first->second));
}

const Opponent& heroOf(int heroId) {
  for (const EventNpcRow& group : EventNpc)
    if (const auto hero = group.info.find(heroId); hero != group.info.end()) return hero->second;
  throw Error("unknown hero " + std::to_string(heroId));
}

}  // namespace kx::settings
