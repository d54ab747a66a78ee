#include "ratio.hpp"

#include "base/layer.hpp"
#include "base/tick_mgr.hpp"

namespace kx::bench {

static bool work() { return true; }
static void sleep(int) {}

/// One timer that is due in every pass, and `sleeping` others that aren't due for a long time.
static tick_mgr::Timers timersWith(int sleeping) {
  tick_mgr::register_(0, 1, &work);
  for (int at = 0; at < sleeping; ++at) tick_mgr::register_(1e15, 1000, tick_mgr::Routine(&sleep), at);
  return std::exchange(state<tick_mgr::Timers>(), {});
}

static void runTimers() {
  Layer layer({});
  const auto passes = [](tick_mgr::Timers& timers) {
    return [&timers, tick = 1e9]() mutable {
      std::swap(state<tick_mgr::Timers>(), timers);
      for (int pass = 0; pass < 100; ++pass) tick_mgr::process(1, tick += 1);
      std::swap(state<tick_mgr::Timers>(), timers);
    };
  };
  tick_mgr::Timers many = timersWith(100'000), few = timersWith(100);
  measure({"process with 100,000 sleeping timers", "with 100", 2, passes(many), passes(few)});
}

const Register timers{"timers", &runTimers};

}  // namespace kx::bench
