/*
 * Sends the client its own player's record and answers requests about practice, titles, guides and
 * other players. SC_SyncPlayerInfo is the centre: after the first full copy it holds changes only,
 * so the client merges each one into what it has. A missing field therefore means unchanged, not
 * zero or false. Most responses here give just a result, and the new values of the record come
 * with a sync. Viewing another player is separate from that: SC_ViewOtherRoleRet has its own,
 * smaller shape and must not be merged into the player's record.
 */
#pragma once

/// The player's record, practice, titles and guides.
namespace kx::msgdefine {

// Many lists have no keys, and the position tells what an entry belongs to: a lvGift of [true,
// false, true] means that the first and third steps are claimed. vipPayGive mixes two named dates
// with numbered counts, so it can't be walked as a plain list. The same name can differ between
// the record and the view: practice has a level and experience per attribute in the record, but
// one number in the view. kongfuUseId picks the set of kongfuUseList that is in use.
// SC_SaveFunGuideType answers CS_SaveFunGuide, although it lacks the usual ending.
constexpr char kPlayer[] = R"(
// After the login, only the fields that have changed: see `host/client/sync.hpp`.
SC_SyncPlayerInfo {
  id: PlayerId, name: text, class, sex, lv, fight, yesMaxFight, firstLoginTime,
  money, rmb, point, prestige, kongfuPoint, errantry, yueliExp, yueliLv,
  energy, timeEnergy, actPoint, actTime,
  expandBagCount, hongwutangShopBuyCount,

  // By `PlayerAttr`.
  attrs: [number], attrsAdd: [boolean],

  // kongfuUseList: the kung fu of each set; kongfuUseId: the set in use; summonInfo: by `SummonType`.
  baseKongfu: [{typeId: KongfuId, lv, exp}], kongfuUseId, kongfuUseList: [[number]], useKongfuList: [KongfuSlot],
  summonInfo: [{isFirstFree: boolean, times, free: {time, times}}],

  // chapter: by story level; drama: by `Drama`; freeSweepCount: used today; despairList: by `DailyActivity`.
  sceneId, autoFight: [boolean], eventOnce: {count, time}, drama: [boolean],
  chapter: [{isPass: boolean, times: {time, times, reset_times, win, lose}}],
  freeSweepCount, goldenCopies,
  despairInfo: {time, despairList: [number]}, buyDespairCountInfo: {buyTime, countInfo: [number]},

  // Bought today.
  buyEnergyCount, buyMoneyCount, buyPointCount, buyRunBusinessCount,

  // vipPayGive: the days of the monthly and the permanent gift, and numbered counts; vipPackInfo: by pack in `VipPack`.
  vip, vipPayRmb, vipPayCount, vip0ChatCount, vip0ChatTime,
  vipHeapPayDate, vipHeapPayRmb, vipMonthGiveDate,
  vipPayGive: {vipMonthGiveDate, vipForeverGiveDate, [number]}, vipPackInfo: [boolean],
  vipGiftInfo: {closeTime, priceList: [boolean]},

  // Rewards: whether each step has been claimed. tasks: in the order of `DailyTasks`.
  signInfo: [number], recordRetroactive, loginPrize, loginPrizeTime, firstRmb: boolean,
  eat: {time, lunch: boolean, dinner: boolean},
  fightGift: [boolean], lvGift: [boolean], heapRmbGift: [boolean],
  dailyTasks: {lastTime, prize: [boolean], tasks: [{count, isGet: boolean}]},
  loginRmbPrizeGet: {startTime, endTime, priceList: [number]},
  sumInfo: {startTime, endTime, sumPoint, sumTimePoint, priceList: [boolean]},

  // heapRmbInfo: by `HeapRmbType`.
  heapRmbInfo: [{heapRmb, time, gift: [boolean]}], heapConsumeInfo: {heapPoint, heapTime},

  // funGuideInfo: by `FunGuideId`; practice: by `KongfuAttrType`.
  noviceGuide, funGuideInfo: [boolean],
  practice: [{lv, exp}], practicePoint, practiceTime, practiceFreeCount, practiceFreeTime,

  // record: the counters, by `TitleType`; activation: by title.
  titleInfo: {useId: TitleId, record: [number], activation: [[number]]},

  // yueli: by sect, with the runs of its trial hall (count, buyCount, time); role: whether the player is shown as a
  // guest of the sect.
  studyTour: {
    class, role: boolean, breakTime,
    yueli: [{lv, exp, finish: boolean, count, buyCount, time}]
  },

  menpaiFightInfo: {rank, highestRank, count, time, isPrice: boolean, isReset: boolean},
  resetMenpaiFightCount, arenaFreeTimes: [{time, times}], runBusinessCount, runBusinessTime,
  heroInfo: [{id, heroId: HeroId, addHeroType, passTime}],
  heroHelpInfo: {time, freeCount, freeTime, helpList: [boolean]}
}

// type, from, isAacross and rankInfo identify where the view was opened; the response repeats them.
CS_ViewOtherRole {id: PlayerId, type, from, isAacross: boolean, isHelp: boolean, kongfuUseType, rankInfo: any}
SC_ViewOtherRoleRet {
  type, from, isAacross: boolean, rankInfo: any,
  info: PlayerBrief + {
    yueliLv, titleId, titleLv, monthVip, foreverVip,
    isFaction: boolean, isHelp: boolean, isShare: boolean, factionInfo: {name: text, identity},
    attrs: [number],
    kongfuUseType, kongfuList: [{typeId: KongfuId, lv, breakTimes, breakSlots: [boolean], skillLv, powerLv}],
    equipList: [{typeId: ItemId, lv, attrs: [AttrPair], addAttrs: [AttrPair]}],
    practice: [number], meridian: [[{typeId: ItemId, value}]], studyTour: {yueli: [{lv, finish: boolean}]}
  }
}

// isMoney: with silver instead of premium currency. cri: the multiplier of the experience.
CS_UpPractice {upType: KongfuAttrType, isMoney: boolean}
SC_UpPracticeRet {result, isMoney: boolean, exp, cri}

CS_EquipTitle {titleId}
SC_EquipTitleRet ResultAnswer
SC_TitleGetTipsRet ResultAnswer + {titleId, titleLv}

CS_NoviceGuide {noviceGuideId}
SC_NoviceGuideRet ResultAnswer
// funGuideTypeId: of `FunGuideId`.
CS_SaveFunGuide {funGuideTypeId}
SC_SaveFunGuideType ResultAnswer + {funGuideTypeId}
)";

}  // namespace kx::msgdefine
