#pragma once

#include "host/player/player.hpp"

/// Learning and improving kung fu. Slots are those of the kung-fu bag.
namespace kx::host {

/// Teaches the kung fu of the book in this slot of the item bag, and consumes the book.
Outcome readBook(Player& player, int slot);

struct UseMenPaiKongfu {
  int class_ = 0;
  int index = 0;  // position on the sect's list
};
BOOST_DESCRIBE_STRUCT(UseMenPaiKongfu, (), (class_, index))
/// Learns a kung fu from the player's own sect, up to his tier, or from one that he visits, up to the tier he has
/// reached there.
Outcome learnFromSect(Player& player, const UseMenPaiKongfu& request);

/// By one level, or by as many as the player can afford.
enum class RaiseType { One = 1, Most = 2 };
KX_DESCRIBE_CODES(RaiseType, One, Most)

struct AddKongfuLv {
  int index = 0;
  RaiseType type = RaiseType::One;
};
BOOST_DESCRIBE_STRUCT(AddKongfuLv, (), (index, type))
/// A kung fu's level can't exceed the player's experience level.
Outcome addKongfuLv(Player& player, const AddKongfuLv& request);
/// The learning points for a level of a kung fu: the experience that a player needs for it, times the quality, times
/// the level (at least 10).
int pointsForLv(int kongfuId, int lv);

/// Sets the kung fu in use, in the order in which they strike.
Outcome setUseKongfu(Player& player, const std::vector<int>& slots);

struct KongfuSlot {
  int index = 0;
};
BOOST_DESCRIBE_STRUCT(KongfuSlot, (), (index))
/// Learns the next move of a kung fu.
Outcome comprehend(Player& player, const KongfuSlot& request);

struct KongfuPowerLv {
  int idx = 0;
};
BOOST_DESCRIBE_STRUCT(KongfuPowerLv, (), (idx))
/// Buys a realm. Each move after the first adds one as well, and each break adds two.
Outcome raiseRealm(Player& player, const KongfuPowerLv& request);
/// How many of a kung fu's realms were bought, by the fields of its `BagEntry`. After its quality was lowered, a client
/// can get too many: only the server knows the breaks that don't count now.
int boughtRealms(int powerLv, int skillLv, int breakTimes);
/// The silver for the next realm, which doubles with each one bought; nothing if no more can be bought.
std::optional<int> priceOfRealm(int kongfuId, int bought);

/// The items that the next break needs, by break slot. Empty after the last break.
std::span<const Id<"Item">> breakItemsOf(const LearnedKongfu& learned);

struct BreachItem {
  int kongfuIdx = 0;
  int slotIdx = 0;
};
BOOST_DESCRIBE_STRUCT(BreachItem, (), (kongfuIdx, slotIdx))
/// Puts an item into its break slot.
Outcome addBreachItem(Player& player, const BreachItem& request);
/// Makes the break, for which all slots must be filled.
Outcome breach(Player& player, const KongfuSlot& request);

}  // namespace kx::host
