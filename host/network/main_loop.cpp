/*
 * Runs one turn of the loop: at most one network handler, then the timers, then HTTP responses.
 * The parts are guarded separately, so an exception in one doesn't keep the others from running.
 */
#include "host/network/main_loop.hpp"

#include "base/log.hpp"
#include "base/tick_mgr.hpp"
#include "network/httpclient.hpp"

#include <chrono>

namespace kx::host {

void MainLoop::pass() {
  // The default argument is evaluated where guarded is called, so it tells the parts apart.
  const auto guarded = [](auto part, std::source_location place = std::source_location::current()) {
    try {
      part();
    } catch (const std::exception& error) {
      log::error(log::Formatted(std::string(error.what()), place));  // each part is a kind of its own
    }
  };
  guarded([&] { mIo.run_one_for(std::chrono::milliseconds(10)); });
  guarded([&] {
    const double now = *hostService(&Services::clock).nowTick();
    // The first pass has no earlier tick and reports 0 elapsed.
    tick_mgr::process(now - mTick.value_or(now), now);
    mTick = now;
  });
  guarded([] { httpclient::process(); });
}

}  // namespace kx::host
