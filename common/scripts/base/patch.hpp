#pragma once

#include "base/error.hpp"
#include "base/hot_code.hpp"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// Hot reload: replaces the code of the layer while the host runs, and keeps its timers, stores and objects. Run
/// `make build`, then `rl` on the running server. All changes are applied at once, or none and the reason is printed.
namespace kx::patch {

/// Takes part in a reload. Every thread of the command runner must call it, which `rl` does. All changed modules are
/// reloaded, whichever is named. The output goes to the console.
void reload(std::string_view moduleName = {});

/// Like `reload`, but runs neither the `kx_module` of changed modules nor the functions of `afterReload`. False if the
/// reload is refused.
bool takeNewCode();

/// Prepares a command before it is sent to the threads, so that it blocks them for a shorter time. Thread-safe.
void prepare(std::string_view command);

/// Registers a function that runs in this thread after each successful reload.
void afterReload(void (*follow)());

/// Registers a function that returns lines for the operator about everything that a reload with these changes doesn't
/// update. It runs in parallel to the script threads. If it throws `NeedsRestart`, the reload is refused.
struct NeedsRestart : Error {
  using Error::Error;
};
using Missed = std::vector<std::string> (*)(const hot_code::Changes& changes);
void tellMissed(Missed tell);

/// Runs `reload` in every thread with a layer. The argument is command text, with quotes: `"base.tick_mgr"`.
void rl(std::string_view arg = {});

/// Runs a command text in every thread with a layer.
void allThreadDo(std::string_view text);

/// Runs a command text such as `reload("base.tick_mgr")` in this thread. An unknown command is logged as an error and
/// returns false. The host's command runner calls this in each thread.
bool runCommand(std::string_view text);

/// Adds or replaces a command. Its argument is the text between the brackets, without quotes.
void setCommand(const std::string& name, std::function<void(const std::string&)> command);

}  // namespace kx::patch
