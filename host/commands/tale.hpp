#pragma once

#include "host/client/client.hpp"
#include "host/commands/career.hpp"
#include "host/commands/dialogue.hpp"
#include "host/server/server.hpp"

/// The story as one hero lives it on a server of this process, told for people who read it in a terminal.
///
///   Tale tale(server, channel, logger, 42);
///   tale.tell(settings::Chapter[3]);
namespace kx::host {

class Tale {
 public:
  /// The seed decides who he is and how he grows.
  Tale(Server& server, const std::shared_ptr<ChannelService>& channel, platform::Logger& logger, std::uint64_t seed);

  /// Brings the hero to a level, as strong as one is there, and lets him fight until he has won.
  void tell(const settings::ChapterRow& level);

  const std::string& hero() const { return mHero.name; }

 private:
  int approach(const settings::ChapterRow& level);
  void introduce(const settings::ChapterRow& level, int chance);
  void speak(int dramaId, int segment);

  Server& mServer;
  std::vector<std::string> mNews;  // what his screen has shown
  Client mClient;
  Listener mHero;
  RestingClock mPast;  // in which he grows up to each level, while the server waits
};

}  // namespace kx::host
