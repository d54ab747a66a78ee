#pragma once

#include "base/text.hpp"
#include "global/setting.hpp"

namespace kx::global {

struct CharacterSet {
  std::string_view characters;

  constexpr bool contains(std::string_view character) const {
    for (std::size_t at = 0; at < characters.size(); at += characterSize(characters[at]))
      if (characters.substr(at, characterSize(characters[at])) == character) return true;
    return false;
  }

  Value toValue() const {
    RecordRef made = new Record;
    for (std::size_t at = 0; at < characters.size(); at += characterSize(characters[at]))
      made->set(characters.substr(at, characterSize(characters[at])), true);
    return made;
  }
};

/// What the name of a player or a faction may not contain.
inline constexpr CharacterSet SpString{" !\"#$%&()*,-./:;<=>?@[\\]^_{}~‘“”、。【】，：；￥"};

}  // namespace kx::global
