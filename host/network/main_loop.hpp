#pragma once

#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/io_context.hpp>

#include <optional>

namespace kx::host {

/// The main loop of a thread with a layer: network events, timers and HTTP responses.
class MainLoop {
 public:
  boost::asio::io_context& io() { return mIo; }
  /// One iteration: waits up to 10 ms for a network event, then runs what is due. Errors are logged.
  void pass();

 private:
  boost::asio::io_context mIo{1};
  boost::asio::executor_work_guard<boost::asio::io_context::executor_type> mOpen{mIo.get_executor()};
  std::optional<double> mTick;  // of the last iteration
};

}  // namespace kx::host
