#pragma once

/// Story levels and copies, and the reports of their battles.
namespace kx::msgdefine {

constexpr char kChapter[] = R"(
// One side of a battle. id: the player or the NPC; buffSign: it has a bonus against the other side's sect.
objInfo = {
  type, id, class, sex, titleId, titleLv, maxHp, maxMp, buffSign: boolean,
  kongfuList: [{typeId, lv, breakTimes, breakSlots: [boolean], skillLv, powerLv, isBuffUp: boolean, damage}]
}

// The effect of a skill. idx: the `ObjType` that it falls on; actionType: a `SkillState`.
// changeAttr, changeAttrElse: by attribute, the changes on that side and on the other.
SkillEffectRecord = {
  idx, id, typeId, lv, rounds, actionType, buffEffect, changeAttr: [number], changeAttrElse: [number]
}
skillInfo = [SkillEffectRecord]

// A hit. damage: the change of the target's HP; sign: by `FightValType`.
Hit = {damage, sign: [boolean], onceSkill: skillInfo, doSkill: skillInfo}

// One action. ready: who acts, when (in milliseconds), and both sides by `ObjType`.
// beforeDie: the battle ended before any hit. A list without entries may be missing.
RoundReport = {
  ready: {idx, time, objs: [{speed, value, hp, hpSpeed, mp, mpSpeed, effectSkill: skillInfo}]},
  beforeSkill: skillInfo,
  continueSkill: skillInfo,
  action: {kongfuId, actionId, mp, attk: [Hit + {beforeDie: boolean}]},
  attkBack: {idx, typeId, kongfuId, actionId, attk: [Hit]},
  clearSkill: skillInfo
}
FightReport = {attkInfo: objInfo, defInfo: objInfo, fightInfo: [RoundReport]}

// id: a level or a copy; despairId: the activity entry of a daily copy.
CS_StartChapter {id, type, despairId}
// fightIdx: the stored report.
SC_StartChapterRet ResultAnswer + {
  chapterId, stageId, type, fightIdx, isWin: boolean, isFalse: boolean, isFightReport: boolean,
  price: PriceBlock(money, point, prestige, rmb, yueliExp, item, getItem),
  fightInfo: [FightReport]
}
CS_SetAutoFight [boolean]

CS_Sweep {id, type}
SC_SweepRet ResultAnswer + {chapterId, price: PriceBlock(money, point, rmb, yueliExp, item, getItem)}

CS_GetShareFight {shareId, fightIdx}
CS_ShareFight {fightIdx}
SC_ShareFightRet ResultAnswer + {fightType}

// More runs for today: of a level, of a daily copy, of a sect's trial hall.
CS_ResetDiffPassCount {id}
CS_BuyDespairCount {despairId, count}
SC_BuyDespairCountRet ResultAnswer
CS_BuyMenpaiCopiesCount {class, count}
SC_BuyMenpaiCopiesCountRet ResultAnswer
)";

}  // namespace kx::msgdefine
