#pragma once

#include "base/i18n.hpp"
#include "consts/egame.hpp"
#include "settings/formula.hpp"
#include "settings/table.hpp"

namespace kx::settings {

/// A tag that is shown with a skill.
struct SkillSign {
  static constexpr std::string_view kNeeded[] = {"signType"};
  static constexpr std::string_view kSigned[] = {"signPoint"};
  int signPoint = 1;
  Text signType;
};
BOOST_DESCRIBE_STRUCT(SkillSign, (), (signPoint, signType))

/// A battle effect: when it triggers, its target, its duration in turns, and its script with parameters. `desc` is a
/// format followed by ";" and a key for each placeholder: the position of a script parameter ("2", or "0.2" for a tenth
/// of its value) or "duration".
struct SkillRow {
  static constexpr std::string_view kNeeded[] = {"name", "desc", "scriptId"};

  int id = 0;
  Text name;
  TextFormat desc;
  Text word;  // one character, the badge of a lasting effect
  std::string icon;
  std::string effect;
  egame::SkillType type{};
  egame::TargetType target{};
  egame::SkillEffactType add{};
  int rate = 1000;  // per mille, the chance that it triggers
  Id<"scripts.csv SKILL"> scriptId;
  std::array<Formula, 8> scriptParam;  // see `settings/Kongfu/params.hpp`
  std::optional<Formula> duration;  // turns of a lasting effect, from here ...
  std::optional<Formula> durationEnd;  // ... to here, by default the same
  std::optional<egame::SkillEffectState> state;
  std::vector<SkillSign> signInfo;
  Formula skillPoint;

  void complete();
  /// The index of the script parameter that a key of `desc` refers to.
  static std::size_t positionOf(double key);

  void eachReference(const CheckReference& check) const;
};
BOOST_DESCRIBE_STRUCT(SkillRow, (), (id, name, desc, word, icon, effect, type, target, add, rate, scriptId, scriptParam,
                                     duration, durationEnd, state, signInfo, skillPoint))

inline constinit Table<SkillRow> Skill{"Kongfu/Skill"};

}  // namespace kx::settings
