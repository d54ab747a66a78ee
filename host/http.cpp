/*
 * Sends HTTP requests without blocking and keeps nothing of an answer but its status. A request is
 * started by report and then advances only when process is called, which stores a response in it
 * once its transfer has ended. The destructor ends open transfers with status 0, the same value
 * that a failed one gets.
 */
#include "host/services.hpp"

#define CURL_STRICTER
#include <curl/curl.h>

#include <map>

namespace kx::host {

namespace {

struct Close {
  void operator()(CURL* transfer) const { curl_easy_cleanup(transfer); }
  void operator()(CURLM* transfers) const { curl_multi_cleanup(transfers); }
  void operator()(curl_slist* headers) const { curl_slist_free_all(headers); }
};

// libcurl treats a smaller result as a write error and would abort the transfer; without a
// callback it would print the body.
std::size_t ignoreBody(const char*, std::size_t size, std::size_t count, void*) { return size * count; }

/// The transfers move on in `process`, on the caller's thread; only names are looked up elsewhere.
class CurlClient : public platform::HttpClient {
 public:
  ~CurlClient() override {
    while (!mTransfers.empty()) finish(mTransfers.begin()->first, 0);
  }

  void report(std::shared_ptr<platform::HttpRequest> request) override {
    using Method = platform::HttpRequest::Method;
    CURL* const curl = curl_easy_init();
    Transfer& transfer = mTransfers[curl];
    transfer.curl.reset(curl);
    transfer.request = std::move(request);
    const platform::HttpRequest& sent = *transfer.request;
    // Appending returns the head of the list, so ownership is released and taken again on each
    // turn.
    for (const auto& [name, value] : sent.headers)
      transfer.headers.reset(curl_slist_append(transfer.headers.release(), (name + ": " + value).c_str()));
    // The Host header also names the server to connect to. libcurl copies the URL, so the
    // temporary string may go.
    curl_easy_setopt(curl, CURLOPT_URL, ("http://" + sent.headers.at("Host") + sent.url).c_str());
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, transfer.headers.get());
    if (sent.method == Method::kPost) {
      // With an explicit size, the body may contain null bytes.
      curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(sent.body.size()));
      // libcurl doesn't copy this body. It stays valid because the transfer shares ownership of
      // the request.
      curl_easy_setopt(curl, CURLOPT_POSTFIELDS, sent.body.data());
    }
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, static_cast<long>(sent.timeout.count()));
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, ignoreBody);
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http");
    curl_easy_setopt(curl, CURLOPT_PROXY, "");
    // Keeps libcurl from using signals, which would affect the whole process.
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // or an unanswered look-up of a name would be waited for
    curl_multi_add_handle(mCurl.get(), curl);
    int running = 0;
    // Starts the transfer now instead of at the next call of process.
    curl_multi_perform(mCurl.get(), &running);
  }

  void process() override {
    if (mTransfers.empty()) return;
    int count = 0;
    curl_multi_perform(mCurl.get(), &count);
    while (const CURLMsg* message = curl_multi_info_read(mCurl.get(), &count)) {
      long status = 0;
      // The status is read before finish, because the message and its handle are no longer valid
      // afterwards.
      if (message->data.result == CURLE_OK) curl_easy_getinfo(message->easy_handle, CURLINFO_RESPONSE_CODE, &status);
      finish(message->easy_handle, static_cast<int>(status));
    }
  }

 private:
  // Members are destroyed in reverse order, so the handle goes before the headers and the body it
  // points to.
  struct Transfer {
    std::shared_ptr<platform::HttpRequest> request;
    std::unique_ptr<curl_slist, Close> headers;
    std::unique_ptr<CURL, Close> curl;
  };

  void finish(CURL* curl, int status) {
    // A handle has to leave the multi handle before the erasure below cleans it up.
    curl_multi_remove_handle(mCurl.get(), curl);
    const auto transfer = mTransfers.find(curl);
    transfer->second.request->response = platform::HttpResponse{status};
    mTransfers.erase(transfer);
  }

  std::unique_ptr<CURLM, Close> mCurl{curl_multi_init()};
  std::map<CURL*, Transfer> mTransfers;
};

}  // namespace

std::unique_ptr<platform::HttpClient> makeHttpClient() { return std::make_unique<CurlClient>(); }

}  // namespace kx::host
