/*
 * Starts battles in levels and copies and returns them as reports that the client can play back.
 * The shapes build on each other: skill effects go into hits, hits into rounds, and rounds with
 * both sides into a FightReport. SC_StartChapterRet carries a list of these, while a sweep returns
 * only its gains. The fightIdx of that response is what CS_ShareFight needs afterwards.
 */
#pragma once

/// Story levels and copies, and the reports of their battles.
namespace kx::msgdefine {

// An id means nothing without its type: {id: 5, type: 3} is row 5 of `DengfengtowerCopies`, while
// another type takes row 5 of a different table. In a round, action has no side of its own,
// because ready.idx already names who acts; attkBack names its side itself. Only the hits of
// action have beforeDie. Code that reads a report must take a missing list as an empty one.
// skillInfo is used in six places, so a new field in SkillEffectRecord reaches all of them.
constexpr char kChapter[] = R"(
// One side of a battle. id: a player, or an NPC of `Npc`; buffSign: it has a bonus against the other side's sect.
objInfo = {
  type: FightObjType, id, class, sex, titleId, titleLv, maxHp, maxMp, buffSign: boolean,
  kongfuList: [{typeId: KongfuId, lv, breakTimes, breakSlots: [boolean], skillLv, powerLv, isBuffUp: boolean, damage}]
}

// The effect of a skill. idx: the affected side; rounds: the turns that it lasts; changeAttr, changeAttrElse: the
// changes by `PlayerFightAttr`, of that side and of the other.
SkillEffectRecord = {
  idx: ObjType, id, typeId: SkillId, lv, rounds, actionType: SkillState, buffEffect,
  changeAttr: [number], changeAttrElse: [number]
}
skillInfo = [SkillEffectRecord]

// A hit. damage: the change of the target's HP; sign: by `FightValType`.
Hit = {damage, sign: [boolean], onceSkill: skillInfo, doSkill: skillInfo}

// One action. ready: who acts, when (in milliseconds), and both sides by `ObjType`. beforeDie: the battle ended before
// any hit. Empty lists can be missing.
RoundReport = {
  ready: {idx: ObjType, time, objs: [{speed, value, hp, hpSpeed, mp, mpSpeed, effectSkill: skillInfo}]},
  beforeSkill: skillInfo,
  continueSkill: skillInfo,
  action: {kongfuId, actionId, mp, attk: [Hit + {beforeDie: boolean}]},
  attkBack: {idx: ObjType, typeId: SkillId, kongfuId, actionId, attk: [Hit]},
  clearSkill: skillInfo
}
FightReport = {attkInfo: objInfo, defInfo: objInfo, fightInfo: [RoundReport]}

// type: a `MapType`, or 3 for the tower. It determines whether id is a row of `Chapter`, `Copies` or
// `DengfengtowerCopies`. despairId: the activity of a daily copy; missing for trial halls.
CS_StartChapter {id, type, despairId: DailyActivityId}
// chapterId: the id of the request; fightIdx: the stored report.
SC_StartChapterRet ResultAnswer + {
  chapterId, stageId, type, fightIdx, isWin: boolean, isFalse: boolean, isFightReport: boolean,
  price: PriceBlock(money, point, prestige, rmb, yueliExp, item, getItem),
  fightInfo: [FightReport]
}
CS_SetAutoFight [boolean]

// type: the option of `Sweep` for the level's difficulty.
CS_Sweep {id: ChapterId, type}
SC_SweepRet ResultAnswer + {chapterId, price: PriceBlock(money, point, rmb, yueliExp, item, getItem)}

CS_GetShareFight {shareId, fightIdx}
CS_ShareFight {fightIdx}
// fightType: the kind of battle, as in `ShareFightReport::Share`.
SC_ShareFightRet ResultAnswer + {fightType}

// Buy more runs for today: of a level, of a daily copy, in the trial hall of a sect.
CS_ResetDiffPassCount {id: ChapterId}
CS_BuyDespairCount {despairId: DailyActivityId, count}
SC_BuyDespairCountRet ResultAnswer
CS_BuyMenpaiCopiesCount {class, count}
SC_BuyMenpaiCopiesCountRet ResultAnswer
)";

}  // namespace kx::msgdefine
