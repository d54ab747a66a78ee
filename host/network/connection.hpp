#pragma once

#include <boost/asio/ip/tcp.hpp>

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace kx::host {

/// Frames over a TCP connection: a length of four bytes, then the frame. Everything happens in the thread that runs the
/// socket's context.
class Connection : public std::enable_shared_from_this<Connection> {
 public:
  /// The layer's frames are pieces of 2 KB and a little.
  static constexpr std::size_t kMaxFrame = 4096;
  /// A peer that leaves more bytes than this unread is given up, and one that leaves any for so many milliseconds.
  static constexpr std::size_t kMaxWaiting = 1 << 20;
  static constexpr int kPatience = 30'000;

  explicit Connection(boost::asio::ip::tcp::socket socket);

  // What these hold lives as long as the connection, so it doesn't hold the connection.
  /// An error that it raises ends the connection.
  std::function<void(std::string_view frame)> onFrame;
  std::function<void()> onClosed;

  /// Begins to read. Until it is closed, the connection keeps itself alive.
  void start() { read(); }
  void send(std::string_view frame);
  void close();
  /// Ends once the peer has everything that was sent. What still arrives is dropped.
  void finish();
  /// Leads into the connection's thread.
  boost::asio::any_io_executor executor() { return mSocket.get_executor(); }

 private:
  static constexpr std::size_t kHead = 4;

  void read();
  std::optional<std::string_view> takeFrame();
  void handOut();
  void write();
  void endSending();

  boost::asio::ip::tcp::socket mSocket;
  std::array<char, 2 * (kHead + kMaxFrame)> mIncoming;
  std::size_t mArrived = 0;    // bytes
  std::size_t mHandedOut = 0;  // of them
  std::string mOutgoing;
  std::string mOnTheWay;
  bool mIsFinishing = false;
};

}  // namespace kx::host
