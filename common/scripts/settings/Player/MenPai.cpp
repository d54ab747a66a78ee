/*
 * Fills in what a sect's row leaves out, mainly disciple ids and picture paths, and derives the
 * study tour's sects from MenPai. The derived rows are whole copies in which only the boss and the
 * portraits change.
 */
#include "settings/Player/MenPai.hpp"

#include "settings/Kongfu/Art.hpp"
#include "settings/Player/MenPaiKongfu.hpp"

#include <fmt/core.h>

namespace kx::settings {

using egame::Sex;

Text MenPaiRow::headName() const {
  constexpr std::string_view kBehindRank = " · ";
  const std::size_t end = bossName.shown.find(kBehindRank);
  Text head;
  // Without the separator the result stays empty, which complete() rejects.
  if (end != std::string::npos) head.shown = bossName.shown.substr(end + kBehindRank.size());
  return head;
}

void MenPaiRow::complete() {
  if (headName().empty()) convert::wrongValue("bossName must be a rank and a name, such as \"方丈 · 拾叶\"");
  constexpr int kFirstOfTier6 = 15;
  explain2 = Text(Art[MenPaiKongfu[{id, kFirstOfTier6}].kongfuId].title);
  // Each sect has a block of ten ids and uses six: sect 2 gets 10011 to 10016, for both the
  // fighter and the reward.
  for (int next = 10'001 + 10 * (id - 1); SectDisciple& disciple : battleNpc) {
    disciple.npcId = next;
    disciple.priceId = next++;
  }

  // A copy, because icon itself is overwritten below while picture() still needs the word.
  const std::string word = icon;
  const auto picture = [&](std::string_view before, std::string_view behind) {
    return fmt::format("images/icon/renwu/{}{}{}.png", before, word, behind);
  };
  icon = picture("", word == "tongren" ? "men" : "");
  iconBig = picture("bg_", "");
  logo = picture("t_", "");
  bossIcon = picture("boss_", "");
  if (sex != Sex::Female) {
    maleHead = picture("", "_nan_t");
    maleImage = picture("", "_nan");
    malePicture = picture("", "_nan_c");
    maleMod = fmt::format("images/ani/p_man_{:02}", id);
  }
  if (sex != Sex::Male) {
    femaleHead = picture("", "_nv_t");
    femaleImage = picture("", "_nv");
    femalePicture = picture("", "_nv_c");
    femaleMod = fmt::format("images/ani/p_lady_{:02}", id);
  }
}

int MenPaiRow::initiation() const {
  constexpr std::array kSects{1, 7, 3, 2, 4, 5, 6, 8, 9, 10};  // in the order of their buffs
  // The place in kSects counts, not the sect number: sect 7 is second and gets 1010020.
  return 1'010'010 + 10 * static_cast<int>(std::ranges::find(kSects, id) - kSects.begin());
}

void MenPaiRow::eachReference(const CheckReference& check) const { check("id", "Buffer", initiation()); }

void MenPaiStudyTourRow::finish(std::vector<MenPaiStudyTourRow>& rows) {
  for (const MenPaiRow& sect : MenPai) {
    MenPaiStudyTourRow& shown = rows.emplace_back(MenPaiStudyTourRow{sect});
    shown.bossId = sect.battleNpc.back().npcId;
    // The mark goes before the extension, so "_nan.png" becomes "_nan_hk.png". Portraits of a sex
    // that the sect doesn't take are empty and stay so.
    for (std::string* portrait : {&shown.maleHead, &shown.maleImage, &shown.malePicture, &shown.femaleHead,
                                  &shown.femaleImage, &shown.femalePicture})
      if (!portrait->empty()) portrait->insert(portrait->rfind('.'), "_hk");
  }
}

}  // namespace kx::settings
