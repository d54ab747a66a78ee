#pragma once

/// The command `kx texts`: prints the displayed texts as a gettext template. What would stop a server or a client stops
/// it, and so the build.
namespace kx::host {

void printTexts();

}  // namespace kx::host
