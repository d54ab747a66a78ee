/*
 * Supplies a steady tick in milliseconds for measuring intervals, and the machine's calendar time
 * in seconds with fractions.
 */
#include "host/services.hpp"

#include <chrono>

namespace kx::host {

namespace {

class SystemClock : public platform::Clock {
 public:
  std::optional<double> nowTick() override {
    // Unaffected by changes to the machine's date. Its starting point is arbitrary, so only
    // differences are meaningful.
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count();
  }
  double machineTime() override {
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
  }
  double serverTime() override { return machineTime(); }
};

}  // namespace

std::unique_ptr<platform::Clock> makeClock() { return std::make_unique<SystemClock>(); }

}  // namespace kx::host
