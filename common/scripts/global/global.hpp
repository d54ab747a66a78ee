#pragma once

#include <atomic>

/// The settings of the game. Each record has its own file; the flags are here.
namespace kx::global {

/// Whether incoming messages are checked against their templates. Shared by all threads of the process, and may be
/// changed while it runs.
inline constinit std::atomic<bool> Debug = true;

// For hosts
inline constexpr bool LoadCsv = false;
inline constexpr bool accountOnWebServer = true;

}  // namespace kx::global
