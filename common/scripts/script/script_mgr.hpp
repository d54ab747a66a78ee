#pragma once

#include "base/loop.hpp"

#include <map>

namespace kx::sc_item {
class CScItem;
}
namespace kx::sc_skill {
class CScSkill;
}

/// The script registry: the behaviour of an item or a battle effect, by the script id of its row. The list
/// "script/scripts.csv" names the scripts of client and server.
namespace kx::script_mgr {

/// A script, to be kept by whoever uses it: after a reload it is the newly loaded one. A script that has left the list
/// stays what it was.
template <class T>
class Script {
 public:
  Script() = default;
  explicit Script(std::shared_ptr<ObjectRef> place) : mPlace(std::move(place)) {}

  explicit operator bool() const { return mPlace != nullptr; }
  T& operator*() const { return static_cast<T&>(**mPlace); }
  T* operator->() const { return &**this; }

 private:
  std::shared_ptr<ObjectRef> mPlace;
};

/// Loads the scripts of this side. The host calls it once at start.
void init(bool isServerMode);
/// Whether the list and every script of it were found. Those that aren't linked into a program are missing there.
bool isComplete();
/// Loads the list and every script anew, with new code where that can be put in force.
void reload();

/// The script of a type, such as "ITEM", and an id, or nothing.
Script<Object> get(std::string_view type, int scriptId);
Script<sc_item::CScItem> getItemSc(int scriptId);
Script<sc_skill::CScSkill> getSkillScServer(int scriptId);
/// The one skill script of the client.
Script<sc_skill::CScSkill> getSkillScClient();

/// The host calls it on every tick.
inline void process(double /*passtime*/) {}

}  // namespace kx::script_mgr
