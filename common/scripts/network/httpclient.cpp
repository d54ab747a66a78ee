/*
 * Checks requests, hands them to the host's client and runs their callbacks later, inside process.
 * A request that needs a response is also held in Client::waiting until its response is set. init
 * has to run before the first request, and process has to be called again after quit, or the last
 * responses are never delivered.
 */
#include "network/httpclient.hpp"

#include "base/log.hpp"

#include <algorithm>

namespace kx::httpclient {

void init() {
  auto& client = state<Client>();
  const auto& newClient = Layer::current().services().newHttpClient;
  // A second call keeps the running client. Without a factory the host stays null, and sendRequest
  // refuses every request.
  if (client.host != nullptr || !newClient) return;
  client.host = newClient();
  log::must("HttpClient starting!");
}

void quit() {
  auto& client = state<Client>();
  if (client.host == nullptr) return;
  log::must("HttpClient close!");
  client.host.reset();
  // With the host gone, process can't learn of new responses from it. This makes its next call
  // look for those that arrived before the reset.
  client.hasResponses = true;
}

HttpRequest::HttpRequest(const std::string& ip, int port) {
  headers["Host"] = ip + ":" + std::to_string(port);
}

/// Prevents header injection and request splitting: a cookie can contain a player's text.
static bool hasLineBreak(const HttpRequest& request) {
  // A single search over the joined text covers the URL and the names and values of the headers.
  // The body is left out, as line breaks are legal there.
  std::string head = request.url;
  for (const auto& [name, value] : request.headers) head += name + value;
  return head.find_first_of("\r\n") != std::string::npos;
}

bool HttpRequest::sendRequest() {
  auto& client = state<Client>();
  const auto refuse = [](Format reason) {
    log::error(reason);
    return false;
  };
  if (client.host == nullptr) return refuse("HttpClient还没有启动或已经关闭，不能发送请求!");
  if (headers["Host"].empty()) return refuse("数据上报没有对应的Ip,Port信息!");
  if (url.empty()) return refuse("数据上报没有对应的URL信息!");
  if (hasLineBreak(*this)) return refuse("数据上报的URL或报头里有换行!");
  if (mIsNeedResponse && !mCallback) return refuse("数据上报还没有设置回调函数!");

  if (method == Method::kPost) headers.try_emplace("Content-Length", std::to_string(body.size()));
  // Zero means that the caller chose no timeout; any other value is kept.
  if (timeout.count() == 0) timeout = mIsNeedResponse ? state<Settings>().responseTimeout : kSendTimeout;
  // The request must be owned by a shared_ptr, or shared_from_this throws.
  const auto self = std::static_pointer_cast<HttpRequest>(shared_from_this());
  touchLayout<Answered>();
  if (mIsNeedResponse) client.waiting.push_back(self);
  client.host->report(self);
  return true;
}

// A standard exception ends only its own callback, so the other finished requests still get
// theirs.
static void onCallback(const HttpRequest& request) {
  try {
    request.mCallback(*request.response);
  } catch (const std::exception& error) {
    log::error(log::About(request.mCallback.target_type()), "有http request没有delete掉, errmsg: %s", error.what());
  }
}

void process() {
  auto& client = state<Client>();
  if (client.host != nullptr && client.host->process()) client.hasResponses = true;
  // Cleared before the callbacks run, so that a quit inside one of them can set it again for the
  // next call.
  if (!std::exchange(client.hasResponses, false)) return;
  // Moves the unanswered requests to the front and returns the answered ones, both still in the
  // order of sending.
  const auto done = std::ranges::stable_partition(client.waiting, [](const auto& it) { return !it->response; });
  const std::vector finished(done.begin(), done.end());
  client.waiting.erase(done.begin(), done.end());  // before the callbacks, which may send requests or quit
  for (const auto& request : finished) onCallback(*request);
}

// The result of sendRequest is dropped: a refused request leaves a log entry, and its callback
// never runs.
static void send(HttpRequest& request, std::string url, bool isGet, std::string body, bool isNeed, Callback callback) {
  request.url = std::move(url);
  request.method = isGet ? HttpRequest::Method::kGet : HttpRequest::Method::kPost;
  if (!isGet) request.body = std::move(body);
  request.mIsNeedResponse = isNeed;
  request.mCallback = std::move(callback);
  request.sendRequest();
}

void sendHttpRequest(const std::string& ip, int port, std::string url, bool isGet, std::string body, bool isNeed,
                     Callback callback) {
  send(*std::make_shared<HttpRequest>(ip, port), std::move(url), isGet, std::move(body), isNeed, std::move(callback));
}

void sendHttpCookieRequest(const std::string& ip, int port, const std::string& cookie, std::string url, bool isGet,
                           std::string body, bool isNeed, Callback callback) {
  const auto request = std::make_shared<HttpRequest>(ip, port);
  // Has to be set before send, which checks the headers and passes the request on at once.
  request->headers["Cookie"] = cookie;
  send(*request, std::move(url), isGet, std::move(body), isNeed, std::move(callback));
}

}  // namespace kx::httpclient
