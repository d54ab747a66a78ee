#pragma once

#include "base/loop.hpp"

#include <map>

namespace kx::sc_item {
class CScItem;
}
namespace kx::sc_skill {
class CScSkill;
}

/// The script registry: the behaviour of items and battle effects, by the script id in their rows. The list
/// "script/scripts.csv" names the scripts of client and server.
namespace kx::script_mgr {

/// A handle to a script, which refers to the new version after a reload. A script that has been removed from the list
/// keeps its old version.
template <class T>
class Script {
 public:
  Script() = default;
  explicit Script(std::shared_ptr<ObjectRef> slot) : mSlot(std::move(slot)) {}

  explicit operator bool() const { return mSlot != nullptr; }
  T& operator*() const { return static_cast<T&>(**mSlot); }
  T* operator->() const { return &**this; }

 private:
  std::shared_ptr<ObjectRef> mSlot;
};

/// Loads the scripts of client or server. Called once by the host at startup.
void init(bool isServerMode);
/// Whether the list and all its scripts were found. Scripts that aren't linked into the program are missing.
bool isComplete();
/// Reloads the list and all scripts, with new code if there is any and it can be applied.
void reload();

/// The script of a type, such as "ITEM", and an id; empty if there is none.
Script<Object> get(std::string_view type, int scriptId);
Script<sc_item::CScItem> getItemSc(int scriptId);
Script<sc_skill::CScSkill> getSkillScServer(int scriptId);
/// The client's only skill script.
Script<sc_skill::CScSkill> getSkillScClient();

/// Called by the host on every tick.
inline void process(double /*passtime*/) {}

}  // namespace kx::script_mgr
