#pragma once

#include "platform/fight.hpp"

namespace kx::fight {

/// A move, with its own skills and those of the previous moves, by the time of their start.
struct Move {
  int id = 0;
  int damage = 0;
  std::vector<int> beforeSkills{};
  std::vector<int> doingSkills{};
  std::vector<int> continueSkills{};

  bool hasSkills() const { return !beforeSkills.empty() || !doingSkills.empty() || !continueSkills.empty(); }
};

/// A kung fu in battle.
class CKongfuObj final : public platform::FightKongfu {
 public:
  using Wielder = platform::FightObjects::Wielder;
  /// `player` is null for opponents.
  CKongfuObj(const platform::KongfuRecord& record, const Wielder* player);

  void isDoAction() override;

 private:
  void strengthen(const Wielder& player);

  std::span<const Move> mMoves;  // learned
  std::size_t mUses = 0;
};

}  // namespace kx::fight
