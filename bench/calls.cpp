#include "base/time_mgr.hpp"
#include "plain/day.hpp"
#include "ratio.hpp"

namespace kx::bench {

/// The same loop for both functions, so that only the called code differs.
static auto callsOf(std::int64_t (*getWeek)(std::int64_t, int, int)) {
  return [getWeek] {
    for (int at = 0; at < 1000; ++at) benchmark::DoNotOptimize(getWeek(at, 2, 5));
  };
}

static void run() {
  measure({"a call of a function that can be reloaded", "one of a function that can't", 1.2,
           callsOf(&time_mgr::getWeekByDayHour), callsOf(&plain::getWeekByDayHour)});
}

static const Register calls{"calls", run};

}  // namespace kx::bench
