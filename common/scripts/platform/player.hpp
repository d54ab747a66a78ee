#pragma once

#include "base/value.hpp"
#include "consts/egame.hpp"
#include "consts/elog.hpp"
#include "consts/eopr.hpp"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace kx::common_fun {
struct PriceInfo;
}

namespace kx::platform {

/// The player of a client, as the server last told it.
class OwnPlayer {
 public:
  virtual ~OwnPlayer() = default;
  /// The premium currency that he has paid for in all.
  virtual double getVipPayRmb() = 0;
  /// Whether he has so much premium currency now.
  virtual bool cheakRmb(double amount) = 0;

  // Purchases of today, and the energy that the next one brings.
  virtual int getBuyEnergyCount() = 0;
  virtual int getBuyEnergyValue() = 0;
  virtual int getBuyRunBusinessCount() = 0;
};

/// What happened to the slots of the bags: by how many units a slot changed, or nothing where it was filled or emptied.
struct SyncItem {
  using Slots = std::map<int, std::optional<int>>;
  std::map<egame::BagType, Slots> bags{};

  /// Adds later changes. A slot that was filled or emptied stays one.
  void merge(const SyncItem& later) {
    for (const auto& [bag, slots] : later.bags)
      for (const auto& [slot, change] : slots) {
        const auto [known, isNew] = bags[bag].emplace(slot, change);
        if (!isNew && known->second) known->second = change;
      }
  }
};

/// A player as his server keeps him. Every change goes into the game log with its reason. What an operation gives back is
/// news for the client: `sync` holds the fields of the player's record that changed.
class Player {
 public:
  virtual ~Player() = default;

  struct Item {
    int typeId;
    int count;
  };
  virtual std::optional<Item> getItem(egame::BagType bag, int slot) const = 0;
  // The item bag
  virtual int getItemCountByTypeId(int itemId) const = 0;
  virtual int getFreeSpace() const = 0;
  /// As many as there is room for.
  virtual SyncItem addItem(int itemId, int count, elog::LogItem why) = 0;
  /// An error where there are too few, and nothing has changed.
  virtual SyncItem removeItemByTypeId(int itemId, int count, elog::LogItem why) = 0;
  /// How many units came into each slot.
  std::map<int, int> countItems(const SyncItem& added) const {
    std::map<int, int> counts;
    if (const auto items = added.bags.find(egame::BagType::Item); items != added.bags.end())
      for (const auto& [slot, change] : items->second)
        counts[slot] = change ? *change : getItem(egame::BagType::Item, slot).value().count;
    return counts;
  }

  struct Changed {
    RecordRef sync;
    SyncItem syncItem{};
  };
  struct PriceReasons {
    elog::LogMoney money;
    elog::LogPoint point;
    elog::LogItem item;
  };
  /// Pays a rolled reward; items for which there is no room are lost.
  virtual Changed addPrice(const common_fun::PriceInfo& price, PriceReasons why) = 0;
  virtual RecordRef addEnergy(double amount, elog::LogValue why) = 0;
  virtual RecordRef addYueliExp(double amount) = 0;
  /// Changes an attribute for some seconds. The arguments are those of an item's row.
  virtual RecordRef addItemBuff(double addType, double continueTime, double valueType, double value) = 0;

  virtual int getHeroCount() const = 0;
  virtual RecordRef setName(const std::string& name) = 0;
  /// The counters of his titles.
  virtual const std::map<egame::TitleType, double>& getTitleRecord() const = 0;
  virtual RecordRef updateTitleInfo(egame::TitleType condition, double progress) = 0;

  struct Needle {
    eopr::Result result = eopr::Ok;
    std::vector<Value> names{};  // of what the result's text speaks of
    SyncItem syncItem{};
  };
  /// Sets the needle of a slot into an acupoint.
  virtual Needle addAcupointPlaster(int acupointId, int slot) = 0;
  /// Works out anew what follows from level, equipment, kung fu and needles.
  virtual Changed update() = 0;
};

}  // namespace kx::platform
