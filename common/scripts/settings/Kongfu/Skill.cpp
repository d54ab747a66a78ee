#include "settings/Kongfu/Skill.hpp"

#include "base/text.hpp"

#include <cmath>

namespace kx::settings {

std::size_t SkillRow::positionOf(double key) { return std::lround(key < 1 ? key * 10 : key) - 1; }

/// What a description shows has to be there.
void SkillRow::complete() {
  const std::string& text = desc.shown;
  for (std::size_t at = text.find(';'); at != std::string::npos; at = text.find(';', at + 1)) {
    const auto key = readNumber(std::string_view(text).substr(at + 1, text.find(';', at + 1) - at - 1));
    if (key && scriptParam.at(positionOf(*key)).text.empty())
      convert::wrongValue("desc shows the parameter " + std::to_string(positionOf(*key) + 1) + ", which is empty");
  }
}

}  // namespace kx::settings
