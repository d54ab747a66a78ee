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

/// A client's own player, as last sent by the server.
class OwnPlayer {
 public:
  virtual ~OwnPlayer() = default;
  /// The premium currency that the player has bought in total.
  virtual double getVipPayRmb() = 0;
  /// Whether the player has at least this much premium currency now.
  virtual bool cheakRmb(double amount) = 0;

  // Today's purchases, and the energy that the next one gives
  virtual int getBuyEnergyCount() = 0;
  virtual int getBuyEnergyValue() = 0;
  virtual int getBuyRunBusinessCount() = 0;
};

/// A player on the server. The implementation writes every change to the game log, with its reason, and sends it to the
/// client.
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
  /// How many empty slots `count` of an item would take.
  virtual int getNeedSpace(int itemId, int count) const = 0;
  /// Throws if there are too few, and then removes none.
  virtual void removeItemByTypeId(int itemId, int count, elog::LogItem why) = 0;

  struct PriceReasons {
    elog::LogMoney money;
    elog::LogPoint point;
    elog::LogItem item;
  };
  /// Grants a rolled reward and returns what the player received. Items for which there is no room are lost.
  virtual common_fun::PriceBlock addPrice(const common_fun::PriceInfo& price, PriceReasons why) = 0;
  virtual void addEnergy(double amount, elog::LogValue why) = 0;
  virtual void addYueliExp(double amount) = 0;
  /// Raises the player's rewards for some seconds. The arguments are those of an item's row.
  virtual void addItemBuff(double addType, double continueTime, double valueType, double value) = 0;

  virtual int getHeroCount() const = 0;
  virtual void setName(const std::string& name) = 0;
  /// The counters of the player's titles.
  virtual const std::map<egame::TitleType, double>& getTitleRecord() const = 0;
  virtual void updateTitleInfo(egame::TitleType condition, double progress) = 0;

  struct Needle {
    eopr::Result result = eopr::Ok;
    std::vector<Value> names{};  // arguments for the result's text
  };
  /// Places the needle in this bag slot into an acupoint.
  virtual Needle addAcupointPlaster(int acupointId, int slot) = 0;
  /// Recomputes everything that depends on level, equipment, kung fu and needles.
  virtual void update() = 0;
};

}  // namespace kx::platform
