/*
 * Describes the payloads for buying, listing shop stock and paying, as text for
 * `msgtemplate::parse`. The shop lists share one record, `ShopListInfo`, which this text defines
 * ahead of them, while names such as `ShopType`, `ResultAnswer` and `PriceBlock` have to come from
 * a text parsed earlier.
 */
#pragma once

/// Purchases, shops, payment and VIP packs.
namespace kx::msgdefine {

// `ShopListInfo + {menpaiShop_time}` yields a new record with the four shared fields and the extra
// one, so a field added to `ShopListInfo` reaches every shop list. `PriceBlock(money, rmb, item,
// getItem)` copies just those four: to report prestige as well, a response needs that name in its
// parentheses.
constexpr char kShop[] = R"(
CS_BuyEnergy
CS_BuyRunBusiness
// Buys silver (isMoney) or learning points. The response has an entry per purchase; cri: the random multiplier.
CS_BuyMoney {count, isMoney: boolean}
SC_BuyMoneyRet [{cri, money, rmb}]

CS_ShopBuy {shopType: ShopType, itemId: ItemId, count}
SC_ShopBuyRet {result}

// refresh_count: refreshes bought so far; items: the remaining stock of each row.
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

// Payments with real money. itemId: the product's position in `Vip::Item`. The client passes the response's order to
// the distribution channel, which handles the payment.
CS_Pay {channel: ChannelType, itemId, udid: text}
SC_PayRet {customOrderId: text, itemId, msg: text}
CS_QQPayInfo {
  openId: text, openKey: text, payToken: text, pf: text, pfKey: text, sessionId: text, sessionType: text
}

CS_VipPay {itemId}
SC_VipPayRet {result, rmb, giveRmb}
// itemId: the pack's position in `VipPack`.
CS_BuyVipPack {itemId}
SC_VipPackBuyRet {result}
SC_VipPackBuyItemRet ResultAnswer + {price: PriceBlock(money, rmb, item, getItem)}
CS_BuyActVipGift {index}
SC_BuyActVipGiftRet {result, price: PriceBlock(money, point, rmb, yueliExp, item, getItem)}
)";

}  // namespace kx::msgdefine
