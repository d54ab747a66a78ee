#pragma once

#include <chrono>
#include <map>
#include <memory>
#include <optional>
#include <string>

namespace kx::platform {

struct HttpResponse {
  static constexpr int k200Ok = 200;
  int statusCode = 0;  // 0 when no answer came
};

/// A request goes to the host and port that its "Host" header names.
struct HttpRequest {
  enum class Method { kGet, kPost };

  Method method = Method::kGet;
  std::string url;  // path and query
  std::map<std::string, std::string> headers;
  std::string body;
  std::chrono::milliseconds timeout{0};
  std::optional<HttpResponse> response;
};

/// Sends requests in the background. It belongs to one thread.
class HttpClient {
 public:
  virtual ~HttpClient() = default;
  /// Starts to send the request and returns at once.
  virtual void report(std::shared_ptr<HttpRequest> request) = 0;
  /// Gives the requests that have ended their response, without waiting for others, and tells whether there were any.
  /// Each gets one: where the transfer fails, takes longer than its timeout or ends with the client, its status isn't
  /// 200.
  virtual bool process() = 0;
};

}  // namespace kx::platform
