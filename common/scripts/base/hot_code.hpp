#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

/// New code for a running process. `libkx.so` is replaced as a whole: the new one is loaded beside the running one, and
/// every function is redirected, at its first instruction, to the new one. Callers, function pointers, timers and
/// virtual functions everywhere reach the new code, and calls cost what they did before. So do the modules that a host
/// brings.
///
/// What the new code finds as the old code left it: the state of the layers (`kx::state<T>()`), and `inline` variables,
/// which all threads and versions share. What is new with each version: the constants, those of headers too, such as
/// the settings; `thread_local` variables, which only remember what can be found out again; and the inline functions
/// and templates that it uses.
///
/// The program stays. It was compiled with the headers of its day, so new code is refused where the program would have
/// become another with it; and where a type of the running state has another form (base/state_layout.hpp).
///
/// A closure keeps the code that it was made with, and so does an object of a class in an unnamed namespace. So what is
/// held for later is a named function, or a closure that only calls one.
///
/// Versions are never unloaded: each costs its size in memory until the process ends.
namespace kx::hot_code {

/// Functions and constants by name: `kx::tick_mgr::process(double)`.
struct Changes {
  std::set<std::string> replaced;
  std::set<std::string> added;
  /// Whoever still holds one of these can call it.
  std::set<std::string> removed;
  /// Those that hosts bring, by their dotted names.
  std::set<std::string> modules;
};

/// Whether the build has put another file in the place of one that runs.
bool hasNewBuild();

/// A new build, compared with what runs and loaded beside it. That changes nothing yet, and can take place while
/// threads run the layer.
class Reload {
 public:
  /// What the build has put in the place of the library, the program and the hosts' modules. Throws an error when it
  /// doesn't fit, and where replacing code is not supported: anywhere but on x86-64 Linux, or with the layer linked
  /// into the program.
  Reload();
  /// One module alone, or a part of the library, whatever the program is.
  Reload(const std::string& name, const std::string& path);
  ~Reload();

  /// False where every file is the one that runs.
  bool isNew() const { return !mParts.empty(); }
  const Changes& changes() const { return mChanges; }

  /// For the whole process. Whoever runs the layer meanwhile may meet old and new code side by side, so all threads
  /// stand between two messages. An error of what the files do when they are loaded is raised here, and the old code
  /// stays in force; so it does where the new code lacks a function that is held for later.
  void putInForce(const std::set<const void*>& held = {});

 private:
  struct Part;
  void prepare(Part& part);
  void checkHeld(std::set<const void*> held) const;

  std::vector<std::unique_ptr<Part>> mParts;
  Changes mChanges;
  std::size_t mAfter = 0;  // so many reloads
};

/// The file that holds the layer: the library, or the program where it is a part of that.
std::string libraryPath();
/// The next build of the library is to be found elsewhere than the running one was.
void expectLibrary(const std::string& path);

/// Lets so many threads come together. When the last has come, `work` runs once, while all others wait. Everybody gets
/// its result. Where one doesn't come in time, `work` is told so.
bool together(std::size_t threads, const std::function<bool(bool areAllHere)>& work);

/// Loads a module that a host brings, once for the process, so that it can be replaced later. Gives what `dlopen` does.
void* open(const std::string& dottedName, const std::string& moduleFile);

/// The first version of a function that can be another with each version because only its file knows it: what names a
/// function wherever it is compared.
const void* firstOf(const void* function);

/// The functions in force whose names begin with a prefix, such as "kx::tick_mgr::", and their addresses. Inline ones
/// are among them when they are virtual. Nothing where replacing code is not supported.
std::map<std::string, const void*> functions(std::string_view prefix);

}  // namespace kx::hot_code
