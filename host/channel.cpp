/*
 * Stands in for a channel's login and payment screens, all within the process. Calls write a line,
 * queue an event or both; the layer's G_on callbacks run only in `process`, in the order in which
 * they were queued.
 */
#include "host/channel.hpp"

#include "sdk/sdk_mgr.hpp"

#include <random>

namespace kx::host {

static std::string newToken() {
  std::random_device random;
  // The zero padding keeps the token at 32 digits.
  return fmt::format("{:08x}{:08x}{:08x}{:08x}", random(), random(), random(), random());
}

Channel::Channel(Write write, egame::ChannelType type) : mWrite(std::move(write)), mType(type) {
  // Queued first, so the layer hears of the start before any login.
  mEvents.push_back([] { G_onInit("kx"); });
}

void Channel::process() {
  while (!mEvents.empty()) {
    const auto event = std::move(mEvents.front());
    // Removed before it runs, because an event can queue others, which this loop then runs too.
    mEvents.pop_front();
    event();
  }
}

void Channel::signIn(const std::string& openuid) {
  mOpenuid = openuid;
  mToken = newToken();
  mWrite("channel: " + openuid + " is logged in");
  mEvents.push_back([openuid, token = mToken] { G_onLogin(openuid, token); });
}

void Channel::closeLogin() { mEvents.push_back(G_onLeaved); }

void Channel::sdkAutoLogin() {
  // A logout clears only the token, so the last account signs in again unasked.
  if (mOpenuid.empty())
    sdkUserLogin();
  else
    signIn(mOpenuid);
}

void Channel::sdkUserLogin() { mWrite("channel: who are you?"); }

void Channel::sdkLogout() {
  mToken.clear();
  mWrite("channel: " + mOpenuid + " is logged out");
  mEvents.push_back(G_onLogout);
}

void Channel::sdkPay(const platform::Payment& payment) {
  payments.push_back(payment);
  mWrite(fmt::format("channel: {} is paid, {}", payment.itemName, payment.amount.value_or(0)));
  mEvents.push_back([] { G_onPay("ok"); });
}

/// It can do nothing that others can't, and says so by handing the call back as an event.
void Channel::sdkExtend(int type, const std::string& json) {
  mEvents.push_back([type, json] { G_onExtend(type, json); });
}

void Channel::sdkExit() { mWrite("channel: goodbye"); }

}  // namespace kx::host
