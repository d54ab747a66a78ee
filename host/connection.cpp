/*
 * Reading alternates between a length and a frame, while writing empties a queue one frame at a
 * time. Pending reads and writes hold a `shared_ptr` to the connection, so one must own it before
 * `start` or `send`. A failed read or write ends in `close`.
 */
#include "host/connection.hpp"

#include <boost/asio/post.hpp>
#include <boost/asio/read.hpp>
#include <boost/asio/write.hpp>

namespace kx::host {

using boost::asio::buffer;
using boost::system::error_code;

void Connection::start() { readLength(); }

void Connection::readLength() {
  boost::asio::async_read(mSocket, buffer(mLength), [self = shared_from_this()](error_code fault, std::size_t) {
    std::size_t length = 0;
    // The highest byte comes first: 00 00 08 10 is 2064.
    for (const unsigned char byte : self->mLength) length = length << 8 | byte;
    if (fault || length > kMaxFrame) return self->close();
    self->readFrame(length);
  });
}

void Connection::readFrame(std::size_t length) {
  mFrame.resize(length);
  boost::asio::async_read(mSocket, buffer(mFrame), [self = shared_from_this()](error_code fault, std::size_t) {
    if (fault) return self->close();
    // This only begins to wait for the next length, so `mFrame` stays unchanged while `onFrame`
    // uses it.
    self->readLength();
    if (self->onFrame) self->onFrame(self->mFrame);
  });
}

void Connection::send(std::string frame) {
  if (!mSocket.is_open()) return;
  if (mOutgoing.size() == kMaxWaiting) return close();
  const std::size_t length = frame.size();
  const char head[] = {static_cast<char>(length >> 24), static_cast<char>(length >> 16), static_cast<char>(length >> 8),
                       static_cast<char>(length)};
  frame.insert(0, head, sizeof head);
  mOutgoing.push_back(std::move(frame));
  // With more than one frame, a write is under way, and its handler goes on with the rest. The
  // front stays queued until it is written, because the socket reads from its memory.
  if (mOutgoing.size() == 1) write();
}

void Connection::write() {
  boost::asio::async_write(mSocket, buffer(mOutgoing.front()), [self = shared_from_this()](error_code fault, std::size_t) {
    if (fault) return self->close();
    self->mOutgoing.pop_front();
    if (!self->mOutgoing.empty()) self->write();
  });
}

void Connection::close() {
  // Pending operations fail after a close and come here again; this check keeps `onClosed` to one
  // call.
  if (!mSocket.is_open()) return;
  error_code ignored;
  mSocket.close(ignored);
  if (onClosed) onClosed();
  // The routines may hold what owns this connection, and one of them may be running.
  boost::asio::post(mSocket.get_executor(), [self = shared_from_this()] { self->onFrame = nullptr, self->onClosed = nullptr; });
}

}  // namespace kx::host
