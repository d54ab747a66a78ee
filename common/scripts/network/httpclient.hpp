#pragma once

#include "base/loop.hpp"
#include "platform/http.hpp"

#include <functional>

/// Sends HTTP requests asynchronously through the host's client. Only `quit` may block, briefly, to let the last
/// requests be sent.
namespace kx::httpclient {

/// The host can change them from its configuration.
struct Settings {
  /// If no response arrives within this time after sending, the callback gets a status other than 200.
  std::chrono::milliseconds responseTimeout{30'000};
};

/// The timeout of requests that need no response.
constexpr std::chrono::seconds kSendTimeout{5};

using Callback = std::function<void(const platform::HttpResponse& resp)>;

/// A separate struct, so that a reload can compare its layout.
struct Answered {
  bool mIsNeedResponse = false;
  Callback mCallback;
};

class HttpRequest : public Class<HttpRequest, platform::HttpRequest>, public Answered {
 public:
  HttpRequest(const std::string& ip, int port);

  /// Passes the request to the host's client. An invalid request is logged as an error, and returns false.
  bool sendRequest();
};

struct Client {
  std::unique_ptr<platform::HttpClient> host;  // between `init` and `quit`
  std::vector<std::shared_ptr<HttpRequest>> waiting;  // for their responses, in the order of sending
  bool hasResponses = false;                          // for some of them
};

void init();
void quit();

/// Runs the callbacks of finished requests. Called by the main loop on every iteration.
void process();

/// `url` is the path and query, `body` that of a POST. The callback gets the response if `isNeed`.
void sendHttpRequest(const std::string& ip, int port, std::string url, bool isGet, std::string body, bool isNeed,
                     Callback callback = {});
void sendHttpCookieRequest(const std::string& ip, int port, const std::string& cookie, std::string url, bool isGet,
                           std::string body, bool isNeed, Callback callback = {});

}  // namespace kx::httpclient
