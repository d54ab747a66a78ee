#pragma once

#include "platform/fight.hpp"

namespace kx::fight {

/// Creates the layer's own fighters.
struct FightObjects : platform::FightObjects {
  std::unique_ptr<platform::FightKongfu> newKongfu(const platform::KongfuRecord& record,
                                                   const Wielder* player) override;
  std::unique_ptr<platform::Fighter> newFighter(platform::FighterRecord record, egame::ObjType idx) override;
};

/// The host's fighters, or by default the layer's.
platform::FightObjects& fightObjects();

}  // namespace kx::fight
