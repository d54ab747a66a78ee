#pragma once

#include "platform/http.hpp"

#include <vector>

namespace kx::test {

using Requests = std::vector<std::shared_ptr<platform::HttpRequest>>;

/// A fake client that records requests instead of sending them, and gives each a response on the next `process`.
class HttpRecorder : public platform::HttpClient {
 public:
  explicit HttpRecorder(Requests& requests) : mRequests(requests) {}
  void report(std::shared_ptr<platform::HttpRequest> request) override { mRequests.push_back(std::move(request)); }
  bool process() override {
    for (const auto& request : mRequests) request->response = platform::HttpResponse{platform::HttpResponse::k200Ok};
    return true;
  }

 private:
  Requests& mRequests;
};

}  // namespace kx::test
