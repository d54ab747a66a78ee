#include "script/base/sc_skill.hpp"
#include "script/files.hpp"

namespace kx::skill_c {

/// The client computes no effects: its one script reads the parameters of every skill, by their positions.
ObjectRef shown(int) {
  using Positions = std::initializer_list<const char*>;
  return std::make_shared<sc_skill::CScSkill>(Positions{"1", "2", "3", "4", "5", "6", "7", "8"});
}

}  // namespace kx::skill_c
