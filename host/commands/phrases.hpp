#pragma once

#include "base/i18n.hpp"
#include "fight/report.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Host/Npc.hpp"

/// The phrases with which battles are told.
namespace kx::host {

/// The phrases for one kind of kung fu.
struct Style {
  std::vector<std::string> uses;
  std::vector<std::string> hits;
};

/// Varies the wording. Opponents of the story can have their own phrases.
class Phrases {
 public:
  explicit Phrases(const fight::ObjInfo& opponent);

  /// The verb for an attack, with or without kung fu: "使出", "欺身抢攻". If the sentence has already started
  /// (`goesOn`), the plainest one.
  const std::string& attack(egame::ObjType who, const settings::KongfuRow* kongfu, bool goesOn);
  /// "当胸击中"
  const std::string& hit(egame::ObjType attacker, const settings::KongfuRow* kongfu);
  const std::string& dodge(egame::ObjType who);
  /// How the loser gives up, without his name.
  std::string end(egame::ObjType loser, const std::string& winner);

  /// Whether others hit this fighter without wanting to hurt him.
  bool isSpared(egame::ObjType who) const { return own(who, &settings::NpcManner::struck) != nullptr; }

 private:
  using OwnWords = std::vector<Text> settings::NpcManner::*;

  const Style& styleOf(const settings::KongfuRow* kongfu) const;
  const std::vector<Text>* own(egame::ObjType who, OwnWords words) const;
  template <class Phrase>
  const std::string& next(const std::vector<Phrase>& phrases);
  const std::string& next(const std::vector<Text>* own, const std::vector<std::string>& usual);

  const settings::NpcRow* mNpc = nullptr;
  const std::map<egame::KongfuAttrType, Style> mKongfu;
  const Style mNone;
  const std::vector<std::string> mDodges, mEnds;
  std::map<const void*, std::size_t> mSaid;  // by list
};

}  // namespace kx::host
