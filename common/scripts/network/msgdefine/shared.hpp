#pragma once

/// Records that several features share.
namespace kx::msgdefine {

constexpr char kShared[] = R"(
// The standard answer: a code of `OpResult`, and the values that fill its text, in order.
ResultAnswer = {result, info: any}

// What a reward paid: each answer names the fields that it may carry. `item` goes by item id, `getItem` by bag slot.
PriceItemEntry = {get, noGet}
PriceBlock = {
  money, point, rmb, yueliExp, yueli, prestige, energy,
  item: [PriceItemEntry], getItem: [any]
}

// altarBuff: by altar, whether the player holds its buff.
PlayerBrief = {id, name: text, class, sex, lv, fight, altarBuff: [boolean]}

// One attribute of an equipment, by its `PlayerAttr`.
AttrPair = {key, val}
)";

}  // namespace kx::msgdefine
