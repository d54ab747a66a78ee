#pragma once

#include "host/server/idle.hpp"

/// What a client shows of the road that its player walks on his own.
namespace kx::host {

std::string tellEvent(const SceneEvent& event);
/// Of the time that he was away.
std::string tellEvents(const SceneEvents& events);

}  // namespace kx::host
