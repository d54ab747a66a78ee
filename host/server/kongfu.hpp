#pragma once

#include "host/player/player.hpp"

/// How a player's kung fu grow. Slots are those of the kung-fu bag.
namespace kx::host {

/// The player learns what the book in this slot of the item bag teaches, and has it no more.
Outcome readBook(Player& player, int slot);

struct UseMenPaiKongfu {
  int class_ = 0;
  int index = 0;  // its position on the sect's list
};
BOOST_DESCRIBE_STRUCT(UseMenPaiKongfu, (), (class_, index))
/// A sect teaches its own people, and those who visit it, as far as they have come there.
Outcome learnFromSect(Player& player, const UseMenPaiKongfu& request);

/// By one level, or as far as the player can.
enum class RaiseType { One = 1, Most = 2 };
KX_DESCRIBE_CODES(RaiseType, One, Most)

struct AddKongfuLv {
  int index = 0;
  RaiseType type = RaiseType::One;
};
BOOST_DESCRIBE_STRUCT(AddKongfuLv, (), (index, type))
Outcome addKongfuLv(Player& player, const AddKongfuLv& request);

/// They strike in the order of their slots here.
Outcome setUseKongfu(Player& player, const std::vector<int>& slots);

struct KongfuSlot {
  int index = 0;
};
BOOST_DESCRIBE_STRUCT(KongfuSlot, (), (index))
/// The player learns the next move.
Outcome comprehend(Player& player, const KongfuSlot& request);

struct KongfuPowerLv {
  int idx = 0;
};
BOOST_DESCRIBE_STRUCT(KongfuPowerLv, (), (idx))
/// By one realm.
Outcome raiseRealm(Player& player, const KongfuPowerLv& request);

/// The break items that belong in the slots of the next break. None are left when all breaks are done.
std::span<const Id<"Item">> breakItemsOf(const LearnedKongfu& learned);

struct BreachItem {
  int kongfuIdx = 0;
  int slotIdx = 0;
};
BOOST_DESCRIBE_STRUCT(BreachItem, (), (kongfuIdx, slotIdx))
/// Puts a break item where it belongs. When all are there, the kung fu can be broken through.
Outcome addBreachItem(Player& player, const BreachItem& request);
Outcome breach(Player& player, const KongfuSlot& request);

}  // namespace kx::host
