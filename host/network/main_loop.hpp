#pragma once

#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/io_context.hpp>

#include <optional>

namespace kx::host {

/// The main loop of a thread that runs the layer: what arrives from the network, timers, and answers of web services.
class MainLoop {
 public:
  boost::asio::io_context& io() { return mIo; }
  /// Waits a moment for the network, and runs what is due. Errors are logged.
  void pass();

 private:
  boost::asio::io_context mIo{1};
  boost::asio::executor_work_guard<boost::asio::io_context::executor_type> mOpen{mIo.get_executor()};
  std::optional<double> mTick;  // of the last pass
};

}  // namespace kx::host
