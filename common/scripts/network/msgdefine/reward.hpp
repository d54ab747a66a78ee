/*
 * Claims rewards and reports what was gained. The client names a reward by its position or id, and
 * the response lists the gains in a PriceBlock, whose arguments are the parts that this reward can
 * have. Which rewards are already claimed isn't told here but in SC_SyncPlayerInfo, for example in
 * fightGift and dailyTasks.
 */
#pragma once

/// Daily and one-time rewards, and activities.
namespace kx::msgdefine {

// The idx of a task and that of a chest count in different lists: 3 is the third task in one
// request and the third chest in the other. In an exchange the client chooses the index; in a
// raffle the server does and returns it.
constexpr char kReward[] = R"(
CS_Sign
SC_SignRet ResultAnswer + {istrue: boolean}
// Makes up for missed sign-ins.
CS_Retroactive {count}
SC_RetroactiveItemRet ResultAnswer + {price: PriceBlock(money, rmb, item, getItem)}

// loginPrize: the position in `LoginPrize`.
CS_LoginPrize {loginPrize}
SC_LoginPrizeRet {result, price: PriceBlock(getItem)}

// idx: the position in `DailyTasks::tasks`, or for a chest in `DailyTasks::prize`.
CS_GetDailyTasks {idx}
SC_GetDailyTasksRet ResultAnswer + {idx}
CS_GetDailyTasksChest {idx}
SC_GetDailyTasksChestRet ResultAnswer + {price: PriceBlock(money, point, rmb, yueliExp, item, getItem)}

// type: 1 for lunch, 2 for dinner; timeType: whether the player ate at mealtime.
CS_Eat {type}
SC_EatRet ResultAnswer + {type, timeType: boolean}

CS_FristRmb
SC_FristRmbRet ResultAnswer + {price: PriceBlock(money, point, rmb, item, getItem)}
CS_GetFightGift {idx: FightGiftId}
SC_GetFightGiftRet ResultAnswer + {price: PriceBlock(money, point, rmb, item, getItem)}
CS_GetLvGift {idx: LvGiftId}
SC_GetLvGiftRet ResultAnswer + {price: PriceBlock(money, point, rmb, item, getItem)}
CS_GetGiftBagByCdKey {cdKey: text}
SC_GetGiftBagByCdKeyRet {cdKey: text, result}

// One entry per running activity, each in its own format.
CS_GetActivityInfo
SC_GetActivityInfoRet [any]

// Points for spending can be exchanged for rewards or draws.
CS_GetHeapConExcInfo
SC_GetHeapConExcInfoRet {result, info: {openTime, closeTime, priceList: [number]}}
CS_HeapConExchangeInfo {index, count}
SC_HeapConExchangeRet ResultAnswer + {price: PriceBlock(money, point, rmb, yueliExp, item, getItem)}
CS_HeapConRaffle
SC_HeapConRaffleRet ResultAnswer + {index, price: PriceBlock(money, point, rmb, yueliExp, item, getItem)}
)";

}  // namespace kx::msgdefine
