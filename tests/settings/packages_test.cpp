#include "common_fun/price.hpp"
#include "host/server/items.hpp"
#include "host/server/store.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Scene/Price.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <cmath>

namespace kx::settings {
namespace {

using Pool = std::vector<PriceItem>;
using Means = std::map<int, double>;  // by item

/// Adds the expected items of some draws, which happen with this probability.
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

/// The expected items of a package, computed from its weights.
Means meansOf(const PriceRow& row) {
  Means means;
  for (const auto& [draws, weight] : row.numRate.rateInfo)
    addDraws(row.itemInfo.rateInfo, row.itemInfo.allRate, draws, row.isCopy,
             row.itemRate / 1000.0 * weight / row.numRate.allRate, means);
  return means;
}

/// An upper bound for the number of an item in one package.
int mostOf(const PriceRow& row, int item) {
  int most = 0;
  for (const PriceItem& entry : row.itemInfo.rateInfo)
    if (entry.id == item) most += entry.count;
  return row.isCopy ? most * row.numRate.rateInfo.rbegin()->first : most;
}

/// The maximum deviation of a sum of rolls, exceeded with a probability of less than one in ten million (Bernstein's
/// inequality).
double strayOf(int rolls, double mean, int most) {
  const double doubt = std::log(2e7);
  return std::sqrt(2 * doubt * rolls * mean * (most - mean)) + doubt * most * 2 / 3;
}

TEST(Packages, FollowTheirWeights) {
  const test::TestLayer layer;
  constexpr int rolls = 10'000;
  for (const PriceRow& row : Price) {
    const Means means = meansOf(row);
    Means paid;
    for (int time = 0; time < (means.empty() ? 1 : rolls); ++time)
      for (const auto& [item, count] : common_fun::getPriceInfo(row.id).item) paid[item] += count;
    for (const auto& [item, mean] : means)
      ASSERT_NEAR(paid[item], rolls * mean, strayOf(rolls, mean, mostOf(row, item))) << row.id << " pays " << item;
    ASSERT_EQ(paid.size(), means.size()) << row.id;
  }
}

double worthOf(const PriceRow& package);

/// The price of an item, or the value of its content if that is higher.
double worthOf(int id) {
  const ItemRow& item = Item[id];
  const bool opens = item.scriptId == 3 && !item.params[0].empty();
  return std::max<double>(item.price, opens ? worthOf(Price[std::stoi(item.params[0])]) : 0);
}

/// The expected value of a package, in silver.
double worthOf(const PriceRow& package) {
  const auto amount = [](std::optional<int> least, std::optional<int> most) {
    return (least.value_or(0) + most.value_or(0)) / 2.0;
  };
  double worth = amount(package.money, package.maxMoney) + amount(package.point, package.maxPoint) +
                 100 * amount(package.rmb, package.maxRmb);
  for (const auto& [item, count] : meansOf(package)) worth += count * worthOf(item);
  return worth;
}

TEST(Packages, AreNeverWorthLessOnTheNextStep) {
  const struct {
    int first, toNextStep, steps;  // of tiers, floors or story levels
    int toNextFlight, flights;     // more of the same kind
  } stairs[] = {{101, 1, 6, 10, 5},       {151, 1, 6, 6, 2},       {200, 1, 6, 10, 2},     {401, 1, 6, 0, 1},
                {538, 1, 6, 0, 1},        {554, 1, 6, 0, 1},       {600, 1, 6, 6, 22},     {1110, 1000, 6, 1, 454},
                {10001, 1, 6, 10, 10},    {11111, 1000, 6, 1, 451}, {21100, 1, 6, 100, 2}, {22000, 6, 9, 1, 6},
                {100'001, 30, 6, 1, 30},  {100'501, 30, 6, 1, 30}, {101'001, 1, 180, 0, 1}, {102'001, 1, 180, 0, 1},
                {1'000'000, 1, 6, 6, 5},  {1'000'042, 1, 6, 6, 4}, {1'000'066, 1, 6, 6, 3}, {1'000'090, 1, 6, 0, 1},
                {1'000'109, 6, 6, 36, 3}};
  // Intended exceptions: a consolation prize in the second tier, and an elite level with fragments of a lesser book.
  const std::set<int> lessOnPurpose{3163, 3263, 3363, 3463, 3563, 100'668};
  for (const auto& [first, toNextStep, steps, toNextFlight, flights] : stairs)
    for (int flight = 0; flight < flights; ++flight) {
      std::vector<const PriceRow*> packages;
      for (int step = 0; step < steps; ++step)
        packages.push_back(Price.find(first + flight * toNextFlight + step * toNextStep));
      if (std::ranges::count(packages, nullptr) > 0) continue;  // not part of this series
      for (std::size_t step = 1; step < packages.size(); ++step) {
        const PriceRow &package = *packages[step], &below = *packages[step - 1];
        if (lessOnPurpose.contains(package.id)) continue;
        for (const auto amount : {&PriceRow::money, &PriceRow::point, &PriceRow::yueliExp, &PriceRow::rmb})
          EXPECT_GE(package.*amount, below.*amount) << package.id;
        // Better items replace some of the silver bags.
        EXPECT_GE(worthOf(package), 0.75 * worthOf(below)) << package.id;
      }
    }
}

TEST(Packages, AreGivenByTheirBoxes) {
  host::Store store;
  const test::TestLayer layer{1, nullptr, [&](Services& services) { services.names = &store; }};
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
