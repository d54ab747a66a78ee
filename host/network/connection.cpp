#include "host/network/connection.hpp"

#include <boost/asio/post.hpp>
#include <boost/asio/write.hpp>

#include <netinet/tcp.h>

#include <cstring>

namespace kx::host {

using boost::asio::buffer;
using boost::system::error_code;

Connection::Connection(boost::asio::ip::tcp::socket socket) : mSocket(std::move(socket)) {
  error_code ignored;  // if the peer has already disconnected, reading reports it
  mSocket.set_option(boost::asio::ip::tcp::no_delay(true), ignored);
  mSocket.set_option(boost::asio::socket_base::keep_alive(true), ignored);  // detects silently lost peers
  setsockopt(mSocket.native_handle(), IPPROTO_TCP, TCP_USER_TIMEOUT, &kSendTimeout, sizeof kSendTimeout);
}

void Connection::read() {
  const auto space = buffer(mIncoming.data() + mReceived, mIncoming.size() - mReceived);
  mSocket.async_read_some(space, [self = shared_from_this()](error_code fault, std::size_t size) {
    self->mReceived += size;
    if (fault) return self->close();
    self->dispatch();
  });
}

/// The next complete frame. An invalid length closes the connection.
std::optional<std::string_view> Connection::takeFrame() {
  const std::string_view left(mIncoming.data() + mDispatched, mReceived - mDispatched);
  if (!mSocket.is_open() || left.size() < kHeaderSize) return {};
  std::size_t length = 0;
  for (const char byte : left.substr(0, kHeaderSize)) length = length << 8 | static_cast<unsigned char>(byte);
  if (length > kMaxFrame) {
    close();
    return {};
  }
  if (length > left.size() - kHeaderSize) return {};
  mDispatched += kHeaderSize + length;
  return left.substr(kHeaderSize, length);
}

/// Handles one frame. Further frames are posted, so that other connections get their turn.
void Connection::dispatch() try {
  const auto frame = takeFrame();
  if (frame && onFrame) onFrame(*frame);
  if (!mSocket.is_open()) return;
  if (frame && mDispatched != mReceived)
    return boost::asio::post(mSocket.get_executor(), [self = shared_from_this()] { self->dispatch(); });
  std::memmove(mIncoming.data(), mIncoming.data() + mDispatched, mReceived - mDispatched);
  mReceived -= std::exchange(mDispatched, 0);
  read();
} catch (...) {
  close();
  throw;
}

void Connection::send(const std::vector<std::string>& frames) {
  if (!mSocket.is_open() || frames.empty()) return;
  if (mOutgoing.size() > kMaxOutgoing) return close();
  for (const std::string& frame : frames) {
    for (int shift = 24; shift >= 0; shift -= 8) mOutgoing += static_cast<char>(frame.size() >> shift);
    mOutgoing += frame;
  }
  if (mWriting.empty()) write();
}

/// Frames that are queued during a write are sent together in the next one.
void Connection::write() {
  std::swap(mOutgoing, mWriting);
  boost::asio::async_write(mSocket, buffer(mWriting), [self = shared_from_this()](error_code fault, std::size_t) {
    if (fault) return self->close();
    self->mWriting.clear();
    if (!self->mOutgoing.empty()) return self->write();
    if (self->mIsFinishing) self->shutdownSend();
  });
}

void Connection::finish() {
  onFrame = {};
  mIsFinishing = true;
  if (mWriting.empty()) shutdownSend();
}

/// The peer closes the connection after reading everything. Closing it here could discard data in flight.
void Connection::shutdownSend() {
  error_code ignored;
  mSocket.shutdown(mSocket.shutdown_send, ignored);
}

void Connection::close() {
  if (!mSocket.is_open()) return;
  error_code ignored;
  mSocket.close(ignored);
  if (onClosed) onClosed();
}

}  // namespace kx::host
