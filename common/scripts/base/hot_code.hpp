#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>

/// New code for a running process. Each module is also linked into a file of its own; `replace` loads such a file
/// beside the running code and redirects every function of the module, at its first instruction, to the new one.
/// Callers, function pointers, timers and virtual functions everywhere reach the new code, and calls cost what they did
/// before.
///
/// What the new code finds as the old code left it: the state of the layers (`kx::state<T>()`), and `inline` variables,
/// which all threads and versions share. What is new with each version: the constants, those of headers too, such as
/// the settings; `thread_local` variables, which only remember what can be found out again; and the inline functions and
/// templates that it uses. A version that would lose a changed variable is refused.
///
/// A closure keeps the code that it was made with, and so does an object of a class in an unnamed namespace. So what is
/// held for later is a named function, or a closure that only calls one.
///
/// The code is shared by all threads. One that is inside an old function finishes it there, and what it calls next is
/// new; so a host lets its threads reload at the same time (`kx::patch::rl`). Versions are never unloaded: each costs
/// its size in memory until the process ends.
namespace kx::hot_code {

/// The functions of a module by name: `kx::tick_mgr::process(double)`.
struct Replacement {
  std::set<std::string> replaced;
  std::set<std::string> added;
  /// Whoever still holds one of these can call it.
  std::set<std::string> removed;
};

/// Puts the code of a module file in force for the whole process, and runs what the file does when it is loaded.
/// Nothing, and nothing happens, where the same content is in force already: another thread has loaded it.
/// Throws an error, and nothing has changed, when the file can't be loaded, when it needs a function that the process
/// doesn't have (another changed module may bring it: try again after that one), when it doesn't fit the running state,
/// and where replacing code is not supported: anywhere but on x86-64 Linux, or with the layer linked into the program.
std::optional<Replacement> replace(const std::string& dottedName, const std::string& moduleFile);

/// Loads a module that a host brings, once for the process, so that it can be replaced later. Gives what `dlopen` does.
void* open(const std::string& dottedName, const std::string& moduleFile);

/// The first version of a function that can be another with each version because only its file knows it: what names a
/// function wherever it is compared.
const void* firstOf(const void* function);

/// The functions in force whose names begin with a prefix, such as "kx::tick_mgr::", and their addresses. Inline ones
/// are among them when they are virtual. Nothing where replacing code is not supported.
std::map<std::string, const void*> functions(std::string_view prefix);

}  // namespace kx::hot_code
