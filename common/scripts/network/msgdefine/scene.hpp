#pragma once

/// The idle scenes, their events and the story's dialogue.
namespace kx::msgdefine {

constexpr char kScene[] = R"(
CS_ChoiceSceneMap {sceneId}

// oneId: the event, of `EventOneCL`; twoId: what came of it, of `EventTwoCL`; monsterId: of `MonsterCL`; npcId: the
// hero of a visit. sell: how many of an item were sold.
SC_SceneEventInfo {
  oneId, twoId, monsterId, npcId: HeroId,
  price: PriceBlock(money, point, rmb, yueliExp) + {item: [PriceItemEntry + {sell}]}
}

// What the scene yielded while the player was away.
SC_SceneEventInfoLeave {
  leaveTime, money, point, rmb, yueliExp, item: [PriceItemEntry + {sell}], hero: [HeroId]
}
SC_LeaveEventRet [{}]

CS_EventOnce
SC_EventOnceRet ResultAnswer + {leaveTime, money, point, rmb, item: [PriceItemEntry + {sell}], hero: [HeroId]}

CS_Drama {idx: DramaId}
SC_DramaRet {result}

// version: what the client holds.
CS_QuerySpecialInfo {version}
SC_QuerySpecialInfoRet {version, info: [[number]]}
)";

}  // namespace kx::msgdefine
