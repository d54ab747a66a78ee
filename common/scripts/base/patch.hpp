#pragma once

#include "base/error.hpp"
#include "base/hot_code.hpp"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// The hot reload: the layer gets new code while the host runs; timers, stores and objects go on as they were. Build it
/// (`make build`), then call `rl` on the running server. All that has changed comes into force at once, or nothing does
/// and a line says why.
namespace kx::patch {

/// Takes part in a reload, which needs every thread that a command runner reaches: `rl` calls them. Named modules come
/// with all others that have changed. What happens is written to the console.
void reload(std::string_view moduleName = {});

/// The same for the code alone, without what follows from it. False where it is refused.
bool takeNewCode();

/// Does what can be done before a command reaches the threads, so that it keeps them for a shorter time. Any thread can
/// call it.
void prepare(std::string_view command);

/// From now on a function of this thread's layer runs after each reload that wasn't refused.
void afterReload(void (*follow)());

/// Has a function name what a reload with these changes leaves as it was, in lines for the operator. It runs beside the
/// script threads. Where the new code can't do with that, it throws `NeedsRestart`, and nothing is reloaded.
struct NeedsRestart : Error {
  using Error::Error;
};
using Missed = std::vector<std::string> (*)(const hot_code::Changes& changes);
void tellMissed(Missed tell);

/// `reload` in every thread that runs the layer. An argument is command text: `"base.tick_mgr"` with its quotes.
void rl(std::string_view arg = {});

/// Runs a command text in every thread that runs the layer.
void allThreadDo(std::string_view text);

/// Runs a command text such as `reload("base.tick_mgr")` in this thread; false, with an error line, when there is no
/// such command. The host's command runner calls this in each thread.
bool runCommand(std::string_view text);

/// Adds a command, or replaces one. It gets the text between its brackets, without quotes.
void setCommand(const std::string& name, std::function<void(const std::string&)> command);

}  // namespace kx::patch
