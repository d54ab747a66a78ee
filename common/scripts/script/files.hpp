#pragma once

#include "base/loop.hpp"

/// Every script file: its path below this folder, the type of its scripts, and what running it yields for a script id.
/// A new file is added here; the list "script/scripts.csv" says which file stands for which id, on which side.
namespace kx {

namespace item {
ObjectRef break_material(int id);
}
namespace skill_c {
ObjectRef shown(int id);
}
namespace skill_s {
ObjectRef at_once(int id);
ObjectRef damage(int id);
ObjectRef modifiers(int id);
ObjectRef reactions(int id);
ObjectRef removal(int id);
}  // namespace skill_s

namespace script_mgr {

struct File {
  std::string_view path;
  std::string_view type;
  ObjectRef (*run)(int id);
};

inline constexpr File kFiles[] = {
    {"item/break_material.cpp", "ITEM", &item::break_material},
    {"skill_c/shown.cpp", "SKILL", &skill_c::shown},
    {"skill_s/at_once.cpp", "SKILL", &skill_s::at_once},
    {"skill_s/damage.cpp", "SKILL", &skill_s::damage},
    {"skill_s/modifiers.cpp", "SKILL", &skill_s::modifiers},
    {"skill_s/reactions.cpp", "SKILL", &skill_s::reactions},
    {"skill_s/removal.cpp", "SKILL", &skill_s::removal},
};

}  // namespace script_mgr

}  // namespace kx
