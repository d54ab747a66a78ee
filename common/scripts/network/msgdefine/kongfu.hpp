/*
 * Changes the player's kung fu and carries the public comments on it. Operations on his own kung
 * fu name its KongfuSlot, under the names index, idx or kongfuIdx. Comments use kongfuId instead,
 * since they belong to the kung fu and not to one player's copy.
 */
#pragma once

/// Kung fu: sets, levels, breakthroughs, summoning, comments.
namespace kx::msgdefine {

// Break slots are filled one at a time with CS_WuXueBreachItem; CS_WuXueBreach is a separate step
// for the whole kung fu. The response to CS_SummonKongfu is spelled SC_SummoKongfuRet, so its name
// can't be derived from the request's.
constexpr char kKongfu[] = R"(
// useId: the set.
CS_UseWuxue {useId}
SC_UseWuxueRet ResultAnswer
CS_SetUseKongfu [KongfuSlot]
SC_SetUseKongfuRet ResultAnswer

// type: 1 for one level, 2 for as many as the player can afford.
CS_AddKongfuLv {index: KongfuSlot, type}
SC_AddKongfuLvRet ResultAnswer
CS_ResetKongfuLv {index: KongfuSlot, type}
SC_ResetKongfuLvRet ResultAnswer
CS_KongfuPowerLv {idx: KongfuSlot}
SC_KongfuPowerLvRet ResultAnswer

// slotIdx: the break slot to fill with its item.
CS_WuXueBreachItem {kongfuIdx: KongfuSlot, slotIdx}
SC_WuXueBreachItemRet ResultAnswer
CS_WuXueBreach {index: KongfuSlot}
SC_WuXueBreachRet ResultAnswer
CS_WuXueComprehend {index: KongfuSlot}
SC_WuXueComprehendRet ResultAnswer

// Draws books. sType: 1 for one draw, 2 for ten.
CS_SummonKongfu {kType: SummonTypeId, sType}
SC_SummoKongfuRet ResultAnswer + {kongfu: [{id: ItemId, num}]}
// index: the position on the sect's list in `MenPaiKongfu`.
CS_UseMenPaiKongfu {class, index}
SC_UseMenPaiKongfuRet ResultAnswer + {kongfuId}

// Comments on a kung fu. version: of the list that the client has; criDay: the player's comments today.
CS_GetCritiqueList {kongfuId, version}
SC_GetCritiqueListRet ResultAnswer + {
  kongfuId, version, criDay: {count, time},
  criList: [{criId, sponsorId: PlayerId, name: text, class, text: text, time, goodCount, isGood: boolean}]
}
CS_AddCritique {kongfuId, text: text}
SC_AddCritiqueRet ResultAnswer
CS_AddGood {kongfuId, criId}
SC_AddGoodRet ResultAnswer
)";

}  // namespace kx::msgdefine
