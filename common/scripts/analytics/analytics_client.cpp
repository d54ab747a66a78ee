/*
 * Forwards usage reports to the interfaces of an analytics package, each of which may be missing.
 * `initSDK` loads them into the shared `Reporter` state; until it has run, the pointers there are
 * null and reports are dropped. `login` and `logout` also keep a flag in that state, which
 * `loggedIn` checks for the setters about an account. Agent, event and level reports depend on
 * their interface alone.
 */
#include "analytics/analytics_client.hpp"

#include "base/layer.hpp"
#include "base/log.hpp"
#include "platform/screen.hpp"

namespace kx::analytics_client {

using namespace platform::analytics;

/// The package's interfaces; null where it has none.
struct Bound {
  std::shared_ptr<Account> account;
  std::shared_ptr<Event> event;
  std::shared_ptr<Agent> agent;
  std::shared_ptr<Levels> levels;
  std::shared_ptr<Interface> item;
};
BOOST_DESCRIBE_STRUCT(Bound, (), (account, event, agent, levels, item))

static bool isPhone() {
  // The system's name comes from the sound service, so a layer without that service doesn't count
  // as a phone.
  platform::Sounds* engine = Layer::current().services().sounds;
  return engine != nullptr && (engine->system() == "android" || engine->system() == "ios");
}

struct Reporter {
  // Worked out once, when the state is created.
  bool isActive = isPhone();
  Bound bound;
  bool isLoggedIn = false;
};

static Bound& bound() { return state<Reporter>().bound; }

// Walks the members listed in `BOOST_DESCRIBE_STRUCT`, so a new interface must be added there too,
// or it is neither loaded nor found by name.
template <class Do>
static void forEachInterface(Do act) {
  boost::mp11::mp_for_each<boost::describe::describe_members<Bound, boost::describe::mod_public>>(
      [&](auto field) { act(field.name, bound().*field.pointer); });
}

void initSDK() {
  Package* package = Layer::current().services().analytics;
  if (!state<Reporter>().isActive || package == nullptr) return;
  forEachInterface([&]<class T>(const std::string& name, std::shared_ptr<T>& entry) {
    // The member's name is part of the path: `agent` is loaded from "analytics/client/agent".
    // Renaming a member changes the path and the name that `getClass` accepts.
    const std::string path = "analytics/client/" + name;
    // An object of another type than the member's becomes null here, as if the package lacked it.
    entry = std::dynamic_pointer_cast<T>(package->load(path));
    if (entry != nullptr) log::must("analytics: read %s", path);
  });
}

// The pointer doesn't own the interface: running `initSDK` again replaces the entry that keeps it
// alive.
Interface* getClass(std::string_view name) {
  Interface* found = nullptr;
  forEachInterface([&](std::string_view known, const auto& entry) {
    if (known == name) found = entry.get();
  });
  return found;
}

void onStart(const std::string& appId, const std::string& channelId) {
  if (const auto& agent = bound().agent) agent->onStart(appId, channelId);
}

void setDebugMode(bool mode) {
  if (const auto& agent = bound().agent) agent->setDebugMode(mode);
}

void setReportMode() {
  if (const auto& agent = bound().agent) agent->reportAfterLogin();
}

void reportError(const std::string& title, const std::string& content) {
  if (const auto& agent = bound().agent) agent->reportError(title, content);
}

// The account

void login(const std::string& accountId, const std::string& gameServer) {
  if (const auto& account = bound().account) {
    account->login(accountId, gameServer);
    // Set after the package's call, so an exception there leaves the flag as it was.
    setObj(true);
  }
}

void logout() {
  if (const auto& account = bound().account) {
    account->logout();
    setObj(false);
  }
}

bool getObj() { return state<Reporter>().isLoggedIn; }

// Changes the flag alone, without telling the package.
void setObj(bool flag) { state<Reporter>().isLoggedIn = flag; }

static void complain() { log::error("sdk must login() first!"); }

/// Null while no account is logged in, which is logged as an error.
static Account* loggedIn() {
  const auto& account = bound().account;
  // A missing interface gives null without an error; the error is for a bound one that is used
  // before login.
  if (account == nullptr || getObj()) return account.get();
  complain();
  return nullptr;
}

void setLevel(int level) {
  if (Account* account = loggedIn()) account->setLevel(level);
}

void setGender(egame::Sex gender) {
  // Unlike the other setters, this one also logs the error when the interface is missing.
  if (bound().account == nullptr) return complain();
  Account* account = loggedIn();
  // A value outside of the enumeration's range is dropped silently.
  if (account != nullptr && gender >= egame::None && gender <= egame::Female) account->setGender(gender);
}

void setAccountType(int type) {
  if (Account* account = loggedIn()) account->setAccountType(type);
}

void setAge(int age) {
  if (Account* account = loggedIn()) account->setAge(age);
}

void setGameServer(const std::string& server) {
  if (Account* account = loggedIn()) account->setGameServer(server);
}

void addTag(const std::string& tag, const std::string& subTag) {
  if (Account* account = loggedIn()) account->addTag(tag, subTag);
}

void removeTag(const std::string& tag, const std::string& subTag) {
  if (Account* account = loggedIn()) account->removeTag(tag, subTag);
}

// Events and levels

void onEventBeforeLogin(const std::string& eventId, const RecordRef& map, double duration) {
  if (const auto& event = bound().event) event->onEventBeforeLogin(eventId, map, duration);
}

void onEvent(const std::string& eventId, const RecordRef& map) {
  if (const auto& event = bound().event) event->onEvent(eventId, map);
}

void levelsBegin(const std::string& levelId) {
  if (const auto& levels = bound().levels) levels->begin(levelId);
}

void levelsComplete(const std::string& levelId) {
  if (const auto& levels = bound().levels) levels->complete(levelId);
}

void levelsFail(const std::string& levelId, const std::string& failReason) {
  if (const auto& levels = bound().levels) levels->fail(levelId, failReason);
}

}  // namespace kx::analytics_client
