#pragma once

#include "host/server/idle.hpp"

/// What a client shows of its player's way through the world.
namespace kx::host {

std::string tellEvent(const SceneEvent& event);
/// Of the time that he was away.
std::string tellEvents(const SceneEvents& events);

/// A level of a title that he has reached.
struct TitleGain {
  int result = 0;
  int titleId = 0;
  int titleLv = 0;
};
BOOST_DESCRIBE_STRUCT(TitleGain, (), (result, titleId, titleLv))
std::string tellTitle(const TitleGain& gain);

}  // namespace kx::host
