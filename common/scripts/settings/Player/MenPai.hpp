#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A disciple who stands for his sect, one for each tier: the opponent, and what beating him pays.
struct SectDisciple {
  Id<"FightMap.list"> fightMap = 15;
  Id<"Npc"> npcId;
  Id<"Price"> priceId;
};
BOOST_DESCRIBE_STRUCT(SectDisciple, (), (fightMap, npcId, priceId))

/// A sect: whom it takes, what a new member gets, and how it looks. A row gives the word that its pictures are named by
/// as `icon`; the paths of all of them follow from it.
struct MenPaiRow {
  static constexpr std::string_view kNeeded[] = {"name", "desc", "bossName", "lvDesc", "pvpDesc", "kongfu", "icon"};
  static constexpr std::string_view kSigned[] = {"maleModFace", "femaleModFace"};
  static constexpr Numbered kNumbered = Numbered::FromOne;
  int id = 0;  // the sect number
  Text name;
  Text desc;
  Text bossName;
  Text explain2;             // its first kung fu of tier 6
  std::array<Text, 6> lvDesc;  // what the master says to a member of each tier ...
  Text pvpDesc;                // ... and to one with a name among players
  egame::Sex sex = egame::Sex::None;  // None: both
  egame::MenPaiIsOpen isOpen = egame::MenPaiIsOpen::Open;
  int influence = 1;
  int explain1 = 0;
  std::map<egame::PlayerAttr, int> attrs;
  std::vector<Id<"Kongfu">> kongfu;
  std::vector<Id<"Item">> item{951111201};
  int money = 1500;
  int point = 450;
  std::array<SectDisciple, 6> battleNpc;  // by tier
  Id<"Npc"> bossId;
  std::string icon, iconBig, logo, bossIcon;
  std::string maleHead, maleImage, malePicture;
  std::string femaleHead, femaleImage, femalePicture;
  std::string maleMod, femaleMod;
  int maleModFace = 1;
  int femaleModFace = 1;

  bool takes(egame::Sex who) const {
    return isOpen == egame::MenPaiIsOpen::Open && (sex == egame::Sex::None || sex == who);
  }
  void complete();
  Value toValue() const;
};
BOOST_DESCRIBE_STRUCT(MenPaiRow, (), (id, name, desc, bossName, explain2, lvDesc, pvpDesc, sex, isOpen, influence,
                                      explain1, attrs, kongfu, item, money, point, battleNpc, bossId, icon, iconBig,
                                      logo, bossIcon, maleHead, maleImage, malePicture, femaleHead, femaleImage,
                                      femalePicture, maleMod, femaleMod, maleModFace, femaleModFace))

inline constinit Table<MenPaiRow> MenPai{"Player/MenPai"};

/// The sects as a study tour shows them: with the tier-6 disciple as their boss, and guests' portraits.
struct MenPaiStudyTourRow : MenPaiRow {
  static void finish(std::vector<MenPaiStudyTourRow>& rows);
};
BOOST_DESCRIBE_STRUCT(MenPaiStudyTourRow, (MenPaiRow), ())

inline constinit Table<MenPaiStudyTourRow, &MenPaiStudyTourRow::id> MenPaiStudyTour{"Player/MenPaiStudyTour"};

}  // namespace kx::settings
