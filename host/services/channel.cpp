/*
 * Hands out login tokens and answers the layer's requests to its channel. Most calls of `Channel`
 * only append an event to a queue, and `process` later runs the events in order, so the layer
 * isn't called back in the middle of its own call. The tokens are guarded by a mutex because
 * several threads may share the service, but the queue has no lock: a channel and its `process`
 * belong to one thread.
 */
#include "host/services/channel.hpp"

#include "host/services/token.hpp"
#include "sdk/sdk_mgr.hpp"

#include <fmt/core.h>

namespace kx::host {

std::string ChannelService::logIn(const std::string& openuid) {
  const std::lock_guard lock(mMutex);
  // Overwrites the account's earlier token, so a new login makes the previous one invalid.
  return mTokens[openuid] = newToken();
}

void ChannelService::logOut(const std::string& openuid) {
  const std::lock_guard lock(mMutex);
  mTokens.erase(openuid);
}

bool ChannelService::isLoggedIn(const std::string& openuid, const std::string& token) const {
  const std::lock_guard lock(mMutex);
  const auto found = mTokens.find(openuid);
  return found != mTokens.end() && found->second == token;
}

Channel::Channel(Write write, std::shared_ptr<ChannelService> service)
    : mWrite(std::move(write)), mService(std::move(service)) {
  // Queued before anything else can be, so the layer hears of the initialisation before any login.
  mEvents.push_back([] { G_onInit("kx"); });
}

void Channel::process() {
  while (!mEvents.empty()) {
    // Taken out before it runs, because an event may call the channel and append further events.
    // The loop handles those too.
    const auto event = std::move(mEvents.front());
    mEvents.pop_front();
    event();
  }
}

void Channel::signIn(const std::string& openuid) {
  mOpenuid = openuid;
  mToken = mService->logIn(openuid);
  mWrite("channel: " + openuid + " is logged in");
  // The members are read when the event runs: after two sign-ins before one `process`, both events
  // carry the second name and token.
  mEvents.push_back([this] { G_onLogin(mOpenuid, mToken); });  // an older token would be rejected
}

void Channel::closeLogin() { mEvents.push_back(G_onLeaved); }

void Channel::sdkAutoLogin() {
  if (mOpenuid.empty())
    sdkUserLogin();
  else
    signIn(mOpenuid);
}

void Channel::sdkUserLogin() { mWrite("channel: who are you?"); }

void Channel::sdkLogout() {
  // The name stays, so `sdkAutoLogin` can sign the same player in again without asking.
  mToken.clear();
  mService->logOut(mOpenuid);
  mWrite("channel: " + mOpenuid + " is logged out");
  mEvents.push_back(G_onLogout);
}

void Channel::sdkPay(const platform::Payment& payment) {
  payments.push_back(payment);
  mWrite(fmt::format("channel: {} is paid, {}", payment.itemName, payment.amount.value_or(0)));
  mEvents.push_back([] { G_onPay("ok"); });
}

/// This channel has no extensions. It returns the call unchanged, as an event.
void Channel::sdkExtend(int type, const std::string& json) {
  mEvents.push_back([type, json] { G_onExtend(type, json); });
}

void Channel::sdkExit() { mWrite("channel: goodbye"); }

}  // namespace kx::host
