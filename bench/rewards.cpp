#include "common_fun/price.hpp"
#include "host/player/history.hpp"
#include "host/services.hpp"
#include "ratio.hpp"
#include "settings/Scene/Price.hpp"
#include "tests/support/test_rows.hpp"

namespace kx::bench {

/// Draws from every package of the game for one player. Returns the number of items.
static std::int64_t rollAll() {
  std::size_t items = 0;
  for (const settings::PriceRow& package : settings::Price)
    items += common_fun::getPriceInfo(package.id, 1).item.size();
  return static_cast<std::int64_t>(items);
}

static void run() {
  host::HostServices host;
  Layer layer(host.services(), 1);
  host::loadTables();
  host::Waits waits;
  const host::OpenHistory history(1, waits);
  rollAll();  // creates the entries in the player's history
  const std::int64_t before = allocations();
  const std::int64_t items = rollAll();
  show("for a reward from each package, in addition to one per item",
       static_cast<double>(allocations() - before - items), "allocations");

  settings::PriceRow package{.id = 1, .itemRate = 1000, .numRate = {1, {{10, 1}}}, .itemInfo = {}};
  for (int id = 1; id <= 73; ++id) package.itemInfo.rateInfo.push_back({id, 1, 1});
  package.itemInfo.allRate = 73;
  const settings::TestRows<settings::PriceRow> rows(settings::Price, {package});
  measure({"a reward from a pool of 73", "building its result", {}, [] { common_fun::getPriceInfo(1); },
           [] {
             std::map<int, int> result;
             for (int id = 1; id <= 10; ++id) result[id * 7 % 73] += 1;
             benchmark::DoNotOptimize(result);
           }});
}

static const Register rewards{"rewards", run};

}  // namespace kx::bench
