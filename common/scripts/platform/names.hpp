#pragma once

#include <string>

namespace kx::platform {

/// The names in a server's database. A name to look up comes from a client and may be any UTF-8 text: pass it to a
/// statement as a bound parameter only. Names with the same `withoutEmojiForms` are the same.
class Names {
 public:
  virtual ~Names() = default;
  /// Whether a player has this name.
  virtual bool checkPlayerName(const std::string& name) = 0;
  /// Whether a faction has this name.
  virtual bool checkFactionName(const std::string& name) = 0;
};

}  // namespace kx::platform
