#pragma once

#include "platform/screen.hpp"

namespace kx::common_fun {

/// A text with the markup that labels show in a colour. Without one, `getColorText({}, text)`, it is white.
std::string getColorText(egame::Color color, std::string_view text);

/// Colours a widget.
inline void setSenderColor(platform::Node& sender, egame::Color color) { sender.setColor(color); }

}  // namespace kx::common_fun
