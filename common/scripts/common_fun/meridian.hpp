#pragma once

#include "platform/fight.hpp"

namespace kx::common_fun {

/// An acupoint that a player has opened.
struct OpenAcupoint {
  int typeId = 0;               // the needle in it; 0: none
  std::optional<double> value;  // overrides the value in the needle's row
};
BOOST_DESCRIBE_STRUCT(OpenAcupoint, (), (typeId, value))

using OpenAcupoints = std::map<int, OpenAcupoint>;
using MeridianInfo = std::map<int, OpenAcupoints>;  // by meridian, then by acupoint

/// A player's acupoint effects in battle: those of his needles, and of each fully open meridian that his faction's
/// level allows.
platform::AcupointBuffs getMeridianBuffs(int factionLv, const MeridianInfo& meridianInfo);

/// Whether every acupoint of a meridian is open.
bool isPassMeridian(int id, const MeridianInfo& meridianInfo);

}  // namespace kx::common_fun
