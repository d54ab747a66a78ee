/*
 * Works out the figures of a kung fu: its damage, mana cost and attributes, its fighting score,
 * and the points for resetting its level. `getKongfuInfo` starts from the level table, then adds
 * the realm and last the break items. `getKongfuFight` takes one of two formulas, depending on
 * whether the kung fu strikes. Parsed break effects are kept in a shared cache between calls.
 */
#include "common_fun/kongfu.hpp"

#include "base/layer.hpp"
#include "base/log.hpp"
#include "global/setting.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/params.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/MoveSchedule.hpp"

#include <boost/unordered/unordered_flat_map.hpp>

#include <cmath>

namespace kx::common_fun {

using namespace egame;

static double bonus(std::optional<ValType> type, double figure, double val) {
  if (!type) return 0;
  // A ratio is in thousandths of the figure and is rounded down: 120 on a figure of 250 adds 30.
  // Any other type adds `val` as it is.
  return type == ValType::Ratio ? std::floor(figure * val / 1000) : val;
}

static void addRealm(KongfuInfo& info, const settings::KongfuRow& row, int pwLv) {
  const auto found = row.powerInfo.find(pwLv);
  if (found == row.powerInfo.end())
    throw Error("kung fu " + std::to_string(row.id) + " has no realm " + std::to_string(pwLv));
  const settings::KongfuPower& power = found->second;
  info.damage += bonus(power.weiliType, info.damage, power.weiliVal);
  info.mp += bonus(power.mpType, info.mp, power.mpVal);

  const auto addToAttr = [&](std::size_t position, std::optional<ValType> type, int val) {
    // Positions count from 1. A bonus for an attribute that this level doesn't have is ignored,
    // and one for an empty attribute is only logged.
    if (!type || position > info.attrs.size()) return;
    settings::KongfuAttr& attr = info.attrs[position - 1];
    if (attr.key == PlayerAttr{})
      log::error("策划配了武学%s境界为%d的第%d个属性值,但该武学升级表中没有属性改变!", row.id, pwLv, position);
    else
      attr.val += static_cast<int>(bonus(type, attr.val, val));
  };
  addToAttr(1, power.attrType1, power.attrVal1);
  addToAttr(2, power.attrType2, power.attrVal2);
}

/// The effects of break items, parsed once: each battle needs them.
struct BreakEffects {
  static constexpr bool kIsCache = true;
  boost::unordered_flat_map<int, std::optional<settings::BreakParams>> known;
};

// Adds one item's effect to the damage or the mana cost. Returns false if the item has no script.
// That result isn't cached, so the warning is repeated on each call. An item whose parameters
// yield no effect is cached too, and adds nothing.
static bool addBreakItem(KongfuInfo& info, int itemId) {
  auto& known = state<BreakEffects>().known;
  auto effect = known.find(itemId);
  if (effect == known.end()) {
    const settings::ItemRow& item = settings::Item[itemId];
    if (!item.scriptId) {
      log::warn("武学对应的突破装备%s没有脚本ID!策划检查!", itemId);
      return false;
    }
    effect = known.emplace(itemId, settings::paramsOf<settings::BreakParams>(item.params)).first;
  }
  if (const auto& params = effect->second)
    (params->addType == KongfuEquipAddType::Damage ? info.damage : info.mp) += params->value;
  return true;
}

// Levels below `breakLv` count in full, and `breakLv` itself only with its filled slots: at level
// 2 with {true, false}, all items of levels 0 and 1 count and the first of level 2. Slots beyond
// the end of `filled` are empty. Returns false if a level has no entry or an item can't be added.
static bool addBreaks(KongfuInfo& info, const settings::KongfuRow& row, int breakLv, const std::vector<bool>& filled) {
  for (int lv = 0; lv <= breakLv; ++lv) {
    const auto step = row.breakInfo.find(lv);
    if (step == row.breakInfo.end()) return false;
    const auto& items = step->second.needInfo;
    for (std::size_t slot = 0; slot < items.size(); ++slot) {
      const bool counts = lv < breakLv || (slot < filled.size() && filled[slot]);
      if (counts && !addBreakItem(info, items[slot])) return false;
    }
  }
  return true;
}

// The failures differ: an unknown kung fu gives zeros, an unknown level is replaced by level 1, an
// unknown realm throws, and a failure among the break items gives nothing at all. A `pwLv` of 0 or
// less means no realm.
std::optional<KongfuInfo> getKongfuInfo(int kongfuId, int kongfuLv, int breakLv, const std::vector<bool>& breakInfo,
                                        int /*actionLv*/, int pwLv) {
  const settings::KongfuRow* row = settings::Kongfu.find(kongfuId);
  if (row == nullptr) {
    log::error("没有找到武学id对应的武学表,暂时伤害与耗蓝都用0处理!");
    return KongfuInfo{};
  }
  const bool isLevel = kongfuLv >= 1 && static_cast<std::size_t>(kongfuLv) <= row->lvList.size();
  if (!isLevel)
    log::error("武学:%s没有找到武学等级%d对应的等级表,暂用1级表替换!", row->name.shown, kongfuLv);
  const settings::KongfuLv& level = row->lvList[isLevel ? kongfuLv - 1 : 0];
  // The attributes are copied, so the bonuses don't change the table.
  KongfuInfo info{double(level.damage), double(level.mp), level.attrs};
  // The realm comes before the break items, so its ratios apply to the level's plain figures and
  // don't multiply the items' bonuses.
  if (pwLv > 0) addRealm(info, *row, pwLv);
  if (!addBreaks(info, *row, breakLv, breakInfo)) return {};
  // Negative bonuses could push these two below zero. The attributes aren't limited.
  info.damage = std::max(info.damage, 0.0);
  info.mp = std::max(info.mp, 0.0);
  return info;
}

// Positions count from 1. Past the last move, the id is -1.
static int moveAt(const settings::KongfuRow& row, int position) {
  return static_cast<std::size_t>(position) <= row.action.size() ? row.action[position - 1].id : -1;
}

/// For kung fu that strikes: its power, and the damage of its moves.
static double weaponFight(const settings::KongfuRow& row, int moves, double weili) {
  // A move adds its damage times its rate in thousandths: 200 at a rate of 1500 adds 300. A
  // missing move is logged and adds nothing.
  for (int position = 1; position <= moves; ++position) {
    const int actionId = moveAt(row, position);
    if (const settings::ActionRow* move = settings::Action.find(actionId))
      weili += double(move->damage) * move->rate / 1000;
    else
      log::error("没有找到武学[%s]对应的%d招式[%s]表！", row.id, position, actionId);
  }
  return weili;
}

/// For the other kinds: a * lv² + b * lv + c by quality, plus a share of that for each move.
static double supportFight(const settings::KongfuRow& row, double lv, int moves) {
  struct Growth {
    double a, b, c;
  };
  static constexpr auto growths = global::rows<Growth>({{0.05207, 1.092, 222.1},
                                                        {0.1758, 3.678, 337.4},
                                                        {0.3919, 8.199, 489.6},
                                                        {0.8097, 16.94, 754.2},
                                                        {1.534, 32.09, 1145},
                                                        {2.746, 57.46, 1716}});
  static constexpr global::List kShares{0.05, 0.1, 0.25, 0.5, 0.0};

  const Growth* growth = growths.find(code(row.quality));
  if (growth == nullptr) return 0;
  const double value = growth->a * (lv * lv) + growth->b * lv + growth->c;
  // The shares add up before they are applied: a move with a rate of 1000 and a share of 0.1
  // raises the value by a tenth. Unlike in `weaponFight`, a missing move is skipped without a log
  // entry.
  double rate = 0;
  for (int position = 1; position <= moves; ++position)
    if (const settings::ActionRow* move = settings::Action.find(moveAt(row, position)))
      rate += double(move->rate) / 1000 * kShares[position];
  return value + value * rate;
}

// `weili` matters only for kung fu that strikes, and `kongfuLv` only for the other kinds. Rounding
// down happens once, at the end, so fractions from several moves can add up to a whole point.
double getKongfuFight(int kongfuId, int kongfuLv, int actionLv, double weili) {
  const settings::KongfuRow* row = settings::Kongfu.find(kongfuId);
  if (row == nullptr) {
    log::error("没有找到武学[%s]对应的表内容!", kongfuId);
    return 0;
  }
  const int moves = std::min(actionLv, settings::kMostMoves);
  return std::floor(strikes(row->attrType) ? weaponFight(*row, moves, weili) : supportFight(*row, kongfuLv, moves));
}

double getResetKongfuLvPoint(int kongfuLv, Quality quality) {
  // The divisor 6.0 keeps the division fractional. Level 10 with a quality code of 3 gives 15, and
  // with a code of 2 it gives 13.
  return std::floor(kongfuLv * (code(quality) / 6.0 + 1));
}

}  // namespace kx::common_fun
