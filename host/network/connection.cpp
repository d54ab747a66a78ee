#include "host/network/connection.hpp"

#include <boost/asio/post.hpp>
#include <boost/asio/write.hpp>

#include <netinet/tcp.h>

#include <cstring>

namespace kx::host {

using boost::asio::buffer;
using boost::system::error_code;

Connection::Connection(boost::asio::ip::tcp::socket socket) : mSocket(std::move(socket)) {
  error_code ignored;  // of a peer that is gone already: reading tells
  mSocket.set_option(boost::asio::ip::tcp::no_delay(true), ignored);
  mSocket.set_option(boost::asio::socket_base::keep_alive(true), ignored);  // of one that goes without a word, too
  setsockopt(mSocket.native_handle(), IPPROTO_TCP, TCP_USER_TIMEOUT, &kPatience, sizeof kPatience);
}

void Connection::read() {
  const auto space = buffer(mIncoming.data() + mArrived, mIncoming.size() - mArrived);
  mSocket.async_read_some(space, [self = shared_from_this()](error_code fault, std::size_t size) {
    self->mArrived += size;
    if (fault) return self->close();
    self->handOut();
  });
}

/// The next frame that has arrived as a whole. Bytes that are none end the connection.
std::optional<std::string_view> Connection::takeFrame() {
  const std::string_view left(mIncoming.data() + mHandedOut, mArrived - mHandedOut);
  if (!mSocket.is_open() || left.size() < kHead) return {};
  std::size_t length = 0;
  for (const char byte : left.substr(0, kHead)) length = length << 8 | static_cast<unsigned char>(byte);
  if (length > kMaxFrame) {
    close();
    return {};
  }
  if (length > left.size() - kHead) return {};
  mHandedOut += kHead + length;
  return left.substr(kHead, length);
}

/// Hands out one frame. Those behind it wait until all other connections have had their turn.
void Connection::handOut() try {
  const auto frame = takeFrame();
  if (frame && onFrame) onFrame(*frame);
  if (!mSocket.is_open()) return;
  if (frame && mHandedOut != mArrived)
    return boost::asio::post(mSocket.get_executor(), [self = shared_from_this()] { self->handOut(); });
  std::memmove(mIncoming.data(), mIncoming.data() + mHandedOut, mArrived - mHandedOut);
  mArrived -= std::exchange(mHandedOut, 0);
  read();
} catch (...) {
  close();
  throw;
}

void Connection::send(std::string_view frame) {
  if (!mSocket.is_open()) return;
  if (mOutgoing.size() > kMaxWaiting) return close();
  for (int shift = 24; shift >= 0; shift -= 8) mOutgoing += static_cast<char>(frame.size() >> shift);
  mOutgoing += frame;
  if (mOnTheWay.empty()) write();
}

/// Frames that come while others are on their way leave together.
void Connection::write() {
  std::swap(mOutgoing, mOnTheWay);
  boost::asio::async_write(mSocket, buffer(mOnTheWay), [self = shared_from_this()](error_code fault, std::size_t) {
    if (fault) return self->close();
    self->mOnTheWay.clear();
    if (!self->mOutgoing.empty()) return self->write();
    if (self->mIsFinishing) self->endSending();
  });
}

void Connection::finish() {
  onFrame = {};
  mIsFinishing = true;
  if (mOnTheWay.empty()) endSending();
}

/// The peer closes the connection when it has read everything. Closed from here, it could lose what is on the way.
void Connection::endSending() {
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
