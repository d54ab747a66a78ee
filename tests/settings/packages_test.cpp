#include "common_fun/price.hpp"
#include "host/server/items.hpp"
#include "host/server/store.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Scene/Price.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

#include <cmath>

namespace kx::settings {
namespace {

using Pool = std::vector<PriceItem>;
using Means = std::map<int, double>;  // by item

/// Adds what so many draws pay on average when they come about with this chance.
void addDraws(const Pool& pool, int total, int draws, bool isCopy, double chance, Means& means) {
  const bool takesAll = !isCopy && draws >= std::ssize(pool);
  for (auto entry = pool.begin(); entry != pool.end(); ++entry) {
    const double drawn = takesAll ? chance : chance * entry->rate / total;
    means[entry->id] += drawn * entry->count;
    if (takesAll || draws == 1) continue;
    Pool left = pool;
    if (!isCopy) left.erase(left.begin() + (entry - pool.begin()));
    addDraws(left, isCopy ? total : total - entry->rate, draws - 1, isCopy, drawn, means);
  }
}

/// What a roll pays on average, told by the weights.
Means meansOf(const PriceRow& row) {
  Means means;
  for (const auto& [draws, weight] : row.numRate.rateInfo)
    addDraws(row.itemInfo.rateInfo, row.itemInfo.allRate, draws, row.isCopy,
             row.itemRate / 1000.0 * weight / row.numRate.allRate, means);
  return means;
}

/// More of an item than one roll can pay.
int mostOf(const PriceRow& row, int item) {
  int most = 0;
  for (const PriceItem& entry : row.itemInfo.rateInfo)
    if (entry.id == item) most += entry.count;
  return row.isCopy ? most * row.numRate.rateInfo.rbegin()->first : most;
}

/// How far a sum of rolls strays from its mean at most, but for once in a thousand million times (Bernstein's bound).
double strayOf(double mean, int most) {
  const double doubt = std::log(2e9);
  return std::sqrt(2 * doubt * most * mean) + doubt * most * 2 / 3;
}

TEST(Packages, PayWhatTheirWeightsSay) {
  const test::TestLayer layer;
  loadTables();
  constexpr int rolls = 10'000;
  for (const PriceRow& row : Price) {
    const Means means = meansOf(row);
    Means paid;
    for (int time = 0; time < (means.empty() ? 1 : rolls); ++time)
      for (const auto& [item, count] : common_fun::getPriceInfo(row.id).item) paid[item] += count;
    for (const auto& [item, mean] : means)
      ASSERT_NEAR(paid[item], rolls * mean, strayOf(rolls * mean, mostOf(row, item))) << row.id << " pays " << item;
    ASSERT_EQ(paid.size(), means.size()) << row.id;
  }
}

TEST(Packages, AreFoundInWhatOpens) {
  host::Store store;
  const test::TestLayer layer{1, nullptr, [&](Services& services) { services.names = &store; }};
  loadTables();
  host::startLayer(true);
  const host::PlayerData owner = host::Player::create(1, "段青", 1, egame::Male)->data();
  for (const ItemRow& box : Item) {
    if (box.scriptId != 3 || box.params[0].empty()) continue;
    host::PlayerData data = owner;
    data.items = {{1, {.typeId = box.id, .count = 1}}};
    if (!box.params[1].empty()) data.items[2] = {.typeId = std::stoi(box.params[1]), .count = std::stoi(box.params[2])};
    host::Player player(data);
    const RecordRef answer = host::useItem(player, {.index = 1});
    ASSERT_EQ(answer->get("result"), eopr::Ok.toValue()) << box.id;
    const PriceRow& package = Price[std::stoi(box.params[0])];
    const Record& paid = *answer->get("price").record();
    EXPECT_EQ(!paid.get("money").isAbsent(), package.money.has_value()) << box.id;
    EXPECT_EQ(!paid.get("point").isAbsent(), package.point.has_value()) << box.id;
    EXPECT_EQ(!paid.get("rmb").isAbsent(), package.rmb.has_value()) << box.id;
    EXPECT_EQ(paid.get("item").record()->count() > 0, package.itemRate > 0 && package.itemInfo.allRate > 0) << box.id;
  }
}

}  // namespace
}  // namespace kx::settings
