#pragma once

#include "base/loop.hpp"

#include <map>
#include <span>

/// The module registry. A module is a namespace of `kx`, named by the last part of its dotted name (`base.tick_mgr` is
/// `kx::tick_mgr`); the layer's own modules are part of the library, those of a host are shared objects on the search
/// path. Importing a module registers it for this thread and records its file for hot reload.
namespace kx {

/// An imported module.
class Module : public Class<Module> {
 public:
  explicit Module(std::string dottedName) : mName(std::move(dottedName)) {}

  std::string mName;
  KX_FIELDS(Module, mName)
};

namespace import {

struct LoadInfo {
  platform::Files::Attributes fa;
  std::string fileName;
};

/// A module that this thread has loaded.
struct Loaded {
  Value value;
  std::size_t reloads = 0;  // of a host's module, when its `kx_module` ran last
};

struct Registry {
  /// File-name templates for hosts' modules, separated by ";", with "?" for the module's name.
  std::string searchPath = "modules/?.so";
  /// By dotted module name; the file of the layer's own modules is the library.
  std::map<std::string, LoadInfo> loadInfos;
  /// The thread's global names: `kx` and its modules, and whatever a host adds.
  RecordRef names = record();
  std::map<std::string, Loaded> loaded;  // by dotted name

  Value toValue() const { return names; }
};

inline std::map<std::string, LoadInfo>& loadInfos() { return state<Registry>().loadInfos; }

/// The dotted names of the layer's own modules, in the order in which they can be imported.
std::span<const std::string_view> modules();

/// Updates the recorded files after a reload. Reloaded modules of hosts run `kx_module` again; their registered values
/// are kept. Returns the problems for the operator.
std::vector<std::string> followReload();

/// The dotted name of one of the layer's own modules, by its key.
std::string_view dottedName(std::string_view key);

}  // namespace import

/// Registers "kx base.tick_mgr" as `kx.tick_mgr` and returns the module; absent if the key is taken.
Value import_(std::string_view importName);

/// Imports every module of the layer.
void importAll();

}  // namespace kx
