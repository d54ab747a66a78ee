#pragma once

#include <functional>
#include <string>
#include <string_view>

/// The hot reload: changed modules get new code while the host runs; timers, stores and objects go on as they were.
/// Build the changed module (`make build`), then call `rl` on the running server.
namespace kx::patch {

/// Reloads the module with this dotted name; without one, or for a name that no module has, every imported module whose
/// file has changed. What happens is written to the console.
void reload(std::string_view moduleName = {});

/// From now on a function of this thread's layer runs after each reload that has put new code in force.
void afterReload(void (*follow)());

/// `reload` in every thread that runs the layer. The argument is command text: `"base.tick_mgr"` with its quotes.
void rl(std::string_view arg = {});

/// Runs a command text in every thread that runs the layer.
void allThreadDo(std::string_view text);

/// Runs a command text such as `reload("base.tick_mgr")` in this thread; false, with an error line, when there is no
/// such command. The host's command runner calls this in each thread.
bool runCommand(std::string_view text);

/// Adds a command, or replaces one. It gets the text between its brackets, without quotes.
void setCommand(const std::string& name, std::function<void(const std::string&)> command);

}  // namespace kx::patch
