#pragma once

#include "base/loop.hpp"
#include "platform/http.hpp"

#include <functional>

/// Sends HTTP requests through the host's client, and brings their answers. Only `quit` may wait for the network, a
/// moment, so that the last requests leave.
namespace kx::httpclient {

/// The host can set it from its configuration.
struct Settings {
  /// How long an answer is waited for, once the request is on its way. Without one in this time the callback gets a
  /// status other than 200.
  std::chrono::milliseconds answerTime{30'000};
};

/// A request whose answer nobody wants is dropped after so much time.
constexpr std::chrono::seconds kSendTime{5};

using Callback = std::function<void(const platform::HttpResponse& resp)>;

/// Stands apart from the request so that a reload can compare its form.
struct Answered {
  bool mIsNeedResponse = false;
  Callback mCallback;
};

class HttpRequest : public Class<HttpRequest, platform::HttpRequest>, public Answered {
 public:
  HttpRequest(const std::string& ip, int port);

  /// Hands the request to the host's client; false, with an error line, for one that can't be sent.
  bool sendRequest();
};

struct Client {
  std::unique_ptr<platform::HttpClient> host;  // between `init` and `quit`
  std::vector<std::shared_ptr<HttpRequest>> waiting;  // for their answers, in the order of sending
  bool areAnswered = false;                           // some of them
};

void init();
void quit();

/// Called by the main loop on every pass: the callbacks of answers that have arrived run here.
void process();

/// `url` is the path and query, `body` that of a POST. An answer goes to the callback if it is needed.
void sendHttpRequest(const std::string& ip, int port, std::string url, bool isGet, std::string body, bool isNeed,
                     Callback callback = {});
void sendHttpCookieRequest(const std::string& ip, int port, const std::string& cookie, std::string url, bool isGet,
                           std::string body, bool isNeed, Callback callback = {});

}  // namespace kx::httpclient
