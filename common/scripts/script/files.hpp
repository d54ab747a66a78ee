#pragma once

#include "base/loop.hpp"

/// Every script file: its path below this folder, the type of its scripts, and what running it yields for a script id.
/// Their classes have names outside their files, so that new code reaches the scripts that exist.
/// A new file is added here; the list "script/scripts.csv" says which file stands for which id, on which side.
namespace kx {

namespace item {
ObjectRef break_material(int id);
}
namespace item_c {
ObjectRef boxes(int id);
ObjectRef character(int id);
ObjectRef supplies(int id);
}  // namespace item_c
namespace item_s {
ObjectRef boxes(int id);
ObjectRef character(int id);
ObjectRef supplies(int id);
}  // namespace item_s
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
    {"item_c/boxes.cpp", "ITEM", &item_c::boxes},
    {"item_c/character.cpp", "ITEM", &item_c::character},
    {"item_c/supplies.cpp", "ITEM", &item_c::supplies},
    {"item_s/boxes.cpp", "ITEM", &item_s::boxes},
    {"item_s/character.cpp", "ITEM", &item_s::character},
    {"item_s/supplies.cpp", "ITEM", &item_s::supplies},
    {"skill_c/shown.cpp", "SKILL", &skill_c::shown},
    {"skill_s/at_once.cpp", "SKILL", &skill_s::at_once},
    {"skill_s/damage.cpp", "SKILL", &skill_s::damage},
    {"skill_s/modifiers.cpp", "SKILL", &skill_s::modifiers},
    {"skill_s/reactions.cpp", "SKILL", &skill_s::reactions},
    {"skill_s/removal.cpp", "SKILL", &skill_s::removal},
};

}  // namespace script_mgr

}  // namespace kx
