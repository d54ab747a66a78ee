#pragma once

#include "platform/fight.hpp"

namespace kx::host {

/// A kung fu in battle, with the skills of the moves that are learned.
class CKongfuObj final : public platform::Kongfu {
 public:
  using Wielder = platform::FightObjects::Wielder;
  /// `player` is nothing for an opponent's.
  CKongfuObj(const platform::KongfuRecord& record, const Wielder* player);

  void isDoAction() override;

 private:
  void strengthen(const Wielder& player);

  SkillIds mActions;  // the learned moves
  std::size_t mUses = 0;
};

}  // namespace kx::host
