/*
 * Completes the rows of scenes: it adds up the event weights, derives tier and position from the
 * id, and fills in the map image and the text about drops where a row leaves them out. complete()
 * validates tier and position before titles() and equipment() use them as indexes. Holiday scenes
 * leave it early, with only the sum computed.
 */
#include "settings/Scene/Scene.hpp"

#include "base/format.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Kongfu/Art.hpp"

#include <fmt/core.h>

#include <numeric>

namespace kx::settings {

/// The titles of wild kung fu that a scene lists. Its chests hold the fragments and blank pages of books, which are
/// blue at least.
static std::string titles(int tier, int sort) {
  constexpr std::array kCount{11, 8, 7, 6, 5};
  constexpr int kInLine = 4;
  const auto quality = egame::Quality(std::max(tier, code(egame::Quality::Blue)));
  std::vector<std::string> wild;
  for (const ArtRow& art : Art)
    if (art.id / 1000 == 1160 && art.quality == quality && std::ranges::find(wild, art.title) == wild.end())
      wild.push_back(art.title);
  // There is no count for tier 6, where at() would throw; complete() demands a written text for
  // that tier before it gets here.
  const int count = kCount.at(tier - 1);
  if (wild.empty()) convert::wrongValue(fmt::format("Art has no wild kung fu of quality {}", code(quality)));
  std::string told;
  for (int title = 0; title < count; ++title) {
    if (title % kInLine == 0) told += "\n";
    // Each scene continues where the one before it stopped, and wraps around: in tier 2, scene 3
    // starts at index 16, and with 20 titles it shows 16 to 19, then 0 to 3.
    told += "《" + tr(wild[((sort - 1) * count + title) % wild.size()]) + "》";
  }
  return told;
}

static std::string equipment(int tier, int sort) {
  constexpr std::array kKinds{std::array{"衣服", "护符", "爪"}, std::array{"腰带", "护手", "剑"},
                              std::array{"鞋子", "戒指", "刀"}, std::array{"项链", "衣服", "奇门兵器"}};
  const std::string of = fmt::format("{}阶", tierWord(tier));
  // Must come before the lookup, as kKinds has entries for the first four scenes only.
  if (sort == 5) return tr(of + "全部装备");
  std::string told;
  for (const char* kind : kKinds[sort - 1]) told += (told.empty() ? "" : "、") + tr(of + kind);
  return told;
}

void SceneRow::complete() {
  allRate = std::reduce(eventRate.begin(), eventRate.end());
  if (id >= 1000) {
    if (!cast[0].empty() || dropList[0] != 0) convert::wrongValue("a holiday scene has no cast and no dropList");
    return;
  }
  type = 1;
  lv = id / 100;
  sort = id % 100;
  if (lv < 1 || lv > 6 || sort < 1 || sort > 5)
    convert::wrongValue("the id must be 100 times the tier, 1 to 6, plus a number from 1 to 5");
  if (std::ranges::any_of(cast, &Text::empty)) convert::wrongValue("cast must have 6 names");
  const int place = (lv - 1) * 5 + sort;
  // Scene 305 gets image 15. Tier 6 reuses the images of tier 3, so 601 gets 11.
  if (map.empty()) map = fmt::format("images/icon/map/ditu_{:02}.png", lv < 6 ? place : 10 + sort);
  if (!drop.shown.empty()) return;  // set by the row
  if (lv > 5) convert::wrongValue("drop is missing: it is computed for tiers 1 to 5 only");
  drop.shown = tr("此地有时能拾到秘籍：") + titles(lv, sort) + "\n——————————————————————\n" +
               tr("此地有时能拾到装备：") + "\n" + equipment(lv, sort);
}

}  // namespace kx::settings
