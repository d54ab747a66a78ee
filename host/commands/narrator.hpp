#pragma once

#include "fight/report.hpp"

#include <cstdio>
#include <string>

/// Tells battles as a story in a terminal, at most 100 columns wide.
namespace kx::host {

/// The sides' names, attacker first.
using Names = std::array<std::string, 2>;

/// Prints a battle: `narrate(report, isWin, {"少侠", "街头泼皮"}, stdout)`. Uses colours in a terminal, unless NO_COLOR
/// is set.
void narrate(const fight::FightReport& report, bool isWin, const Names& names, std::FILE* out);

/// The story as a text. It depends only on the arguments.
std::string narration(const fight::FightReport& report, bool isWin, const Names& names, bool isColoured);

}  // namespace kx::host
