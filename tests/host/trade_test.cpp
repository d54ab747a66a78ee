/*
 * Checks buying, casting, resolving and composing, with their prices, limits and refusals. The
 * single-player tests set up PlayerData through change and send requests through ask, which gives
 * back a result such as "Ok" or "CostLess". One test plays through a server instead and compares
 * what the client knows of a shop with what it can still buy. Purchases are counted by article, so
 * a test that needs a fresh stock has to undo or outdate that count.
 */
#include "host/server/trade.hpp"

#include "global/BagCount.hpp"
#include "global/GameSet.hpp"
#include "global/Plaster.hpp"
#include "settings/Host/Shop.hpp"
#include "settings/Item/Item.hpp"
#include "support/one_player.hpp"
#include "support/played_server.hpp"
#include "support/test_rows.hpp"

namespace kx::host {
namespace {

using Trade = OnePlayer;

TEST_F(Trade, EachShopHasItsOwnCurrency) {
  constexpr double kPlenty = 1000;
  const std::array currencies{&PlayerInfo::rmb, &PlayerInfo::prestige, &PlayerInfo::money, &PlayerInfo::point};
  change([&](PlayerData& data) {
    for (const auto currency : currencies) data.info.*currency = kPlenty;
  });
  const settings::TestRows<settings::ShopRow> articles(
      settings::Shop, {{.id = 1, .shopType = egame::ShopType::Mysterious, .itemId = 9541542, .num = 2, .price = 10},
                       {.id = 2, .shopType = egame::ShopType::Fight, .itemId = 9541542, .num = 2, .price = 20}});
  for (const auto& [shop, own] : {std::pair(egame::ShopType::Mysterious, &PlayerInfo::rmb),
                                  std::pair(egame::ShopType::Fight, &PlayerInfo::prestige)}) {
    const auto article = std::ranges::find(settings::Shop, shop, &settings::ShopRow::shopType);
    const PlayerInfo before = player.info();
    ASSERT_EQ(ask(&buy, {shop, article->itemId, 2}), "Ok");
    // Only the shop's own currency may fall, by 2 * 10 = 20 rmb in the first shop and 2 * 20 = 40
    // prestige in the second; the other three must stay as they were.
    for (const auto currency : currencies)
      EXPECT_EQ(player.info().*currency, before.*currency - (currency == own ? 2 * article->price : 0)) << code(shop);
  }
}

/// They also need no space.
TEST_F(Trade, CurrenciesThatAreBoughtCountAtOnce) {
  using global::GameSet;
  constexpr int kCount = 5;
  change([](PlayerData& data) {
    data.info.rmb = data.info.prestige = 100;
    // With an item in each of these slots, a purchase that had to go into the bag would find no
    // room.
    for (int slot = 1; slot <= global::BagCount::InitBagCount; ++slot) data.items[slot] = {9541540, 1};
  });
  const std::pair<int, double PlayerInfo::*> goods[] = {
      {GameSet::moneyItemId, &PlayerInfo::money},       {GameSet::pointItemId, &PlayerInfo::point},
      {GameSet::prestigeItemId, &PlayerInfo::prestige}, {GameSet::yueliItemId, &PlayerInfo::yueliExp},
      {GameSet::energyItemId, &PlayerInfo::energy}};
  for (const auto& [itemId, held] : goods) {
    const settings::TestRows<settings::ShopRow> shop(
        settings::Shop,
        {{.id = 1, .shopType = egame::ShopType::Mysterious, .itemId = itemId, .num = 2 * kCount, .price = 1}});
    const double before = player.info().*held;
    for (const int times : {1, 2}) {
      EXPECT_EQ(ask(&buy, {egame::ShopType::Mysterious, itemId, kCount}), "Ok") << itemId;
      EXPECT_EQ(player.info().*held, before + times * kCount) << itemId;
    }
    // Each good is sold as article 1 with 10 for sale, and two purchases of 5 use these up; taking
    // the 10 back lets the next good be bought.
    player.noteBought(1, -2 * kCount);
  }
}

TEST_F(Trade, SummonPointsAreACurrency) {
  using egame::ShopType;
  constexpr int kPoints = global::GameSet::sumpointItemId, kArticle = 9541542;
  change([](PlayerData& data) { data.info.rmb = data.info.sumInfo.sumPoint = 10; });
  const settings::TestRows<settings::ShopRow> shops(
      settings::Shop, {{.id = 1, .shopType = ShopType::Mysterious, .itemId = kPoints, .num = 5, .price = 1},
                       {.id = 2, .shopType = ShopType::SumPoint, .itemId = kArticle, .num = 5, .price = 6}});
  EXPECT_EQ(ask(&buy, {ShopType::Mysterious, kPoints, 5}), "Ok");
  // The 10 points at the start do not cover 2 * 6 = 12, so this works only if the 5 just bought
  // count: 10 + 5 - 12 leaves 3, too few for another at 6.
  EXPECT_EQ(ask(&buy, {ShopType::SumPoint, kArticle, 2}), "Ok");
  EXPECT_EQ(player.info().sumInfo.sumPoint, 3);
  EXPECT_EQ(json::write(player.takeNews().info.at("sumInfo")), json::write(toValue(player.info().sumInfo)));
  EXPECT_EQ(ask(&buy, {ShopType::SumPoint, kArticle, 1}), "CostLess");
}

TEST_F(PlayedServer, ClientsKnowWhatIsLeftInAShopToday) {
  const settings::ShopRow& article = *settings::Shop.begin();
  const RecordRef purchase =
      record({{"shopType", code(article.shopType)}, {"itemId", article.itemId.id}, {"count", 1}});
  const auto client = newClient();
  const auto left = [&] {
    const Record& shop = *data_mgr::get("shop_infor")->get(code(article.shopType)).record();
    const Record& first = *shop.get("items").record()->get(1).record();
    EXPECT_EQ(first.get("id"), Value(article.id));
    return fromValue<int>(first.get("num"));
  };
  const auto buyAll = [&] {
    int bought = 0;
    // Buys until a request is refused; `before` falls in step with the purchases, so each one must
    // lower the client's number by exactly 1.
    for (int before = left(); client->ask("CS_ShopBuy", purchase, "SC_ShopBuyRet"); --before, ++bought)
      EXPECT_EQ(left(), before - 1);
    EXPECT_EQ(left(), 0);
    return bought;
  };
  const auto passMidnight = [&] {  // for the player
    Character& character = *server.store().character(1);
    const std::lock_guard lock(character.mutex);
    PlayerData data = character.player.data();
    // Dating the purchases back by a day has the effect of midnight without moving the clock; the
    // rmb is refilled so that the stock, not the money, ends buyAll.
    data.purchases.time -= kDay;
    data.info.rmb = 1e6;
    character.player = Player(std::move(data));
  };
  client->logIn("li");
  passMidnight();
  EXPECT_EQ(buyAll(), article.num);
  client->logIn("li");
  EXPECT_EQ(left(), 0);
  passMidnight();
  // A request unrelated to shops is enough for the client to learn of the new day's stock.
  EXPECT_TRUE(client->ask("CS_EquipTitle", record({{"titleId", 0}}), "SC_EquipTitleRet"));
  EXPECT_EQ(left(), article.num) << "without a new login";
  EXPECT_EQ(buyAll(), article.num);
  passMidnight();
  client->logIn("li");
  EXPECT_EQ(left(), article.num);
}

TEST_F(Trade, AHugePurchaseIsNotCheap) {
  constexpr int kArticle = 9541542, kHuge = 1 << 16;  // times itself, it is 0 in 32 bits
  change([](PlayerData& data) { data.info.rmb = 1e6; });
  // The stock equals the count, so only the money can be too little: 65536 * 65536 is 4294967296,
  // far above 1e6.
  const settings::TestRows<settings::ShopRow> shop(
      settings::Shop,
      {{.id = 1, .shopType = egame::ShopType::Mysterious, .itemId = kArticle, .num = kHuge, .price = kHuge}});
  EXPECT_EQ(ask(&buy, {egame::ShopType::Mysterious, kArticle, kHuge}), "CostLess");
  EXPECT_EQ(player.info().rmb, 1e6);
}

TEST_F(Trade, CastingIsLimitedPerRequest) {
  change([](PlayerData& data) {
    data.info.money = 1e8;
    data.items = {{1, {global::Plaster::PlasterId, 450}}};
  });
  ASSERT_EQ(ask(&cast, {egame::ItemType::Plaster, 150}), "Ok");
  // He has plasters for all 150 casts at 3 each, so the 300 used show that a request stops at 100
  // casts and is still "Ok".
  EXPECT_EQ(player.getItemCountByTypeId(global::Plaster::PlasterId), 450 - 100 * 3);
}

TEST_F(Trade, ResolvingPaysTheItemsPoints) {
  constexpr int kBook = 9520110;
  change([](PlayerData& data) { data.items = {{1, {kBook, 3}}}; });
  const double point = player.info().point;
  ASSERT_EQ(ask(&resolveItems, {1}), "Ok");
  EXPECT_EQ(player.info().point, point + 3 * *settings::Item[kBook].point);
  EXPECT_TRUE(player.data().items.empty());
}

TEST_F(Trade, ComposesItemsFromFragments) {
  constexpr int kFragment = 95321100;
  const settings::ItemRow& fragment = settings::Item[kFragment];
  // Enough for two and one over: naming slot 1 twice composes two, and the single fragment left is
  // too few for a third.
  change([&](PlayerData& data) { data.items = {{1, {kFragment, 2 * *fragment.needNum + 1}}}; });
  ASSERT_EQ(ask(&compose, {1, 1}), "Ok");
  EXPECT_EQ(player.getItemCountByTypeId(fragment.produceId->id), 2);
  EXPECT_EQ(ask(&compose, {1}), "FragmentLess");
}

}  // namespace
}  // namespace kx::host
