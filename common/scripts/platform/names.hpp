#pragma once

#include <string>

namespace kx::platform {

/// The names in a server's database. A name that is looked up comes from a client and may hold anything that UTF-8 can:
/// it goes into a statement as a bound value only.
class Names {
 public:
  virtual ~Names() = default;
  /// Whether a player has the name.
  virtual bool checkPlayerName(const std::string& name) = 0;
  /// Whether a faction has it.
  virtual bool checkFactionName(const std::string& name) = 0;
};

}  // namespace kx::platform
