#pragma once

/// What several features share.
namespace kx::msgdefine {

constexpr char kShared[] = R"(
// What a number stands for. Codes, by the names of their enumerations in consts/egame.hpp:
ArenaPointPrizeType = number
BagType = number
ChannelType = number
FactionFightTeamType = number
FightObjType = number
ItemType = number
KongfuAttrType = number
MineFightType = number
ObjType = number
Platform = number
PlayerAttr = number
Quality = number
ShopType = number
SkillState = number

// Ids of rows, by the names of their tables:
AcupointId = number
ChapterId = number
DailyActivityId = number
DramaId = number
FightGiftId = number
ItemId = number
KongfuId = number
LvGiftId = number
MeridianId = number
ShopId = number
SkillId = number
SummonTypeId = number
TitleId = number

// And others: heroes are those of `EventNpc`, and slots those of a bag.
HeroId = number
ItemSlot = number
KongfuSlot = number
PlayerId = number

// The standard answer: a code of `OpResult`, and the values that fill its text, in order.
ResultAnswer = {result, info: any}

// What a reward paid: each answer names the fields that it may carry. `item` goes by item id, `getItem` by bag slot.
PriceItemEntry = {get, noGet}
PriceBlock = {
  money, point, rmb, yueliExp, yueli, prestige, energy,
  item: [PriceItemEntry], getItem: [any]
}

// altarBuff: by altar, whether the player holds its buff.
PlayerBrief = {id: PlayerId, name: text, class, sex, lv, fight, altarBuff: [boolean]}

// One attribute of an equipment.
AttrPair = {key: PlayerAttr, val}
)";

}  // namespace kx::msgdefine
