#pragma once

#include "platform/fight.hpp"

namespace kx::fight {

/// The layer's own fighters.
struct FightObjects : platform::FightObjects {
  std::unique_ptr<platform::FightKongfu> newKongfu(const platform::KongfuRecord& record,
                                                   const Wielder* player) override;
  std::unique_ptr<platform::Fighter> newFighter(platform::FighterRecord record, egame::ObjType idx) override;
};

/// Those that the host brings, or else the layer's own.
platform::FightObjects& fightObjects();

}  // namespace kx::fight
