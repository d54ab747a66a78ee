#pragma once

#include "host/server/idle.hpp"

/// Descriptions of the player's events in the world, for the client to show.
namespace kx::host {

std::string tellEvent(const SceneEvent& event);
/// The events while the player was away.
std::string tellEvents(const SceneEvents& events);

/// A title level that the player has reached.
struct TitleGain {
  int result = 0;
  int titleId = 0;
  int titleLv = 0;
};
BOOST_DESCRIBE_STRUCT(TitleGain, (), (result, titleId, titleLv))
std::string tellTitle(const TitleGain& gain);

}  // namespace kx::host
