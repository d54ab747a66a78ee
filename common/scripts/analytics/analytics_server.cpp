/*
 * Turns each report into one HTTP request. The public functions convert their structs to records,
 * and `send` joins the fields with the configured `appId` into a single query. The response
 * reaches `onCallBack`, which ignores it, so callers never learn of a failure.
 */
#include "analytics/analytics_server.hpp"

#include "base/time_mgr.hpp"
#include "http_fun.hpp"
#include "network/httpclient.hpp"

namespace kx::analytics_server {

static void send(const char* name, std::string_view path, std::initializer_list<Value> parts) {
  const Settings& settings = state<Settings>();
  if (settings.host.empty()) return;
  Record form{{"appId", settings.appId}};
  // Each part must be a record, as it is dereferenced unchecked. A key in a later part replaces
  // the same key of an earlier one.
  for (const Value& part : parts)
    for (const auto& [key, value] : *part.record()) form.set(key, value);
  // The callback keeps the bare pointer `name` until the response arrives, so callers must pass a
  // string literal.
  httpclient::sendHttpRequest(settings.host, settings.port, http_fun::getGetString(path, form), true, "", true,
                              [name](const platform::HttpResponse& resp) { onCallBack(resp, name); });
}

void onCallBack(const platform::HttpResponse&, std::string_view) {}

void actOrReg(const ActOrReg& report) { send("actOrReg", "/dc/rest/actOrReg", {toValue(report)}); }

void online(const Role& role, const Online& report) {
  send("online", "/dc/rest/online", {toValue(role), toValue(report)});
}

void pay(const Role& role, const Pay& report) {
  // The time of payment is taken here, when the report is made, not from the caller.
  send("pay", "/dc/rest/pay", {toValue(role), toValue(report), record({{"payTime", time_mgr::now()}})});
}

void coin(const Role& role, const Coin& report) { send("coin", "/dc/rest/coin", {toValue(role), toValue(report)}); }

void itemBuy(const Role& role, const ItemBuy& report) {
  send("itemBuy", "/dc/rest/itemBuy", {toValue(role), toValue(report)});
}

void event(const Role& role, const Event& report) { send("event", "/dc/rest/event", {toValue(role), toValue(report)}); }

void levelUp(const Role& role, const LevelUp& report) {
  send("levelUp", "/dc/rest/event", {toValue(role), toValue(report)});
}

}  // namespace kx::analytics_server
