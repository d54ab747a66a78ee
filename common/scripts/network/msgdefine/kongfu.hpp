#pragma once

/// Kung fu: sets, levels, breakthroughs, summoning, comments.
namespace kx::msgdefine {

constexpr char kKongfu[] = R"(
CS_UseWuxue {useId}
SC_UseWuxueRet ResultAnswer
CS_SetUseKongfu [number]
SC_SetUseKongfuRet ResultAnswer

CS_AddKongfuLv {index, type}
SC_AddKongfuLvRet ResultAnswer
CS_ResetKongfuLv {index, type}
SC_ResetKongfuLvRet ResultAnswer
CS_KongfuPowerLv {idx}
SC_KongfuPowerLvRet ResultAnswer

// A break slot takes its break item.
CS_WuXueBreachItem {kongfuIdx, slotIdx}
SC_WuXueBreachItemRet ResultAnswer
CS_WuXueBreach {index}
SC_WuXueBreachRet ResultAnswer
CS_WuXueComprehend {index}
SC_WuXueComprehendRet ResultAnswer

// kType: a `SummonType` row; sType: the draw option.
CS_SummonKongfu {kType, sType}
SC_SummoKongfuRet ResultAnswer + {kongfu: [{id, num}]}
CS_UseMenPaiKongfu {class, index}
SC_UseMenPaiKongfuRet ResultAnswer + {kongfuId}

// Comments on a kung fu. version: the list that the client holds; criDay: what the player wrote today.
CS_GetCritiqueList {kongfuId, version}
SC_GetCritiqueListRet ResultAnswer + {
  kongfuId, version, criDay: {count, time},
  criList: [{criId, sponsorId, name: text, class, text: text, time, goodCount, isGood: boolean}]
}
CS_AddCritique {kongfuId, text: text}
SC_AddCritiqueRet ResultAnswer
CS_AddGood {kongfuId, criId}
SC_AddGoodRet ResultAnswer
)";

}  // namespace kx::msgdefine
