#pragma once

#include <boost/asio/ip/tcp.hpp>

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace kx::host {

/// Sends and receives frames over TCP, each preceded by its length in four bytes. All members must be used in the
/// thread that runs the socket's context.
class Connection : public std::enable_shared_from_this<Connection> {
 public:
  /// The layer's frames hold pieces of 2 KB, plus some overhead.
  static constexpr std::size_t kMaxFrame = 4096;
  // A slow peer is disconnected once this many bytes are queued, or once any are unacknowledged for this long.
  static constexpr std::size_t kMaxOutgoing = 1 << 20;
  static constexpr int kSendTimeout = 30'000;  // milliseconds

  explicit Connection(boost::asio::ip::tcp::socket socket);

  // The callbacks must not own the connection, or it would never be destroyed.
  /// If it throws, the connection is closed.
  std::function<void(std::string_view frame)> onFrame;
  std::function<void()> onClosed;

  /// Starts reading. The connection keeps itself alive until it is closed.
  void start() { read(); }
  /// Sends the frames together, with one system call.
  void send(const std::vector<std::string>& frames);
  void close();
  /// Ends the connection once all outgoing data has been sent. Incoming frames are ignored from now on.
  void finish();
  /// Runs functions in the connection's thread.
  boost::asio::any_io_executor executor() { return mSocket.get_executor(); }

 private:
  static constexpr std::size_t kHeaderSize = 4;

  void read();
  std::optional<std::string_view> takeFrame();
  void dispatch();
  void write();
  void shutdownSend();

  boost::asio::ip::tcp::socket mSocket;
  std::array<char, 2 * (kHeaderSize + kMaxFrame)> mIncoming;
  std::size_t mReceived = 0;    // bytes in `mIncoming`
  std::size_t mDispatched = 0;  // bytes of them that have been handled
  std::string mOutgoing;        // queued
  std::string mWriting;         // being written
  bool mIsFinishing = false;
};

}  // namespace kx::host
