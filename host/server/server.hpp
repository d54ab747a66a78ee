#pragma once

#include "host/script_thread.hpp"
#include "host/server/store.hpp"
#include "host/services/channel.hpp"

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>

namespace kx::host {

/// A game server on the loopback interface. Clients are assigned to its script threads in turn. It closes a connection
/// without a word after an invalid message, most of which `messagedef::checkMsg` finds, and if nobody logs in within
/// ten seconds.
class Server {
 public:
  struct Settings {
    std::size_t threads = 4;
    std::optional<std::uint64_t> seed{};  // of the threads' random numbers
    platform::Clock* clock = nullptr;     // default: the system clock
  };
  /// Logins are checked with `channel`.
  Server(const ChannelService& channel, platform::Logger& logger, const Settings& settings);
  ~Server();

  std::uint16_t port() const { return mAcceptor.local_endpoint().port(); }
  ScriptThreads& threads() { return mThreads; }
  Store& store() { return mStore; }

 private:
  void accept();
  boost::system::error_code acceptOne();

  const ChannelService& mChannel;
  Store mStore;
  ScriptThreads mThreads;
  std::size_t mNext = 0;  // the thread for the next client
  boost::asio::ip::tcp::acceptor mAcceptor;
  boost::asio::steady_timer mPause;
};

}  // namespace kx::host
