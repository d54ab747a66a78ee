#include "script/base/sc_skill.hpp"
#include "script/files.hpp"

namespace kx::skill_c {

/// The client computes no effects: its one script describes every skill.
ObjectRef shown(int) { return std::make_shared<sc_skill::CScSkill>(); }

}  // namespace kx::skill_c
