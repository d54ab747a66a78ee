#pragma once

#include <boost/asio/ip/tcp.hpp>

#include <array>
#include <deque>
#include <functional>
#include <memory>
#include <string>

namespace kx::host {

/// Frames over a TCP connection: a length of four bytes, then the frame. Everything happens in the thread that runs the
/// socket's context.
class Connection : public std::enable_shared_from_this<Connection> {
 public:
  /// The layer's frames are pieces of 2 KB and a little.
  static constexpr std::size_t kMaxFrame = 4096;
  /// A peer that leaves more frames than this unread is given up.
  static constexpr std::size_t kMaxWaiting = 8192;

  explicit Connection(boost::asio::ip::tcp::socket socket) : mSocket(std::move(socket)) {}

  std::function<void(const std::string& frame)> onFrame;
  std::function<void()> onClosed;

  /// Begins to read. Until the peer closes, the connection keeps itself alive.
  void start();
  void send(std::string frame);
  void close();

 private:
  void readLength();
  void readFrame(std::size_t length);
  void write();

  boost::asio::ip::tcp::socket mSocket;
  std::array<unsigned char, 4> mLength{};
  std::string mFrame;
  std::deque<std::string> mOutgoing;
};

}  // namespace kx::host
