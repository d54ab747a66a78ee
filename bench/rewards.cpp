#include "common_fun/price.hpp"
#include "host/services.hpp"
#include "ratio.hpp"
#include "settings/Scene/Price.hpp"
#include "tests/support/test_rows.hpp"

namespace kx::bench {

static void run() {
  host::HostServices host;
  Layer layer(host.services(), 1);
  settings::PriceRow package{.id = 1, .itemRate = 1000, .numRate = {1, {{10, 1}}}, .itemInfo = {}};
  for (int id = 1; id <= 73; ++id) package.itemInfo.rateInfo.push_back({id, 1, 1});
  package.itemInfo.allRate = 73;
  const settings::TestRows<settings::PriceRow> rows(settings::Price, {package});

  const std::int64_t before = allocations();
  const auto items = static_cast<std::int64_t>(common_fun::getPriceInfo(1).item.size());
  show("of a reward from a pool of 73, beyond one for each of its items",
       static_cast<double>(allocations() - before - items), "allocations");
  measure({"that reward", "making its result", 0, [] { common_fun::getPriceInfo(1); },
           [] {
             std::map<int, int> result;
             for (int id = 1; id <= 10; ++id) result[id * 7 % 73] += 1;
             benchmark::DoNotOptimize(result);
           }});
}

static const Register rewards{"rewards", run};

}  // namespace kx::bench
