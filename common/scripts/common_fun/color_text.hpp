#pragma once

#include "platform/screen.hpp"

namespace kx::common_fun {

/// Adds the markup that colours a text in labels, such as "</{color:0,255,0,255}text/>" for green. The default colour,
/// `getColorText({}, text)`, is white.
std::string getColorText(egame::Color color, std::string_view text);

inline void setSenderColor(platform::Node& sender, egame::Color color) { sender.setColor(color); }

}  // namespace kx::common_fun
