#pragma once

#include "host/client/client.hpp"
#include "host/commands/career.hpp"
#include "host/commands/dialogue.hpp"
#include "host/server/server.hpp"

/// Tells the story of one hero in a terminal. He plays on a server in this process.
///
///   Tale tale(server, channel, logger, 42);
///   tale.tell(settings::Chapter[3]);
namespace kx::host {

class Tale {
 public:
  /// The seed determines the hero and his career.
  Tale(Server& server, const std::shared_ptr<ChannelService>& channel, platform::Logger& logger, std::uint64_t seed);

  /// Gets the hero ready for a level, and tells his battles there until he has won.
  void tell(const settings::ChapterRow& level);

  const std::string& hero() const { return mHero.name; }

 private:
  int approach(const settings::ChapterRow& level);
  void introduce(const settings::ChapterRow& level, int chance);
  void speak(int dramaId, int segment);

  Server& mServer;
  std::vector<std::string> mNews;  // the client's screen output
  Client mClient;
  Listener mHero;
  RestingClock mPast;  // the time of his career, while the server's clock stands still
};

}  // namespace kx::host
