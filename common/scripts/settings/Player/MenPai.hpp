#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A disciple who fights for his sect, one per tier, with the reward for beating him.
struct SectDisciple {
  static constexpr std::string_view kComputed[] = {"npcId", "priceId"};

  Id<"FightMap.list"> fightMap = 15;
  Id<"Npc"> npcId;
  Id<"Price"> priceId;
};
BOOST_DESCRIBE_STRUCT(SectDisciple, (), (fightMap, npcId, priceId))

/// A sect: who can join, what new members get, and its pictures. In a row, `icon` is the word from which all picture
/// paths are made.
struct MenPaiRow {
  static constexpr std::string_view kNeeded[] = {"name",    "desc",  "bossName", "lvDesc",
                                                 "pvpDesc", "attrs", "kongfu",   "icon"};
  static constexpr std::string_view kSigned[] = {"maleModFace", "femaleModFace"};
  static constexpr std::string_view kComputed[] = {"explain2",   "iconBig",     "logo",          "bossIcon",
                                                   "maleHead",   "maleImage",   "malePicture",   "maleMod",
                                                   "femaleHead", "femaleImage", "femalePicture", "femaleMod"};
  static constexpr std::string_view kHidden[] = {"id"};
  static constexpr Numbered kNumbered = Numbered::FromOne;
  int id = 0;  // the sect number
  Text name;
  Text desc;
  Text bossName;                      // rank and name: "方丈 · 拾叶"
  Text explain2;                      // its first kung fu of tier 6
  std::array<Text, 6> lvDesc;         // the master's words to members, by tier ...
  Text pvpDesc;                       // ... and to those known among players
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
  /// `bossName` without the rank.
  Text headName() const;
  /// The buff that all members have in battle.
  int initiation() const;
  void complete();
  void eachReference(const CheckReference& check) const;
};
BOOST_DESCRIBE_STRUCT(MenPaiRow, (), (id, name, desc, bossName, explain2, lvDesc, pvpDesc, sex, isOpen, influence,
                                      explain1, attrs, kongfu, item, money, point, battleNpc, bossId, icon, iconBig,
                                      logo, bossIcon, maleHead, maleImage, malePicture, femaleHead, femaleImage,
                                      femalePicture, maleMod, femaleMod, maleModFace, femaleModFace))

inline constinit Table<MenPaiRow> MenPai{"Player/MenPai"};

/// The sects in a study tour: their tier-6 disciple is the boss, and the portraits are those of guests.
struct MenPaiStudyTourRow : MenPaiRow {
  static void finish(std::vector<MenPaiStudyTourRow>& rows);
};
BOOST_DESCRIBE_STRUCT(MenPaiStudyTourRow, (MenPaiRow), ())

inline constinit Table<MenPaiStudyTourRow, &MenPaiStudyTourRow::id> MenPaiStudyTour{"Player/MenPaiStudyTour"};

}  // namespace kx::settings
