#pragma once

#include "common_fun/title.hpp"
#include "fight/fight.hpp"
#include "platform/player.hpp"
#include "settings/Host/Kongfu.hpp"

/// The players of a small server.
namespace kx::host {

using Attrs = std::vector<settings::KongfuAttr>;

/// So many of an item, in a slot of the item bag, or a piece of equipment, worn or in that bag.
struct BagItem {
  int typeId = 0;
  int count = 0;
  Attrs attrs{};     // of equipment: its base attributes
  Attrs addAttrs{};  // and the extra ones
};
BOOST_DESCRIBE_STRUCT(BagItem, (), (typeId, count, attrs, addAttrs))

/// A kung fu that a player has learned, with the figures that it has in his hands.
struct LearnedKongfu : platform::KongfuRecord {
  double damage = 0;
  double mp = 0;
  bool isBuffUp = false;
};
BOOST_DESCRIBE_STRUCT(LearnedKongfu, (platform::KongfuRecord), (damage, mp, isBuffUp))

struct Hero {
  int id = 0;  // of the entry
  int heroId = 0;
  double passTime = 0;  // when he leaves
};
BOOST_DESCRIBE_STRUCT(Hero, (), (id, heroId, passTime))

/// The runs of a story level on a day.
struct ChapterTimes {
  double time = 0;
  int times = 0;
  int win = 0;
  int lose = 0;
};
BOOST_DESCRIBE_STRUCT(ChapterTimes, (), (time, times, win, lose))

struct ChapterRecord {
  bool isPass = false;
  ChapterTimes times{};
};
BOOST_DESCRIBE_STRUCT(ChapterRecord, (), (isPass, times))

struct PracticeRecord {
  int lv = 0;
  int exp = 0;
};
BOOST_DESCRIBE_STRUCT(PracticeRecord, (), (lv, exp))

/// A player's record, with the fields of `SC_SyncPlayerInfo`.
struct PlayerInfo {
  std::int64_t id = 0;
  std::string name{};
  int class_ = 0;  // his sect
  egame::Sex sex{};
  int lv = 1;        // tier
  double fight = 0;  // fighting power
  std::map<egame::PlayerAttr, double> attrs{};
  double money = 0;  // silver
  double rmb = 0;    // premium currency
  double point = 0;  // learning points
  double yueliExp = 0;
  int yueliLv = 1;
  double energy = 0;
  double timeEnergy = 0;  // when the energy was last brought up to date
  int expandBagCount = 0;
  std::vector<int> useKongfuList{};  // slots of the kung-fu bag
  std::map<egame::KongfuAttrType, PracticeRecord> practice{};
  std::vector<Hero> heroInfo{};
  common_fun::TitleInfo titleInfo{};
  std::map<int, ChapterRecord> chapter{};  // by story level
};
BOOST_DESCRIBE_STRUCT(PlayerInfo, (),
                      (id, name, class_, sex, lv, fight, attrs, money, rmb, point, yueliExp, yueliLv, energy, timeEnergy,
                       expandBagCount, useKongfuList, practice, heroInfo, titleInfo, chapter))

/// Raises an attribute until a moment.
struct ItemBuff {
  egame::PlayerAttr attr{};
  egame::ValType valType{};
  double value = 0;
  double endTime = 0;
};
BOOST_DESCRIBE_STRUCT(ItemBuff, (), (attr, valType, value, endTime))

/// Everything that is kept of a player: what a server stores.
struct PlayerData {
  PlayerInfo info{};
  std::map<int, BagItem> equips{};         // what he wears, by `EquipPoint`
  std::map<int, BagItem> items{};          // by slot, from 1 on
  std::map<int, LearnedKongfu> kongfu{};  // by slot, from 1 on
  common_fun::MeridianInfo meridianInfo{};
  std::vector<ItemBuff> itemBuffs{};
};
BOOST_DESCRIBE_STRUCT(PlayerData, (), (info, equips, items, kongfu, meridianInfo, itemBuffs))

/// Every change goes through an operation. What an operation gives back is what the client has to be told:
///
///   const common_fun::PriceInfo price = common_fun::getPriceInfo(id);
///   const Player::Changed paid = player.addPrice(price, reasons);
///   send("SC_SyncPlayerInfo", paid.sync);
///   send("SC_SyncItemInfo", player.itemInfo(paid.syncItem));
///   answer.price = player.priceBlock(price, paid.syncItem);
class Player final : public platform::Player {
 public:
  explicit Player(PlayerData data);
  /// A new member of a sect, with what the sect gives him. Nothing where the sect doesn't take him.
  static std::optional<Player> create(std::int64_t id, const std::string& name, int sect, egame::Sex sex);

  const PlayerData& data() const { return mData; }
  const PlayerInfo& info() const { return mData.info; }
  /// His record of a story level.
  ChapterRecord& chapter(int levelId) { return mData.info.chapter[levelId]; }

  /// Runs several operations as one: when one of them throws, nothing has changed.
  void change(const std::function<void(Player&)>& work);

  // Messages: `SC_SyncPlayerInfo` is the record `info()`.
  /// `SC_SyncItemInfo` with all bags, or with the slots that changed.
  Value itemInfo() const;
  Value itemInfo(const platform::SyncItem& changed) const;
  /// The `price` of an answer: what a reward paid, and what found no room.
  RecordRef priceBlock(const common_fun::PriceInfo& price, const platform::SyncItem& added) const;

  // His side of a battle
  fight::ObjInfo objInfo() const;
  fight::PlayerFightInfo fightInfo() const;

  std::optional<Item> getItem(egame::BagType bag, int slot) const override;
  int getItemCountByTypeId(int itemId) const override;
  int getFreeSpace() const override;
  platform::SyncItem addItem(int itemId, int count, elog::LogItem why) override;
  platform::SyncItem removeItemByTypeId(int itemId, int count, elog::LogItem why) override;
  Changed addPrice(const common_fun::PriceInfo& price, PriceReasons why) override;

  /// Energy is spent by a negative amount.
  RecordRef addEnergy(double amount, elog::LogValue why) override;
  RecordRef addYueliExp(double amount) override;
  RecordRef addItemBuff(double addType, double continueTime, double valueType, double value) override;

  int getHeroCount() const override;
  /// `seconds` is how long he stays.
  void addHero(int heroId, double seconds);
  RecordRef setName(const std::string& name) override;
  const common_fun::TitleRecord& getTitleRecord() const override { return mData.info.titleInfo.record; }
  RecordRef updateTitleInfo(egame::TitleType condition, double progress) override;
  Needle addAcupointPlaster(int acupointId, int slot) override;
  Changed update() override;

 private:
  PlayerData mData;
};

}  // namespace kx::host
