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
/// Whether a past moment belongs to today. Where the clock was set back over midnight it does, until tomorrow is over:
/// no day begins twice.
bool isToday(double then);
/// What was counted on the day of its `time`, as it stands today.
template <class Counts, class Time = decltype(Counts::time)>
Counts today(const Counts& counts, Time Counts::*time = &Counts::time, bool (*isOfToday)(double then) = &isToday) {
  if (isOfToday(static_cast<double>(counts.*time))) return counts;
  Counts none;
  none.*time = static_cast<Time>(now());
  return none;
}
/// A random number.
int roll(int least, int most);

/// By slot or id. A player is copied for every change, and this is copied in one go.
template <class T>
using ByNumber = boost::container::flat_map<int, T>;

/// So many of an item, in a slot of the item bag, or a piece of equipment, worn or in that bag.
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
  int reset_times = 0;  // how often he was given new ones
  int win = 0;
  int lose = 0;
};
BOOST_DESCRIBE_STRUCT(ChapterTimes, (), (time, times, reset_times, win, lose))

struct ChapterRecord {
  bool isPass = false;
  ChapterTimes times{};
};
BOOST_DESCRIBE_STRUCT(ChapterRecord, (), (isPass, times))

/// The runs of copies on a day, by the activity through which they were entered.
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

/// How far a player has come at a sect that he visits.
struct TourRecord {
  int lv = 0;
  double exp = 0;       // towards the next level
  bool finish = false;  // he has graduated there
};
BOOST_DESCRIBE_STRUCT(TourRecord, (), (lv, exp, finish))

struct StudyTourInfo {
  int class_ = 0;        // the sect that he visits now; 0: none
  bool role = false;     // whether he is shown as its guest
  double breakTime = 0;  // when he broke through last
  std::map<int, TourRecord> yueli{};  // by sect
};
BOOST_DESCRIBE_STRUCT(StudyTourInfo, (), (class_, role, breakTime, yueli))

/// The steps of a ladder of gifts that he has taken.
using GiftSteps = std::map<int, bool>;

/// What he has drawn of a summon kind.
struct SummonRecord {
  struct Free {
    double time = 0;  // of the first free draw of its period
    int times = 0;    // the free draws since then
  };

  bool isFirstFree = false;  // whether his first free draw is behind him
  int times = 0;
  Free free{};
};
BOOST_DESCRIBE_STRUCT(SummonRecord::Free, (), (time, times))
BOOST_DESCRIBE_STRUCT(SummonRecord, (), (isFirstFree, times, free))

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
  double timeEnergy = 0;  // when the energy was last brought up to date
  int expandBagCount = 0;
  int sceneId = global::AutoFight::InitPlayerSceneId;  // where he is while he does nothing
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
  double vipPayRmb = 0;    // all that he has ever paid
  GiftSteps fightGift{};  // for his power
  GiftSteps lvGift{};     // for his experience level
  std::vector<double> signInfo{};  // when he signed in this month
  std::map<int, SummonRecord> summonInfo{};  // by kind
};
BOOST_DESCRIBE_STRUCT(PlayerInfo, (),
                      (id, name, class_, sex, lv, fight, attrs, money, rmb, point, prestige, yueliExp, yueliLv, energy,
                       timeEnergy, expandBagCount, sceneId, useKongfuList, practice, heroInfo, titleInfo, studyTour,
                       chapter, drama, despairInfo, buyDespairCountInfo, freeSweepCount, vipPayRmb, fightGift, lvGift,
                       signInfo, summonInfo))

/// The name of a field of the record, as messages have it.
template <auto Field>
std::string_view nameOfField() {
  std::string_view name;
  boost::mp11::mp_for_each<convert::Fields<PlayerInfo>>([&](auto field) {
    if constexpr (std::is_same_v<std::remove_cv_t<decltype(field.pointer)>, decltype(Field)>)
      if (field.pointer == Field) name = field.name;
  });
  return name;
}

/// Raises what rewards pay, until a moment.
struct ItemBuff {
  egame::ItemAddType addType{};
  egame::ItemBuffType valueType{};
  double value = 0;
  double continueTime = 0;  // how long it lasts
  double endTime = 0;
};
BOOST_DESCRIBE_STRUCT(ItemBuff, (), (addType, valueType, value, continueTime, endTime))

/// An acupoint is opened over some time, one after the other.
struct Opening {
  int acupointId = 0;  // 0: none is being opened
  double time = 0;     // when it will be open, or when the last one was
};
BOOST_DESCRIBE_STRUCT(Opening, (), (acupointId, time))

/// What he has bought in shops on a day.
struct Purchases {
  double time = 0;
  std::map<int, int> count{};  // by row of `Shop`
};
BOOST_DESCRIBE_STRUCT(Purchases, (), (time, count))

/// His challenges of the tower. Each leads from chamber to chamber until he loses.
struct TowerRecord {
  double time = 0;     // the day of the next two
  int fightCount = 0;  // made
  int buyCount = 0;    // bought
  int total = 0;       // ever made
  double startTime = 0;  // of the last one
  int next = 0;          // the chamber that he stands before; 0: he isn't in the tower
  int best = 0;          // the highest chamber that he has ever taken
};
BOOST_DESCRIBE_STRUCT(TowerRecord, (), (time, fightCount, buyCount, total, startTime, next, best))

/// Everything that is kept of a player: what a server stores.
struct PlayerData {
  PlayerInfo info{};
  ByNumber<BagItem> equips{};        // what he wears, by `EquipPoint`
  ByNumber<BagItem> items{};         // by slot, from 1 on
  ByNumber<LearnedKongfu> kongfu{};  // by slot, from 1 on
  common_fun::MeridianInfo meridianInfo{};
  Opening opening{};
  Purchases purchases{};
  std::vector<ItemBuff> itemBuffs{};
  Waits waits{};
  common_fun::TrialHallRuns trialHall{};
  TowerRecord tower{};
  double sweepTime = 0;  // the day of his free sweeps
  double eventTime = 0;  // until then he has met the events of his scene
  Waits summonWaits{};   // by quality: in how many draws he summons a rare book
  double loginTime = 0;
};
BOOST_DESCRIBE_STRUCT(PlayerData, (), (info, equips, items, kongfu, meridianInfo, opening, purchases, itemBuffs, waits,
                                       trialHall, tower, sweepTime, eventTime, summonWaits, loginTime))

using Slots = std::map<egame::BagType, std::set<int>>;

/// What has changed of a player since his client was told last.
struct News {
  std::map<std::string_view, Value> info{};  // fields of his record; of story levels only the entries
  Slots items{};
  bool isMeridianNew = false;
  std::vector<common_fun::WornTitle> titles{};  // the levels that he has reached
};

/// What he has gained or lost for one reason, for the game log.
struct Booking {
  elog::LogType stream{};
  int itemId = 0;  // 0 for a currency
  std::string_view why{};
  double change = 0;
  double now = 0;  // of a currency: what he has then
};

/// Every change goes through an operation, which notes it in `News`. Several of them can be made one:
///
///   player.change([&](Player& changed) {
///     changed.addEnergy(-6, elog::LogValue::Chapter);
///     paid = changed.addPrice(common_fun::getPriceInfo(id), reasons);
///   });
///   client.sync(player);
class Player final : public platform::Player {
 public:
  explicit Player(PlayerData data) : mData(std::move(data)) {}
  /// A new member of a sect, with what the sect gives him. Nothing where the sect doesn't take him.
  static std::optional<Player> create(std::int64_t id, const std::string& name, int sect, egame::Sex sex);

  const PlayerData& data() const { return mData; }
  const PlayerInfo& info() const { return mData.info; }

  /// When the work throws, nothing has changed and nothing is logged.
  void change(const std::function<void(Player&)>& work);
  /// Only what succeeds has happened. An error where the dice were rolled for something else than `Outcome::rolled`.
  Outcome attempt(const std::function<Outcome(Player&)>& work);
  /// Energy comes back, acupoints open; heroes leave, and buffs of items end.
  void passTime();
  /// The news since the last call.
  News takeNews();

  /// `SC_SyncItemInfo`: all bags, or these slots of them. An empty slot has the count 0.
  Value itemInfo() const;
  Value itemInfo(const Slots& slots) const;

  // His side of a battle
  fight::ObjInfo objInfo() const;
  fight::PlayerFightInfo fightInfo() const;

  std::optional<Item> getItem(egame::BagType bag, int slot) const override;
  /// An item that he wears or carries; nothing for an empty slot.
  const BagItem* findItem(egame::BagType bag, int slot) const;
  /// A count of 0 empties the slot.
  void setItem(egame::BagType bag, int slot, const BagItem& item, elog::LogItem why);
  /// Of the item bag; 0 when it is full.
  int emptySlot() const;
  int getItemCountByTypeId(int itemId) const override;
  int getFreeSpace() const override;
  int getNeedSpace(int itemId, int count) const override;
  /// As many as there is room for, while so many slots stay empty. Gives how many came into each slot.
  std::map<int, int> addItem(int itemId, int count, elog::LogItem why, int emptySlots = 0);
  void removeItemByTypeId(int itemId, int count, elog::LogItem why) override;

  /// Pays all of it, or tells what he hasn't enough of. Currencies are paid by the items that stand for them.
  Outcome pay(const std::vector<settings::ItemCost>& costs, elog::LogItem why);
  /// The other way, for a currency. It isn't a reward, so nothing raises it.
  void earn(int currencyItemId, double amount, elog::LogItem why);

  common_fun::PriceBlock addPrice(const common_fun::PriceInfo& price, PriceReasons why) override;
  /// The same at the end of an attempt, which is refused where there is no room for all of it. The outcome tells what
  /// he got.
  Outcome give(const common_fun::PriceInfo& price, PriceReasons why);
  /// Refuses where fewer slots are empty.
  Outcome checkSpace(int slots) const;
  /// Refuses below the experience level at which something opens, which is one of `YueliLvFunc`.
  Outcome checkLv(bool (*isOpen)(double lv)) const;
  /// It is spent by a negative amount; an error where there is too little.
  void addEnergy(double amount, elog::LogValue why) override;
  void addYueliExp(double amount) override;
  void addItemBuff(double addType, double continueTime, double valueType, double value) override;
  /// What a reward of that moment comes to with the buffs of items. They are known until the events of their time have
  /// been met.
  double raised(egame::ItemAddType kind, double amount, double when) const;

  int getBoughtToday(int shopId) const;
  void noteBought(int shopId, int count);

  int getHeroCount() const override { return static_cast<int>(mData.info.heroInfo.size()); }
  /// `seconds` is how long he stays.
  void addHero(int heroId, double seconds);
  void setEventTime(double time) { mData.eventTime = time; }
  void setSummonWaits(Waits waits) { mData.summonWaits = std::move(waits); }
  void setName(const std::string& name) override;
  const common_fun::TitleRecord& getTitleRecord() const override { return mData.info.titleInfo.record; }
  void updateTitleInfo(egame::TitleType condition, double progress) override;
  /// Each day on which he logs in counts for a title.
  void noteLogin();
  /// He has come to a higher level at his own sect, or at one that he visits.
  void reachSectLv(int sect, int lv);
  /// Sets a field of his record from which nothing else follows: `set<&PlayerInfo::sceneId>(101)`.
  template <auto Field, class T>
  void set(T value) {
    mData.info.*Field = std::move(value);
    mNews.info[nameOfField<Field>()] = toValue(mData.info.*Field);
  }
  /// His record of a story level.
  ChapterRecord getChapter(int levelId) const;
  void setChapter(int levelId, const ChapterRecord& record);
  void setStudyTour(const StudyTourInfo& studyTour);
  void setTrialHall(const common_fun::TrialHallRuns& runs) { mData.trialHall = runs; }
  void setTower(const TowerRecord& tower) { mData.tower = tower; }
  void useFreeSweeps(int count);

  /// Of the kung-fu bag; nothing for an empty slot.
  const LearnedKongfu* getKongfu(int slot) const;
  /// The same by id; nothing while he hasn't learned it.
  const LearnedKongfu* findKongfu(int kongfuId) const;
  void addKongfu(int kongfuId);
  void setKongfu(int slot, const LearnedKongfu& kongfu);
  /// They strike in this order.
  void setUseKongfu(std::vector<int> slots);

  void startMeridian(int id);
  void openAcupoint(const settings::AcupointRow& acupoint);
  /// A needle that sat in the acupoint comes back into the bag.
  Needle addAcupointPlaster(int acupointId, int slot) override;
  void update() override;

 private:
  void correctMoments(double time);
  int slotFor(int itemId, int most, int emptySlots) const;
  void book(const Booking& booking);
  void bookItem(int typeId, int change, elog::LogItem why);
  void addCurrency(elog::LogType currency, double PlayerInfo::*held, double amount, std::string_view why);
  void finishOpening();
  void updateKongfu(const platform::AcupointBuffs& acupointBuff);
  void note(std::string_view field, int key, const Value& entry);
  void log(elog::LogType stream, const std::string& text);
  void writeLog();

  PlayerData mData;
  News mNews;
  std::vector<std::pair<elog::LogType, std::string>> mLog;  // lines for the game log
  std::vector<Booking> mBookings;                           // and those that further changes may still alter
  bool mIsTried = false;  // in a change that may still be undone
};

}  // namespace kx::host
