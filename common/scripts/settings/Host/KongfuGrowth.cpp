/*
 * Completes a growth row that lists figures for only some levels and realms. Both ends are checked
 * first, because gaps are filled only between two listed entries: without an end, the numbers
 * beyond the last entry would stay missing. Each gap is then interpolated linearly and rounded to
 * whole numbers.
 */
#include "settings/Host/KongfuGrowth.hpp"

#include "settings/formula.hpp"

#include <fmt/core.h>

#include <cmath>

namespace kx::settings {

constexpr int kHighestRealm = 26;  // four from moves, two from each of six breaks, and ten bought

static int rise(int from, int to, double part) { return static_cast<int>(std::lround(std::lerp(from, to, part))); }

static KongfuLv between(const KongfuLv& low, const KongfuLv& high, double part) {
  // Values are paired by position below, so a different order would mix attributes.
  if (!std::ranges::equal(low.attrs, high.attrs, {}, &KongfuAttr::key, &KongfuAttr::key))
    convert::wrongValue("all levels must have the same attributes, in the same order");
  KongfuLv made{rise(low.damage, high.damage, part), rise(low.mp, high.mp, part), low.attrs};
  for (std::size_t at = 0; at < made.attrs.size(); ++at)
    made.attrs[at].val = rise(low.attrs[at].val, high.attrs[at].val, part);
  return made;
}

static KongfuPower between(const KongfuPower& low, const KongfuPower& high, double part) {
  KongfuPower made = low;
  made.weiliVal = rise(low.weiliVal, high.weiliVal, part);
  made.mpVal = rise(low.mpVal, high.mpVal, part);
  made.attrVal1 = rise(low.attrVal1, high.attrVal1, part);
  made.attrVal2 = rise(low.attrVal2, high.attrVal2, part);
  return made;
}

template <class Figures>
static void fillGaps(std::map<int, Figures>& figures) {
  // An empty map has no first entry to step on from.
  if (figures.empty()) return;
  // `high` moves on before new entries go in front of it, so only listed entries serve as ends.
  // Damage 10 at level 1 and 30 at level 5 give 15 at level 2.
  for (auto low = figures.begin(), high = std::next(low); high != figures.end(); low = high++) {
    const double distance = high->first - low->first;
    for (int at = low->first + 1; at < high->first; ++at)
      figures.emplace_hint(high, at, between(low->second, high->second, (at - low->first) / distance));
  }
}

template <class Figures>
static void checkEnds(const char* field, const std::map<int, Figures>& figures, int last) {
  if (figures.empty() || figures.begin()->first != 1 || figures.rbegin()->first != last)
    convert::wrongValue(fmt::format("{} must go from 1 to {}", field, last));
}

void KongfuGrowthRow::complete() {
  checkEnds("lvList", lvList, kHighestLv);
  checkEnds("powerInfo", powerInfo, kHighestRealm);
  fillGaps(lvList);
  fillGaps(powerInfo);
}

}  // namespace kx::settings
