/*
 * Derives title levels from the player's counters on demand, by comparing them with the rows of
 * the `Title` table. The worn title and the battle buffs both build on `getTitleLvById`, so a
 * change to its rules affects them too.
 */
#include "common_fun/title.hpp"

#include "settings/Activity/Title.hpp"

namespace kx::common_fun {

using egame::TitleActivateType;
using egame::TitleType;
using egame::TitleValueType;
using settings::TitleRow;
using enum TitleType;

static bool isEveryPracticeAt(const TitleRecord& recordInfo, int needed) {
  for (const TitleType kind : {PracticeSword, PracticeKnife, PracticeHand, PracticeQimen}) {
    const auto practice = recordInfo.find(kind);
    if (practice == recordInfo.end() || practice->second < needed) return false;
  }
  return true;
}

static bool isReached(const TitleRow& level, double counter, const TitleRecord& recordInfo) {
  // Such a row must have `needVal2`; `value()` throws without it.
  if (level.conditionId == AllPractice) return isEveryPracticeAt(recordInfo, level.needVal2.value());
  // Conditions of other value types are met by a counter of at least 1.
  return counter >= (level.valueType == TitleValueType::Value ? level.needVal1 : 1);
}

int getTitleLvById(const TitleRecord& recordInfo, int titleId) {
  int reached = 0;
  for (int lv = 1; const TitleRow* level = settings::Title.find({titleId, lv}); ++lv) {
    const auto counter = recordInfo.find(level->conditionId);
    // A level without a counter is passed over and doesn't end the climb, whereas the first level
    // that isn't reached does. Levels must be numbered from 1 without gaps, as the loop stops at a
    // missing row.
    if (counter == recordInfo.end()) continue;
    if (!isReached(*level, counter->second, recordInfo)) break;
    reached = lv;
  }
  return reached;
}

std::optional<WornTitle> getTitleIdLv(const TitleInfo& titleInfo) {
  const int level = getTitleLvById(titleInfo.record, titleInfo.useId);
  if (level == 0) return {};
  return WornTitle{titleInfo.useId, level};
}

std::vector<int> getTitleFightBuff(const TitleInfo& titleInfo) {
  std::vector<int> buffs;
  for (const auto& [titleId, figures] : titleInfo.activation) {
    const TitleRow* level = settings::Title.find({titleId, getTitleLvById(titleInfo.record, titleId)});
    if (level == nullptr) continue;
    // Passive titles work as soon as they are activated, others only while they are worn.
    if (level->activateType != TitleActivateType::Passive && titleId != titleInfo.useId) continue;
    if (level->buffId1) buffs.push_back(*level->buffId1);
    if (level->buffId2) buffs.push_back(*level->buffId2);
  }
  return buffs;
}

}  // namespace kx::common_fun
