#pragma once

#include "base/text.hpp"
#include "global/setting.hpp"

namespace kx::global {

struct CharacterSet {
  std::string_view characters;

  constexpr bool contains(std::string_view character) const {
    for (std::string_view left = characters; !left.empty();)
      if (takeCharacter(left) == character) return true;
    return false;
  }

  Value toValue() const {
    RecordRef made = new Record;
    for (std::string_view left = characters; !left.empty();) made->set(takeCharacter(left), true);
    return made;
  }
};

/// Characters that the name of a player or a faction may not contain.
inline constexpr CharacterSet SpString{" !\"#$%&()*,-./:;<=>?@[\\]^_{}~‘“”、。【】，：；￥"};

}  // namespace kx::global
