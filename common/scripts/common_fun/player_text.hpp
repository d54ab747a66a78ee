#pragma once

#include "consts/egame.hpp"
#include "consts/eopr.hpp"

#include <optional>

/// What players write. It may be any bytes.
namespace kx::common_fun {

/// `Ok`, or why a text isn't allowed, with a value for that result's text where it has one.
struct TextCheck {
  eopr::Result result = eopr::Ok;
  Value value{};
  friend bool operator==(const TextCheck&, const TextCheck&) = default;
};
/// Only a server knows which names are taken.
TextCheck checkName(const std::string& name, bool isServer = false);
TextCheck checkFactionName(const std::string& name, bool isServer = false);
TextCheck checkFactionDesc(const std::string& desc);

/// A name for a new player: an epithet, a surname and a given name. On a server nobody has it yet; nothing when too
/// many of those that were drawn are taken.
std::optional<std::string> randomName(bool isClient, std::optional<egame::Sex> sex = {});

/// The seconds between two chat messages, by the level 1 to 6 of a player without VIP level; nothing for another level.
std::optional<int> getChatLimitTime(int lv, int vipLvl);

}  // namespace kx::common_fun
