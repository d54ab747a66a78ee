#pragma once

#include <atomic>

/// The settings of the game. Each record has a file of its own; here are the flags.
namespace kx::global {

/// Whether incoming messages are compared with their templates. One flag for all threads of a process, which an
/// operator may switch while it runs.
inline constinit std::atomic<bool> Debug = true;

// For the hosts.
inline constexpr bool LoadCsv = false;
inline constexpr bool accountOnWebServer = true;

}  // namespace kx::global
