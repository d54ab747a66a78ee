#include "host/services.hpp"

#include "platform/http.hpp"

#define CURL_STRICTER
#include <curl/curl.h>

#include <atomic>
#include <deque>
#include <map>
#include <mutex>
#include <thread>

namespace kx::host {

namespace {

using namespace std::chrono_literals;
using platform::HttpRequest;
using std::chrono::steady_clock;
using RequestRef = std::shared_ptr<HttpRequest>;

template <auto kClose>
struct Close {
  void operator()(auto* opened) const { kClose(opened); }
};

std::size_t ignoreBody(const char*, std::size_t size, std::size_t count, void*) { return size * count; }

/// The requests to one path of a server. Each path has its own queue, so that payments don't wait for statistics.
struct Service {
  std::deque<RequestRef> queue;
  std::size_t open = 0;
};

std::string serviceOf(const HttpRequest& request) {
  return request.headers.at("Host") + request.url.substr(0, request.url.find('?'));
}

struct Transfer {
  explicit Transfer(RequestRef sent);

  RequestRef request;
  std::unique_ptr<curl_slist, Close<curl_slist_free_all>> headers;
  std::unique_ptr<CURL, Close<curl_easy_cleanup>> curl{curl_easy_init()};
};

Transfer::Transfer(RequestRef sent) : request(std::move(sent)) {
  for (const auto& [name, value] : request->headers)
    headers.reset(curl_slist_append(headers.release(), (name + ": " + value).c_str()));
  const auto set = [this](CURLoption option, auto value) { curl_easy_setopt(curl.get(), option, value); };
  set(CURLOPT_URL, ("http://" + request->headers.at("Host") + request->url).c_str());
  set(CURLOPT_HTTPHEADER, headers.get());
  if (request->method == HttpRequest::Method::kPost) {
    set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request->body.size()));
    set(CURLOPT_POSTFIELDS, request->body.data());
  }
  set(CURLOPT_TIMEOUT_MS, static_cast<long>(request->timeout.count()));
  set(CURLOPT_WRITEFUNCTION, ignoreBody);
  set(CURLOPT_PROTOCOLS_STR, "http");
  set(CURLOPT_PROXY, "");
  set(CURLOPT_FORBID_REUSE, 1L);  // curl would retry a request that fails on a reused connection
  set(CURLOPT_NOSIGNAL, 1L);
  set(CURLOPT_QUICK_EXIT, 1L);  // don't wait for a pending DNS look-up
}

/// Sends requests in its own thread, so that waiting for responses costs the caller's thread nothing. The sending
/// thread only reads the requests: they are completed and released in the caller's thread.
class CurlClient : public platform::HttpClient {
 public:
  ~CurlClient() override {
    mIsOver = true;
    curl_multi_wakeup(mCurl.get());
    if (mThread.joinable()) mThread.join();
    while (!mOpen.empty()) end(mOpen.begin()->first, 0);
    for (auto& [name, service] : mServices)
      for (RequestRef& request : service.queue) end(std::move(request), 0);
    process();
  }

  void report(RequestRef request) override {
    {
      const std::lock_guard lock(mMutex);
      auto& queue = mServices[serviceOf(*request)].queue;
      if (queue.size() >= kMaxQueued) return end(std::move(request), 0);
      queue.push_back(std::move(request));
    }
    if (mThread.joinable())
      curl_multi_wakeup(mCurl.get());
    else
      mThread = std::thread([this] { run(); });
  }

  bool process() override {
    if (!mHasEnded.exchange(false)) return false;
    std::vector<std::pair<RequestRef, int>> ended;
    {
      const std::lock_guard lock(mMutex);
      ended.swap(mEnded);
    }
    for (const auto& [request, status] : ended) request->response = platform::HttpResponse{status};
    return true;
  }

 private:
  /// Open requests. Each needs a file descriptor, and so do the players' connections.
  static constexpr std::size_t kMaxOpen = 64;
  /// Queued requests per service. Further ones fail immediately.
  static constexpr std::size_t kMaxQueued = 10'000;
  /// For the remaining requests when the client is destroyed. A server gives its players a second before that, and
  /// should stop within two.
  static constexpr auto kQuitTimeout = 800ms;

  void run() {
    while (!mIsOver) pass(60s);
    const auto end = steady_clock::now() + kQuitTimeout;
    while (hasMore() && steady_clock::now() < end) pass(10ms);
  }

  void pass(std::chrono::milliseconds timeout) {
    while (openNext()) continue;
    int count = 0;
    curl_multi_perform(mCurl.get(), &count);
    if (!endFinished()) curl_multi_poll(mCurl.get(), nullptr, 0, static_cast<int>(timeout.count()), nullptr);
  }

  bool hasMore() {
    const std::lock_guard lock(mMutex);
    return !mServices.empty();
  }

  /// A service can have half as many open requests as are left for the others. So services that don't respond can never
  /// block the rest.
  RequestRef takeNext() {
    const std::lock_guard lock(mMutex);
    for (auto& [name, service] : mServices) {
      if (service.queue.empty() || 2 * service.open >= kMaxOpen - mOpen.size()) continue;
      RequestRef next = std::move(service.queue.front());
      service.queue.pop_front();
      ++service.open;
      return next;
    }
    return {};
  }

  bool openNext() {
    RequestRef next = takeNext();
    if (next == nullptr) return false;
    Transfer transfer(std::move(next));
    curl_multi_add_handle(mCurl.get(), transfer.curl.get());
    mOpen.emplace(transfer.curl.get(), std::move(transfer));
    return true;
  }

  /// Completes finished transfers. Returns whether there were any.
  bool endFinished() {
    const std::size_t before = mOpen.size();
    int count = 0;
    while (const CURLMsg* message = curl_multi_info_read(mCurl.get(), &count)) {
      long status = 0;
      if (message->data.result == CURLE_OK) curl_easy_getinfo(message->easy_handle, CURLINFO_RESPONSE_CODE, &status);
      end(message->easy_handle, static_cast<int>(status));
    }
    return mOpen.size() < before;
  }

  void end(CURL* curl, int status) {
    curl_multi_remove_handle(mCurl.get(), curl);
    const auto transfer = mOpen.find(curl);
    RequestRef request = transfer->second.request;
    mOpen.erase(transfer);  // first, because it refers to the request's body
    const std::lock_guard lock(mMutex);
    const auto service = mServices.find(serviceOf(*request));
    if (--service->second.open == 0 && service->second.queue.empty()) mServices.erase(service);
    end(std::move(request), status);
  }

  /// Requires the lock.
  void end(RequestRef request, int status) {
    mEnded.emplace_back(std::move(request), status);
    mHasEnded = true;
  }

  const std::unique_ptr<CURLM, Close<curl_multi_cleanup>> mCurl{curl_multi_init()};
  std::map<CURL*, Transfer> mOpen;  // used by `mThread` only

  std::mutex mMutex;
  std::map<std::string, Service> mServices;        // those with queued or open requests
  std::vector<std::pair<RequestRef, int>> mEnded;  // with their status codes
  std::atomic<bool> mHasEnded = false;
  std::atomic<bool> mIsOver = false;
  std::thread mThread;  // started with the first request
};

}  // namespace

std::unique_ptr<platform::HttpClient> makeHttpClient() { return std::make_unique<CurlClient>(); }

}  // namespace kx::host
