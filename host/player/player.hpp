#pragma once

#include "common_fun/equipment.hpp"
#include "common_fun/price.hpp"
#include "common_fun/runs.hpp"
#include "common_fun/title.hpp"
#include "fight/fight.hpp"
#include "global/AutoFight.hpp"
#include "host/player/history.hpp"
#include "host/player/results.hpp"
#include "platform/player.hpp"
#include "settings/Kongfu/MoveSchedule.hpp"

#include <boost/container/flat_map.hpp>

#include <functional>
#include <set>

namespace kx::settings {
struct AcupointRow;
}

/// The players of a small server.
namespace kx::host {

/// The server's time in seconds.
double now();
/// Whether a timestamp is from today. One from the future counts as today too: if the clock is set back over midnight,
/// the same day doesn't begin twice.
bool isToday(double then);
/// Daily counts, reset if their `time` isn't today.
template <class Counts>
Counts today(const Counts& counts) {
  if (isToday(counts.time)) return counts;
  Counts none;
  none.time = now();
  return none;
}
/// A random number from `min` to `max`, inclusive.
int roll(int min, int max);

/// By slot or id. A flat map, because the player is copied for every change.
template <class T>
using ByNumber = boost::container::flat_map<int, T>;

/// The content of a slot of the item bag, or a piece of equipment that is worn.
struct BagItem {
  int typeId = 0;
  int count = 0;
  common_fun::EquipAttrs attrs{};     // of equipment: its base attributes
  common_fun::EquipAttrs addAttrs{};  // and the extra ones
  int lv = 0;                         // its forge level
  int exp = 0;                        // points towards the next one
  std::optional<egame::PlayerAttr> fused{};  // the extra attribute that came from another piece
};
BOOST_DESCRIBE_STRUCT(BagItem, (), (typeId, count, attrs, addAttrs, lv, exp, fused))

/// A kung fu that a player has learned, with the stats that it has when he uses it.
struct LearnedKongfu : platform::KongfuRecord {
  double damage = 0;
  double mp = 0;
  bool isBuffUp = false;
  int mostBreaks = 0;  // the breaks that he has made; `breakTimes` has those that the quality allows now
};
BOOST_DESCRIBE_STRUCT(LearnedKongfu, (platform::KongfuRecord), (damage, mp, isBuffUp, mostBreaks))

struct Hero {
  int id = 0;  // of the entry
  int heroId = 0;
  double passTime = 0;  // when he leaves
};
BOOST_DESCRIBE_STRUCT(Hero, (), (id, heroId, passTime))

/// The runs of a story level on one day.
struct ChapterTimes {
  double time = 0;
  int times = 0;
  int reset_times = 0;  // how often he bought a reset
  int win = 0;
  int lose = 0;
};
BOOST_DESCRIBE_STRUCT(ChapterTimes, (), (time, times, reset_times, win, lose))

struct ChapterRecord {
  bool isPass = false;
  ChapterTimes times{};
};
BOOST_DESCRIBE_STRUCT(ChapterRecord, (), (isPass, times))

/// The runs of copies on one day, by activity.
struct DespairInfo {
  double time = 0;
  std::map<int, int> despairList{};
};
BOOST_DESCRIBE_STRUCT(DespairInfo, (), (time, despairList))

struct PracticeRecord {
  int lv = 0;
  int exp = 0;
};
BOOST_DESCRIBE_STRUCT(PracticeRecord, (), (lv, exp))

/// A player's progress at a sect that he visits.
struct TourRecord {
  int lv = 0;
  double exp = 0;       // towards the next level
  bool finish = false;  // he has graduated there
};
BOOST_DESCRIBE_STRUCT(TourRecord, (), (lv, exp, finish))

struct StudyTourInfo {
  int class_ = 0;        // the sect that he is visiting, or 0
  bool role = false;     // whether he is shown as its guest
  double breakTime = 0;  // of the last breakthrough
  std::map<int, TourRecord> yueli{};  // by sect
};
BOOST_DESCRIBE_STRUCT(StudyTourInfo, (), (class_, role, breakTime, yueli))

/// The claimed steps of a series of gifts.
using GiftSteps = std::map<int, bool>;

/// The draws of one summon type.
struct SummonRecord {
  struct Free {
    double time = 0;  // of the first free draw in the current period
    int times = 0;    // free draws in the current period
  };

  bool isFirstFree = false;  // whether the first free draw, of a fixed book, is used
  int times = 0;
  Free free{};
};
BOOST_DESCRIBE_STRUCT(SummonRecord::Free, (), (time, times))
BOOST_DESCRIBE_STRUCT(SummonRecord, (), (isFirstFree, times, free))

struct SummonPoints {
  double sumPoint = 0;  // for draws that were paid in premium currency
};
BOOST_DESCRIBE_STRUCT(SummonPoints, (), (sumPoint))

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
  double prestige = 0;
  double yueliExp = 0;
  int yueliLv = 1;
  double energy = 0;
  double timeEnergy = 0;  // when the energy was last updated
  int expandBagCount = 0;
  int sceneId = global::AutoFight::InitPlayerSceneId;  // the idle scene
  std::vector<int> useKongfuList{};  // slots of the kung-fu bag
  std::map<egame::KongfuAttrType, PracticeRecord> practice{};
  std::map<int, Hero> heroInfo{};  // by entry
  common_fun::TitleInfo titleInfo{};
  StudyTourInfo studyTour{};
  ByNumber<ChapterRecord> chapter{};  // by story level
  std::map<int, bool> drama{};  // the dialogues that he has seen
  DespairInfo despairInfo{};
  common_fun::BoughtRuns buyDespairCountInfo{};
  int freeSweepCount = 0;  // used today
  double vipPayRmb = 0;    // total payments
  GiftSteps fightGift{};           // for fighting power
  GiftSteps lvGift{};              // for experience levels
  std::vector<double> signInfo{};  // timestamps of the sign-ins in the month of the last one
  std::map<int, SummonRecord> summonInfo{};  // by type
  SummonPoints sumInfo{};
};
BOOST_DESCRIBE_STRUCT(PlayerInfo, (),
                      (id, name, class_, sex, lv, fight, attrs, money, rmb, point, prestige, yueliExp, yueliLv, energy,
                       timeEnergy, expandBagCount, sceneId, useKongfuList, practice, heroInfo, titleInfo, studyTour,
                       chapter, drama, despairInfo, buyDespairCountInfo, freeSweepCount, vipPayRmb, fightGift, lvGift,
                       signInfo, summonInfo, sumInfo))

/// The name of a `PlayerInfo` field in messages.
template <auto Field>
std::string_view nameOfField() {
  std::string_view name;
  boost::mp11::mp_for_each<convert::Fields<PlayerInfo>>([&](auto field) {
    if constexpr (std::is_same_v<std::remove_cv_t<decltype(field.pointer)>, decltype(Field)>)
      if (field.pointer == Field) name = field.name;
  });
  return name;
}

/// A temporary increase of rewards.
struct ItemBuff {
  egame::ItemAddType addType{};
  egame::ItemBuffType valueType{};
  double value = 0;
  double continueTime = 0;  // duration
  double endTime = 0;
};
BOOST_DESCRIBE_STRUCT(ItemBuff, (), (addType, valueType, value, continueTime, endTime))

/// The acupoint that is being opened. This takes time, and only one can be opened at once.
struct Opening {
  int acupointId = 0;  // or 0
  double time = 0;     // when it will be open, or when the last one was opened
};
BOOST_DESCRIBE_STRUCT(Opening, (), (acupointId, time))

/// Shop purchases on one day.
struct Purchases {
  double time = 0;
  std::map<int, int> count{};  // by row of `Shop`
};
BOOST_DESCRIBE_STRUCT(Purchases, (), (time, count))

/// The player's challenges of the tower. A challenge goes from chamber to chamber until he loses.
struct TowerRecord {
  double time = 0;       // the day of fightCount and buyCount
  int fightCount = 0;    // challenges on that day
  int buyCount = 0;      // challenges bought on that day
  int total = 0;         // challenges ever
  double startTime = 0;  // of the last challenge
  int next = 0;          // the next chamber, or 0 outside the tower
  int best = 0;          // the highest chamber ever cleared
};
BOOST_DESCRIBE_STRUCT(TowerRecord, (), (time, fightCount, buyCount, total, startTime, next, best))

/// Everything that a server stores of a player.
struct PlayerData {
  PlayerInfo info{};
  ByNumber<BagItem> equips{};        // what he wears, by `EquipPoint`
  ByNumber<BagItem> items{};         // by slot, from 1
  ByNumber<LearnedKongfu> kongfu{};  // by slot, from 1
  common_fun::MeridianInfo meridianInfo{};
  Opening opening{};
  Purchases purchases{};
  std::vector<ItemBuff> itemBuffs{};
  Waits waits{};
  ByNumber<common_fun::TrialHallRuns> hallRuns{};  // by sect
  TowerRecord tower{};
  double sweepTime = 0;  // the day of his free sweeps
  double eventTime = 0;  // the events of his idle scene have been processed up to here
  ByNumber<int> summonMisses{};  // by quality: the draws since the last rare book
  double loginTime = 0;

  // Not read any more, but older versions have saved them
  common_fun::TrialHallRuns trialHall{};
  Waits summonWaits{};
};
BOOST_DESCRIBE_STRUCT(PlayerData, (), (info, equips, items, kongfu, meridianInfo, opening, purchases, itemBuffs, waits,
                                       hallRuns, tower, sweepTime, eventTime, summonMisses, loginTime, trialHall,
                                       summonWaits))

using Slots = std::map<egame::BagType, std::set<int>>;

/// Changes that haven't been sent to the player's client yet.
struct News {
  std::map<std::string_view, Value> info{};  // changed fields of `PlayerInfo`; of `chapter`, only the changed levels
  Slots items{};
  bool isMeridianNew = false;   // or the acupoint that is being opened
  bool isAcupointOpen = false;  // an opening has ended
  bool isStockNew = false;      // of the shops
  std::vector<common_fun::WornTitle> titles{};  // newly reached title levels
};

/// A gain or loss for one reason, for the game log.
struct Booking {
  elog::LogType stream{};
  int itemId = 0;  // 0 for a currency
  std::string_view why{};
  double change = 0;
  double now = 0;  // the new balance of a currency
};

/// A player on the server. Each operation records its changes in `News`. Several can be combined into one transaction:
///
///   player.change([&](Player& changed) {
///     changed.addEnergy(-6, elog::LogValue::Chapter);
///     paid = changed.addPrice(common_fun::getPriceInfo(id), reasons);
///   });
///   client.sync(player);
class Player final : public platform::Player {
 public:
  explicit Player(PlayerData data) : mData(std::move(data)) {}
  /// A new member of a sect, with the sect's starting items and kung fu. Nothing if the sect doesn't admit him.
  static std::optional<Player> create(std::int64_t id, const std::string& name, int sect, egame::Sex sex);

  const PlayerData& data() const { return mData; }
  const PlayerInfo& info() const { return mData.info; }

  /// A transaction: if `work` throws, nothing is changed or logged.
  void change(const std::function<void(Player&)>& work);
  /// A transaction that is rolled back unless the outcome is `Ok`. Throws if random numbers were drawn but the outcome
  /// isn't `Outcome::rolled`.
  Outcome attempt(const std::function<Outcome(Player&)>& work);
  /// Brings the player up to date: energy regenerates, acupoints open, heroes leave, item buffs end, and shops
  /// are restocked on a new day.
  void passTime();
  /// The changes since the last call.
  News takeNews();

  /// The payload of `SC_SyncPlayerInfo` with all fields.
  Value playerInfo() const;
  /// The payload of `SC_UpdateAcupointInfo`: the acupoint that is being opened, if any.
  Value acupointInfo() const;
  /// The payload of `SC_SyncItemInfo`: all bags, or some slots. An empty slot has the count 0.
  Value itemInfo() const;
  Value itemInfo(const Slots& slots) const;

  // The player's side of a battle
  fight::ObjInfo objInfo() const;
  fight::PlayerFightInfo fightInfo() const;

  std::optional<Item> getItem(egame::BagType bag, int slot) const override;
  /// An item in the item bag, or equipment that is worn; null for an empty slot.
  const BagItem* findItem(egame::BagType bag, int slot) const;
  /// A count of 0 empties the slot.
  void setItem(egame::BagType bag, int slot, const BagItem& item, elog::LogItem why);
  /// The first empty slot of the item bag; 0 if it is full.
  int emptySlot() const;
  int getItemCountByTypeId(int itemId) const override;
  int getFreeSpace() const override;
  int getNeedSpace(int itemId, int count) const override;
  /// Adds as many as fit while leaving `emptySlots` empty. Returns the number added, by slot.
  std::map<int, int> addItem(int itemId, int count, elog::LogItem why, int emptySlots = 0);
  void removeItemByTypeId(int itemId, int count, elog::LogItem why) override;

  /// Pays all costs, or returns `CostLess` with the first that the player can't afford. Currencies are named by the
  /// items that represent them.
  Outcome pay(const std::vector<settings::ItemCost>& costs, elog::LogItem why);
  /// Whether an item represents something that players hold outside their bags: a currency, experience or energy.
  static bool isCurrency(int itemId);
  /// Adds a currency. This isn't a reward, so item buffs don't raise it.
  void earn(int currencyItemId, double amount, elog::LogItem why);

  common_fun::PriceBlock addPrice(const common_fun::PriceInfo& price, PriceReasons why) override;
  /// Adds a reward as the last step of an `attempt`, and returns it in the outcome. Refuses if the bag has no room for
  /// all of it.
  Outcome give(const common_fun::PriceInfo& price, PriceReasons why);
  /// Refuses if fewer slots are empty.
  Outcome checkSpace(int slots) const;
  /// Refuses below the experience level that unlocks a feature. `isOpen` is a function of `YueliLvFunc`.
  Outcome checkLv(bool (*isOpen)(double lv)) const;
  /// A negative amount is spent. Throws if the player has too little.
  void addEnergy(double amount, elog::LogValue why) override;
  void addYueliExp(double amount) override;
  void addItemBuff(double addType, double continueTime, double valueType, double value) override;
  /// A reward's amount, raised by the item buffs that were active at that time. Expired buffs are kept until the events
  /// of their time have been processed.
  double raised(egame::ItemAddType kind, double amount, double when) const;

  int getBoughtToday(int shopId) const;
  void noteBought(int shopId, int count);

  int getHeroCount() const override { return static_cast<int>(mData.info.heroInfo.size()); }
  /// The hero stays for this many seconds.
  void addHero(int heroId, double seconds);
  void setEventTime(double time) { mData.eventTime = time; }
  void setSummonMisses(ByNumber<int> misses) { mData.summonMisses = std::move(misses); }
  void setName(const std::string& name) override;
  const common_fun::TitleRecord& getTitleRecord() const override { return mData.info.titleInfo.record; }
  void updateTitleInfo(egame::TitleType condition, double progress) override;
  /// Counts a day with a login, for a title.
  void noteLogin();
  /// Called when the player reaches a level at his own sect, or at one that he visits.
  void reachSectLv(int sect, int lv);
  /// Sets a field that nothing else depends on: `set<&PlayerInfo::sceneId>(101)`.
  template <auto Field, class T>
  void set(T value) {
    mData.info.*Field = std::move(value);
    mNews.info[nameOfField<Field>()] = toValue(mData.info.*Field);
  }
  ChapterRecord getChapter(int levelId) const;
  void setChapter(int levelId, const ChapterRecord& record);
  void setStudyTour(const StudyTourInfo& studyTour);
  void setHallRuns(int sect, const common_fun::TrialHallRuns& runs);
  void setTower(const TowerRecord& tower) { mData.tower = tower; }
  void useFreeSweeps(int count);

  /// The kung fu in a slot of the kung-fu bag; null if the slot is empty, or if the kung fu has no row any more.
  const LearnedKongfu* getKongfu(int slot) const;
  /// The kung fu with this id; null if the player hasn't learned it.
  const LearnedKongfu* findKongfu(int kongfuId) const;
  void addKongfu(int kongfuId);
  void setKongfu(int slot, const LearnedKongfu& kongfu);
  /// The kung fu strike in this order.
  void setUseKongfu(std::vector<int> slots);

  void startMeridian(int id);
  void openAcupoint(const settings::AcupointRow& acupoint);
  /// Puts a needle into an acupoint. The needle that was there returns to the bag.
  Needle addAcupointPlaster(int acupointId, int slot) override;
  void update() override;

 private:
  Value studyTour() const;
  void correctTimestamps(double time);
  int slotFor(int itemId, int maxCount, int emptySlots) const;
  void book(const Booking& booking);
  void bookItem(int typeId, int change, elog::LogItem why);
  void addCurrency(elog::LogType currency, double amount, std::string_view why);
  void finishOpening();
  void updateKongfu(const platform::AcupointBuffs& acupointBuff);
  void note(std::string_view field, int key, const Value& entry);
  void log(elog::LogType stream, const std::string& text);
  void writeLog();

  PlayerData mData;
  News mNews;
  std::vector<std::pair<elog::LogType, std::string>> mLog;  // lines for the game log
  std::vector<Booking> mBookings;                           // not yet in `mLog`: further changes may add to them
  bool mIsTentative = false;                                // inside a transaction that can still be rolled back
};

}  // namespace kx::host
