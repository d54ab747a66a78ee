#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

/// Replaces the code of a running process. The new `libkx.so` is loaded beside the running one, and every function is
/// redirected to its new version at its first instruction. So callers, function pointers, timers and virtual functions
/// reach the new code, and calls are as fast as before. The same applies to hosts' modules.
///
/// The new code keeps the state of the layers (`kx::state<T>()`), and `inline` variables, which all threads and
/// versions share. Each version has its own constants, including those in headers such as the settings; its own
/// `thread_local` variables, which must only be caches; and its own inline functions and templates.
///
/// The program isn't replaced. It was compiled with the old headers, so a reload is refused if the new ones would
/// change the program, or the layout of a type in the running state (base/state_layout.hpp).
///
/// Closures, and objects of classes in unnamed namespaces, keep their old code. So store only named functions, or
/// closures that just call one.
///
/// Old versions are never unloaded: each occupies memory until the process ends.
namespace kx::hot_code {

/// Functions and constants by name: `kx::tick_mgr::process(double)`.
struct Changes {
  std::set<std::string> replaced;
  std::set<std::string> added;
  /// They can still be called through existing pointers.
  std::set<std::string> removed;
  /// Hosts' modules, by dotted name.
  std::set<std::string> modules;
};

/// What the threads refer to, so that new code must have it, too.
struct InUse {
  std::set<const void*> functions;  // of timers and the like
  std::set<std::string> states;     // names of types
};

/// Throws if the program was linked with another build of the library, so that they can disagree on types.
void requireProgramOfThisBuild();

/// Whether a build has replaced a file that is in use.
bool hasNewBuild();

/// A new build, loaded beside the running code and compared with it. This changes nothing yet, so threads can run the
/// layer meanwhile.
class Reload {
 public:
  /// Loads whatever a build has replaced of the library and the hosts' modules. Throws if that is incompatible with the
  /// running code, or if reloading isn't supported: it needs x86-64 Linux, and the layer in a shared library.
  Reload();
  /// Loads a single module, or a part of the library, without checking the program.
  Reload(const std::string& name, const std::string& path);
  ~Reload();

  /// False if no file has changed.
  bool isNew() const { return !mParts.empty(); }
  const Changes& changes() const { return mChanges; }

  /// Activates the new code in the whole process. No thread may run the layer meanwhile, or it could mix old and new
  /// code. Throws, and keeps the old code, if an initialiser of the new code throws or if something in use is missing
  /// in it.
  void putInForce(const InUse& inUse = {});

 private:
  struct Part;
  void prepare(Part& part);
  bool remains(const std::string& symbol) const;
  void requireFunctions(std::set<const void*> inUse) const;
  void requireStates(const std::set<std::string>& inUse) const;

  std::vector<std::unique_ptr<Part>> mParts;
  Changes mChanges;
  std::set<std::string> mRemovedStates;
  std::size_t mAfter = 0;  // the number of reloads before this one
};

/// The file that contains the layer: the library, or the program if the layer is linked into it.
std::string libraryPath();
/// Expects the next build of the library at another path than that of the running one.
void expectLibrary(const std::string& path);

/// A barrier for `threads` threads. When the last one arrives, `work` runs once while the others wait, and all return
/// its result. If some don't arrive in time, `work` gets false.
bool barrier(std::size_t threads, const std::function<bool(bool areAllHere)>& work);

/// Loads a host's module, once per process, so that it can be replaced later. Returns the handle from `dlopen`.
void* open(const std::string& dottedName, const std::string& moduleFile);
/// How often a host's module has been reloaded.
std::size_t reloadsOf(const std::string& dottedName);

/// The first version of a function with internal linkage, whose address differs between versions. Use it to compare
/// functions.
const void* firstOf(const void* function);

/// The active functions whose names start with a prefix, such as "kx::tick_mgr::", with their addresses. Of the inline
/// ones, only those with a stored address are included, such as virtual ones. Empty if reloading isn't supported.
std::map<std::string, const void*> functions(std::string_view prefix);

}  // namespace kx::hot_code
