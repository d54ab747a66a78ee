#include "base/time_mgr.hpp"
#include "plain/day.hpp"
#include "ratio.hpp"

namespace kx::bench {

static void run() {
  measure({"a call into a module that can be reloaded", "one into a library that can't", 1.2,
           [] {
             for (int at = 0; at < 1000; ++at) benchmark::DoNotOptimize(time_mgr::getWeekByDayHour(at, 2, 5));
           },
           [] {
             for (int at = 0; at < 1000; ++at) benchmark::DoNotOptimize(plain::getWeekByDayHour(at, 2, 5));
           }});
}

static const Register calls{"calls", run};

}  // namespace kx::bench
