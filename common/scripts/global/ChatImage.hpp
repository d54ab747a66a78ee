/*
 * Holds the chat screen's background images as compile-time paths, described to Boost.Describe so
 * that generic code can find them by name.
 */
#pragma once

#include "global/asset.hpp"

namespace kx::global {

/// The chat screen.
struct ChatImage {
  static constexpr Path helpBg = "images/state/chat/help_bg.png";
  static constexpr Path myMsgBg = "images/state/chat/my_msg_bg.png";
  static constexpr Path otherMsgBg = "images/state/chat/other_msg_bg.png";
  static constexpr Path nameBg = "images/state/chat/name_bg.png";
};
BOOST_DESCRIBE_STRUCT(ChatImage, (), (helpBg, myMsgBg, otherMsgBg, nameBg))

}  // namespace kx::global
