#pragma once

#include "consts/egame.hpp"
#include "consts/eopr.hpp"

#include <optional>

/// Texts that players write. They are untrusted and may be any bytes.
namespace kx::common_fun {

/// `Ok`, or why a text isn't allowed, with the argument of that result's text, if any.
struct TextCheck {
  eopr::Result result = eopr::Ok;
  Value value{};
  friend bool operator==(const TextCheck&, const TextCheck&) = default;
};
/// Whether a name is taken is checked on servers only.
TextCheck checkName(const std::string& name, bool isServer = false);
TextCheck checkFactionName(const std::string& name, bool isServer = false);
TextCheck checkFactionDesc(const std::string& desc);

/// A random name for a new player: an epithet, a surname and a given name. On a server the name is unused; nothing if
/// too many drawn names were taken.
std::optional<std::string> randomName(bool isClient, std::optional<egame::Sex> sex = {});

/// The minimum seconds between two chat messages. Without a VIP level they depend on the player's level, 1 to 6;
/// nothing for any other level.
std::optional<int> getChatLimitTime(int lv, int vipLvl);

}  // namespace kx::common_fun
