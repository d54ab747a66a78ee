#pragma once

#include "fight/report.hpp"

#include <cstdio>
#include <string>

/// Battles as a story to read in a terminal, at most 100 columns wide.
namespace kx::host {

/// The sides' names, attacker first.
using Names = std::array<std::string, 2>;

/// Tells a battle into a stream: `narrate(report, isWin, {"少侠", "街头泼皮"}, stdout)`. It is coloured in a terminal, unless
/// NO_COLOR is set.
void narrate(const fight::FightReport& report, bool isWin, const Names& names, std::FILE* out);

/// The story itself. The same battle gives the same one.
std::string narration(const fight::FightReport& report, bool isWin, const Names& names, bool isColoured);

}  // namespace kx::host
