/*
 * Wraps a text in colour markup. Doubled braces are fmt's escape for literal ones.
 */
#include "common_fun/color_text.hpp"

#include <fmt/core.h>

namespace kx::common_fun {

std::string getColorText(egame::Color color, std::string_view text) {
  return fmt::format("</{{color:{},{},{},255}}{}/>", color.r, color.g, color.b, text);
}

}  // namespace kx::common_fun
