#pragma once

/// The idle scenes, their events and the story's dialogue.
namespace kx::msgdefine {

constexpr char kScene[] = R"(
CS_ChoiceSceneMap {sceneId}

// oneId: of `EventOne`; twoId: of `EventTwo`; npcId: the hero that a hero visit chose.
// sell: how many of an item were sold.
SC_SceneEventInfo {
  oneId, twoId, monsterId, npcId,
  price: PriceBlock(money, point, rmb, yueliExp) + {item: [PriceItemEntry + {sell}]}
}

// What the scene yielded while the player was away.
SC_SceneEventInfoLeave {
  leaveTime, money, point, rmb, yueliExp, item: [PriceItemEntry + {sell}], hero: [number]
}
SC_LeaveEventRet [{}]

CS_EventOnce
SC_EventOnceRet ResultAnswer + {leaveTime, money, point, rmb, item: [PriceItemEntry + {sell}], hero: [number]}

CS_Drama {idx}
SC_DramaRet {result}

// version: what the client holds.
CS_QuerySpecialInfo {version}
SC_QuerySpecialInfoRet {version, info: [[number]]}
)";

}  // namespace kx::msgdefine
