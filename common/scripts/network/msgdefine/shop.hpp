#pragma once

/// Purchases, shops, payment and VIP packs.
namespace kx::msgdefine {

constexpr char kShop[] = R"(
CS_BuyEnergy
CS_BuyRunBusiness
// isMoney: silver, or else learning points. One entry for each purchase; cri: the multiple rolled.
CS_BuyMoney {count, isMoney: boolean}
SC_BuyMoneyRet [{cri, money, rmb}]

CS_ShopBuy {shopType: ShopType, itemId: ItemId, count}
SC_ShopBuyRet {result}

// refresh_count: refreshes bought so far; items: what is left of each row.
ShopListInfo = {is_refresh: boolean, next_refresh_time, refresh_count, items: [{id: ShopId, num}]}

CS_UpdateMysteriousShopItem
SC_GetMysteriousShopItemRet ShopListInfo
CS_UpdateMenpaiShopItem
SC_GetMenpaiShopItemRet ShopListInfo + {menpaiShop_time}
CS_UpdateFightShopItem
SC_GetFightShopItemRet ShopListInfo + {fightShop_time}
CS_UpdateShengbaotangShopItem
SC_GetShengbaotangShopItemRet ShopListInfo + {shengbaotangShop_time}
CS_UpdateFactionShopItem
SC_GetFactionShopItemRet ShopListInfo

// Shops that can't be refreshed.
SC_GetSumPointShopItemRet ShopListInfo
SC_GetHongwutangShopItemRet ShopListInfo
SC_GetHongwuguanShopItemRet ShopListInfo
SC_GetJinwutangShopItemRet ShopListInfo

// Real money. itemId: the product's place in `Vip::Item`. The answer's order goes to the distribution channel, which
// takes the payment.
CS_Pay {channel: ChannelType, itemId, udid: text}
SC_PayRet {customOrderId: text, itemId, msg: text}
CS_QQPayInfo {
  openId: text, openKey: text, payToken: text, pf: text, pfKey: text, sessionId: text, sessionType: text
}

CS_VipPay {itemId}
SC_VipPayRet {result, rmb, giveRmb}
// itemId: the pack's place in `VipPack`.
CS_BuyVipPack {itemId}
SC_VipPackBuyRet {result}
SC_VipPackBuyItemRet ResultAnswer + {price: PriceBlock(money, rmb, item, getItem)}
CS_BuyActVipGift {index}
SC_BuyActVipGiftRet {result, price: PriceBlock(money, point, rmb, yueliExp, item, getItem)}
)";

}  // namespace kx::msgdefine
