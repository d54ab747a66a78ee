#pragma once

#include <chrono>
#include <map>
#include <memory>
#include <optional>
#include <string>

namespace kx::platform {

struct HttpResponse {
  static constexpr int k200Ok = 200;
  int statusCode = 0;  // 0 if no response came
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

/// Sends requests in the background. Each instance belongs to one thread.
class HttpClient {
 public:
  virtual ~HttpClient() = default;
  /// Starts sending the request, without blocking.
  virtual void report(std::shared_ptr<HttpRequest> request) = 0;
  /// Sets the response of each finished request, without blocking, and returns whether there were any. Every request
  /// gets a response: if the transfer fails, times out or is aborted by the client's destruction, its status isn't 200.
  virtual bool process() = 0;
};

}  // namespace kx::platform
