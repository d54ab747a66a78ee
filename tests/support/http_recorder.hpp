#pragma once

#include "platform/http.hpp"

#include <vector>

namespace kx::test {

using Requests = std::vector<std::shared_ptr<platform::HttpRequest>>;

/// Sends nothing: it keeps the requests for the test, and answers each on the next pass.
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
