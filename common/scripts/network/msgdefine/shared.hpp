/*
 * Names the types and records that message texts build on, in the notation that
 * `msgtemplate::parse` reads. Each definition here has an equals sign, so it goes into the
 * parser's records and yields no message template. A text that uses one of these names has to be
 * parsed after this one.
 */
#pragma once

/// Definitions that several features share.
namespace kx::msgdefine {

// A named number is checked no more closely than a plain one: `id: PlayerId` and `id` both give
// the example 0. The order matters, as a name is looked up when it is read: `PriceItemEntry` has
// to precede `PriceBlock`.
constexpr char kShared[] = R"(
// Types of numbers. Codes have the names of their enumerations in consts/egame.hpp:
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

// Ids of rows have the names of their tables:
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

// Others: heroes of `EventNpc`, slots of a bag, and players.
HeroId = number
ItemSlot = number
KongfuSlot = number
PlayerId = number

// The standard response: a code of `OpResult`, and the values for the placeholders in its text.
ResultAnswer = {result, info: any}

// A reward that was paid. Each response lists the fields that it can contain. item: by item id; getItem: by bag slot.
PriceItemEntry = {get, noGet}
PriceBlock = {
  money, point, rmb, yueliExp, yueli, prestige, energy,
  item: [PriceItemEntry], getItem: [any]
}

// altarBuff: by altar, whether the player has its buff.
PlayerBrief = {id: PlayerId, name: text, class, sex, lv, fight, altarBuff: [boolean]}

// An attribute of a piece of equipment.
AttrPair = {key: PlayerAttr, val}
)";

}  // namespace kx::msgdefine
