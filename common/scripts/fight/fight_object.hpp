#pragma once

#include "global/Fight.hpp"
#include "platform/fight.hpp"
#include "pseudo_random.hpp"
#include "settings/Kongfu/Skill.hpp"

#include <boost/container/static_vector.hpp>

#include <list>

/// The layer's own fighters. README.md describes how they use attributes, buffs, kung fu and effects.
namespace kx::fight {

/// The part of a gauge, filled by casting, that is kept for after the strike.
inline double carriedFrom(double gauge) { return std::max(gauge - global::Fight::MaxAttkValue, 0.0); }

/// A running skill with the effects that its script has set.
struct CSkill : platform::Skill {
  struct AttrChange {
    egame::PlayerFightAttr attr{};
    double ratio = 0;  // per mille
    double value = 0;
  };

  std::uint32_t effects = 0;  // a bit per kind of effect
  boost::container::static_vector<AttrChange, 2> attrs;
  ByCode<egame::SkillRateType, double> rates{};
  double weiliRatio = 0, weiliValue = 0;
  double speedRatio = 0, speedValue = 0;
  egame::BufferKongfuType forbids{};
  double toxicosis = 0;
  std::uint32_t immunoStates = 0;  // a bit per `SkillEffectState`
  std::optional<double> immunoLv;

  int roundsLeft = 0;  // turns, including the current one
  bool isBuff = false;
};

class CFightObject final : public platform::Fighter {
 public:
  CFightObject(platform::FighterRecord record, egame::ObjType idx);
  ~CFightObject() override;
  void face(Fighter& opponent) override {
    mOpponent = static_cast<CFightObject*>(&opponent);
    mWaited = kMaxWaited;
  }

  double changeAttr(egame::PlayerFightAttr attr, double change) override;

  platform::FightKongfu* getKongfu() override;
  double getPracticeLv(egame::KongfuAttrType kind) const override { return mPractice[kind]; }
  double getBaseRate(egame::SkillRateType rate, const platform::FightKongfu& kongfu) const override;
  bool getCaromResult(double chance) override;
  std::optional<platform::ValuePair> getAcupointBuff(egame::BufferPlasterType kind, int attrOne,
                                                     int attrTwo) const override;

  std::span<const BufferSkill> getBufferSkill() const override { return mBufferSkills; }
  void startSkill(const platform::LeveledSkill& skill, Fighter& other, Start how,
                  platform::SkillRecords& records) override;
  void stopSkill(platform::Skill& skill) override;
  void clearOnceSkill(bool isHit) override;
  void clearContinueSkill(platform::SkillRecords& records) override;
  std::vector<int> takeTouchSkill() override { return std::exchange(mTouchSkills, {}); }

  platform::Skills getAllSkill() override;
  platform::Skills getBufferList() override;
  platform::Skills getUseMpInfo() override { return withEffect(kUseMp); }
  platform::Skills getDamageInfo(egame::DamageType when, egame::DamageAttkType role) override {
    return withEffect(damageEffect(when, role));
  }
  platform::Skills getToxicosis(double strength) override;
  platform::Skill* getDieInfo() override { return lastWith(kDie); }
  platform::Skill* getAttkBackInfo() override { return lastWith(kAttkBack); }
  platform::Skill* getForbidInfo(egame::BufferKongfuType kind) override;

  platform::ValuePair getSpeedInfo(platform::SkillRecords& records) override;
  platform::ValuePair getWeiliInfo(platform::SkillRecords& records) override;
  Rate getStateRate(egame::SkillRateType rate, std::optional<int> enemyClass, platform::SkillRecords& records) override;

  platform::AttrChanges setAttrInfo(platform::Skill& skill, egame::PlayerFightAttr attr, egame::ValType valType,
                                    double value) override;
  void setDamageInfo(platform::Skill& skill, egame::DamageType when, egame::DamageAttkType role) override;
  void setStateRate(platform::Skill& skill, egame::SkillRateType rate, double value) override;
  void setWeiliInfo(platform::Skill& skill, egame::ValType valType, double value) override;
  void setSpeedInfo(platform::Skill& skill, egame::ValType valType, double value) override;
  void setForbidInfo(platform::Skill& skill, egame::BufferKongfuType kind) override;
  void setUseMpInfo(platform::Skill& skill) override;
  void setDieInfo(platform::Skill& skill) override;
  void setAttkBackInfo(platform::Skill& skill) override;
  void setToxicosis(platform::Skill& skill, double degree) override;
  void addImmunoState(platform::Skill& skill, egame::SkillEffectState state, std::optional<double> level) override;

 private:
  /// The kinds of effects. `kRate` is the first of four, by `SkillRateType`; `kDamage` too, by `DamageType` and role.
  enum Effect { kAttr, kRate, kDamage = kRate + 4, kWeili = kDamage + 4, kSpeed, kForbid, kUseMp, kDie, kAttkBack,
                kToxicosis, kImmuno, kEffects };
  static int damageEffect(egame::DamageType when, egame::DamageAttkType role) {
    return kDamage + (code(when) - 1) * 2 + code(role) - 1;
  }
  static int rateEffect(egame::SkillRateType rate) { return kRate + code(rate) - 1; }

  platform::FightKongfu* nextKongfu();
  bool isCast(const platform::FightKongfu* kongfu);
  static constexpr int kMaxWaited = 2;  // turns without acting, after which skills can't delay a fighter
  bool isWaiting(int turnsAhead = 0) const { return mWaited + turnsAhead >= kMaxWaited; }
  /// Whether skills may change the gauge or its speed by this much.
  bool mayChangeGauge(double change) const;
  void wearBuffs(const platform::FighterRecord& record);
  void takePower();
  void takeAcupoints(const platform::AcupointBuffs& buffs);

  void take(const platform::LeveledSkill& skill, CFightObject& opponent, Start how, platform::SkillRecords& records);
  CSkill& place(const platform::LeveledSkill& skill, bool isBuff);
  int newId() { return ++mLastId * 2 + code(getIdx()) % 2; }  // different from those of the other side
  double strengthOf(const settings::SkillRow& row, const CFightObject& opponent) const;
  void markStart(const CSkill& skill, platform::SkillRecords& records, std::size_t from) const;
  bool isImmune(const platform::LeveledSkill& skill) const;
  bool isImmune(egame::SkillEffectState state, int lv) const;
  void setEffect(platform::Skill& skill, int effect);
  void dropEffects(CSkill& skill);
  void updateAttr(egame::PlayerFightAttr attr);
  platform::SkillEffectRecord recordOf(const platform::Skill& skill) const {
    return {.idx = getIdx(), .id = skill.id, .typeId = skill.row().id};
  }
  /// Visits the skills with an effect, in the order of their start.
  template <class Visit>
  void each(int effect, Visit visit) {
    if (mCounts[effect] == 0) return;
    for (CSkill& skill : mSkills)
      if ((skill.effects >> effect & 1) != 0) visit(skill);
  }
  platform::Skills withEffect(int effect);
  /// The last started skill with an effect, or null.
  platform::Skill* lastWith(int effect);

  std::vector<std::unique_ptr<platform::FightKongfu>> mKongfu;
  std::size_t mFireTimes = 0;
  std::size_t mTried = 0;                 // kung fu tried in this turn
  std::optional<egame::ObjType> mCaster;  // in this round
  bool mHasCast = false;                  // whether anybody cast in the last round
  double mCarried = 0;                    // gained by casting, added after the strike
  int mTurn = 0;
  int mSealedIn = 0;      // the turn of the last seal
  int mSealableFrom = 0;  // the first turn after it in which another can start
  int mWaited = 0;        // turns since its last action; -1 in the turn in which it acts
  CFightObject* mOpponent = nullptr;
  ByCode<egame::KongfuAttrType, double> mPractice{};
  ByCode<egame::KongfuAttrType, ByCode<egame::BufferAddType, double>> mKongfuBonus{};  // from buffs
  std::vector<BufferSkill> mBufferSkills;
  boost::container::small_flat_map<double, pseudo_random::CPseudoRandom, 4> mCaroms;  // by chance

  struct AcupointSum {
    double ratio = 0;
    double value = 0;
    bool isThere = false;
  };
  struct AcupointSums {
    ByCode<egame::KongfuAttrType, AcupointSum> kongfuDef{};
    ByCode<egame::PlasterDamage, AcupointSum> damage{};
    ByCode<egame::SkillEffectState, AcupointSum> stateDef{}, stateAttk{};
    std::array<ByCode<egame::PlasterMenpaiAttr, AcupointSum>, 11> exMenpai{};  // by sect; 0 is the sum
  } mAcupoints;
  double acupointRatio(egame::BufferPlasterType kind, int attrOne, int attrTwo = -1) const;

  std::list<CSkill> mSkills;            // running, in the order of their start
  std::list<CSkill> mEnded;             // in this turn; they may still be iterated over
  std::array<int, kEffects> mCounts{};  // of the running skills, by effect
  int mLastId = 0;
  std::vector<int> mTouchSkills;
};

}  // namespace kx::fight
