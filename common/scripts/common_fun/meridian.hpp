#pragma once

#include "platform/fight.hpp"

namespace kx::common_fun {

/// An acupoint that a player has opened.
struct OpenAcupoint {
  int typeId = 0;               // the needle in it; 0: none
  std::optional<double> value;  // the needle's; without one, that of its item
};
BOOST_DESCRIBE_STRUCT(OpenAcupoint, (), (typeId, value))

using OpenAcupoints = std::map<int, OpenAcupoint>;
using MeridianInfo = std::map<int, OpenAcupoints>;  // by meridian, then by acupoint

/// The acupoint effects that a player takes into battle: those of his needles, and those of the meridians that are open
/// and that his faction's level allows.
platform::AcupointBuffs getMeridianBuffs(int factionLv, const MeridianInfo& meridianInfo);

/// Whether every acupoint of a meridian is open.
bool isPassMeridian(int id, const MeridianInfo& meridianInfo);

}  // namespace kx::common_fun
