#include "script/base/numbered.hpp"
#include "script/base/sc_skill.hpp"

namespace kx::skill_c::shown {

static constexpr std::array kPositions{"1", "2", "3", "4", "5", "6", "7", "8"};

/// The client computes no effects. Its only script reads the parameters of all skills, by position.
struct CScSkill1000 : Numbered<CScSkill1000, sc_skill::CScSkill> {
  CScSkill1000() : Numbered(kPositions) {}
};

}  // namespace kx::skill_c::shown
