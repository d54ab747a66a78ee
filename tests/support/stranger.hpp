#pragma once

#include "host/services.hpp"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <sys/socket.h>

namespace kx::test {

/// A client that can send any bytes.
class Stranger {
 public:
  explicit Stranger(std::uint16_t port) {
    mSocket.connect({boost::asio::ip::address_v4::loopback(), port});
    const timeval timeout{60, 0};
    setsockopt(mSocket.native_handle(), SOL_SOCKET, SO_RCVTIMEO, &timeout, sizeof timeout);
  }

  /// Returns false if the server has closed the connection.
  bool send(std::string_view bytes) {
    return ::send(mSocket.native_handle(), bytes.data(), bytes.size(), MSG_NOSIGNAL) != -1;
  }

  /// The next message, encoded; empty if the server has closed the connection.
  std::string next() {
    const std::string head = receive(4);
    if (head.empty()) return {};
    return receive(static_cast<unsigned char>(head[2]) * 256u + static_cast<unsigned char>(head[3]));
  }
  /// The name and result of the next message, or "closed".
  std::string answer() {
    const std::string bytes = next();
    if (bytes.empty()) return "closed";
    const auto envelope = host::makeSerialiser()->decodeMessage(bytes);
    const Record& message = *envelope->record();
    return textOf(message.get("id")) + " " + textOf(message.get("msg").record()->get("result"));
  }

 private:
  std::string receive(std::size_t size) {
    std::string bytes(size, '\0');
    const auto received = ::recv(mSocket.native_handle(), bytes.data(), size, MSG_WAITALL);
    if (received < 0 && errno == EAGAIN) throw Error("timeout");
    bytes.resize(static_cast<std::size_t>(std::max<ssize_t>(received, 0)));
    return bytes;
  }

  boost::asio::io_context mIo;
  boost::asio::ip::tcp::socket mSocket{mIo};
};

inline std::string frame(const Value& content) {
  std::string bytes;
  host::makeSerialiser()->encodeMessage(content, bytes);
  return std::string{0, 0, static_cast<char>(bytes.size() / 256), static_cast<char>(bytes.size() % 256)} + bytes;
}

inline std::string message(const char* name, const Value& msg = {}) {
  return frame(record({{"id", name}, {"msg", msg}}));
}

}  // namespace kx::test
