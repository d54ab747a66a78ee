#pragma once

/// Daily and one-time rewards, and the activities that pay them.
namespace kx::msgdefine {

constexpr char kReward[] = R"(
CS_Sign
SC_SignRet ResultAnswer + {istrue: boolean}
// Sign-ins that were missed.
CS_Retroactive {count}
SC_RetroactiveItemRet ResultAnswer + {price: PriceBlock(money, rmb, item, getItem)}

// loginPrize: the place in `LoginPrize`.
CS_LoginPrize {loginPrize}
SC_LoginPrizeRet {result, price: PriceBlock(getItem)}

// idx: the task's place in `DailyTasks::tasks`, the chest's in `DailyTasks::prize`.
CS_GetDailyTasks {idx}
SC_GetDailyTasksRet ResultAnswer + {idx}
CS_GetDailyTasksChest {idx}
SC_GetDailyTasksChestRet ResultAnswer + {price: PriceBlock(money, point, rmb, yueliExp, item, getItem)}

// type: 1 for lunch, 2 for dinner; timeType: the meal fell into its time.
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

// One entry for each running activity, of a form of its own.
CS_GetActivityInfo
SC_GetActivityInfoRet [any]

// Spending points are exchanged for a reward, or buy a draw.
CS_GetHeapConExcInfo
SC_GetHeapConExcInfoRet {result, info: {openTime, closeTime, priceList: [number]}}
CS_HeapConExchangeInfo {index, count}
SC_HeapConExchangeRet ResultAnswer + {price: PriceBlock(money, point, rmb, yueliExp, item, getItem)}
CS_HeapConRaffle
SC_HeapConRaffleRet ResultAnswer + {index, price: PriceBlock(money, point, rmb, yueliExp, item, getItem)}
)";

}  // namespace kx::msgdefine
