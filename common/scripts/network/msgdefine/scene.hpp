/*
 * Reports what happens in the idle scenes, one event at a time while the player is there and as a
 * sum for the time away.
 */
#pragma once

/// The idle scenes, their events and the story's dialogue.
namespace kx::msgdefine {

// An event has either a monsterId or an npcId, so test which one is present. Sums have a list of
// heroes instead, because several can be met during one absence.
constexpr char kScene[] = R"(
CS_ChoiceSceneMap {sceneId}

// oneId: the event, in `EventOneCL`; twoId: its outcome, in `EventTwoCL`; monsterId: the opponent, in `MonsterCL`, or
// else npcId: the hero. sell: how many of an item were sold.
SC_SceneEventInfo {
  oneId, twoId, monsterId, npcId: HeroId,
  price: PriceBlock(money, point, rmb, yueliExp) + {item: [PriceItemEntry + {sell}]}
}

// The sum of the events while the player was away.
SC_SceneEventInfoLeave {
  leaveTime, money, point, rmb, yueliExp, item: [PriceItemEntry + {sell}], hero: [HeroId]
}
SC_LeaveEventRet [{}]

CS_EventOnce
SC_EventOnceRet ResultAnswer + {leaveTime, money, point, rmb, item: [PriceItemEntry + {sell}], hero: [HeroId]}

CS_Drama {idx: DramaId}
SC_DramaRet {result}

// version: of the data that the client has.
CS_QuerySpecialInfo {version}
SC_QuerySpecialInfoRet {version, info: [[number]]}
)";

}  // namespace kx::msgdefine
