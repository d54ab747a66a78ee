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
struct PriceBlock;
struct PriceInfo;
}  // namespace kx::common_fun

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

/// A player as his server keeps him. It sees to it that every change is written into the game log, with its reason, and
/// told to the client.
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
  /// How many empty slots so many of an item would take.
  virtual int getNeedSpace(int itemId, int count) const = 0;
  /// An error where there are too few, and nothing has changed.
  virtual void removeItemByTypeId(int itemId, int count, elog::LogItem why) = 0;

  struct PriceReasons {
    elog::LogMoney money;
    elog::LogPoint point;
    elog::LogItem item;
  };
  /// Pays a rolled reward and tells what the player got. Items for which there is no room are lost.
  virtual common_fun::PriceBlock addPrice(const common_fun::PriceInfo& price, PriceReasons why) = 0;
  virtual void addEnergy(double amount, elog::LogValue why) = 0;
  virtual void addYueliExp(double amount) = 0;
  /// Raises for some seconds what rewards pay. The arguments are those of an item's row.
  virtual void addItemBuff(double addType, double continueTime, double valueType, double value) = 0;

  virtual int getHeroCount() const = 0;
  virtual void setName(const std::string& name) = 0;
  /// The counters of his titles.
  virtual const std::map<egame::TitleType, double>& getTitleRecord() const = 0;
  virtual void updateTitleInfo(egame::TitleType condition, double progress) = 0;

  struct Needle {
    eopr::Result result = eopr::Ok;
    std::vector<Value> names{};  // of what the result's text speaks of
  };
  /// Sets the needle of a slot into an acupoint.
  virtual Needle addAcupointPlaster(int acupointId, int slot) = 0;
  /// Works out anew what follows from level, equipment, kung fu and needles.
  virtual void update() = 0;
};

}  // namespace kx::platform
