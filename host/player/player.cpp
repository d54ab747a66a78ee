/*
 * Creates a player, changes him as a whole or not at all, and records changes for the news and the
 * log. `attempt` runs an operation on a copy and moves the copy over the original only if the
 * outcome is ok. Meanwhile changes collect in `mNews`, `mBookings` and `mLog`, which belong to the
 * copy and are dropped with it. `writeLog` writes the log lines once no attempt is open, and
 * `takeNews` hands out the news. `passTime` catches up with the clock: it repairs timestamps,
 * restores energy and ends what has run out.
 */
#include "host/player/player.hpp"

#include "base/algo.hpp"
#include "base/format.hpp"
#include "base/layer.hpp"
#include "common_fun/day.hpp"
#include "global/GameSet.hpp"
#include "global/HeroSet.hpp"
#include "host/player/equipment.hpp"
#include "settings/Activity/Title.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Player/Acupoint.hpp"
#include "settings/Player/MenPai.hpp"

namespace kx::host {

using global::GameSet;

double now() { return hostService(&Services::clock).serverTime(); }

// A time ahead of the clock counts as today, since it is compared with itself. So daily counts
// survive a clock that was set back over midnight.
bool isToday(double then) { return common_fun::isSameDay(std::max(now(), then), then); }

// Both ends are included; `rollExtraAttr` relies on it to reach the last index.
int roll(int min, int max) { return static_cast<int>(Layer::current().random().between(min, max)); }

// A new player

/// Puts on the sect's equipment; other items go into the bag.
static void equip(PlayerData& data, const settings::MenPaiRow& sect) {
  for (const int itemId : sect.item) {
    BagItem item = newItem(itemId);
    // `newItem` leaves the count to its caller, and a count of 0 stands for an empty slot.
    item.count = 1;
    const settings::ItemRow* row = settings::Item.find(itemId);
    const bool isWorn = row != nullptr && row->equipPoint;
    if (isWorn)
      data.equips[code(*row->equipPoint)] = std::move(item);
    else
      data.items[static_cast<int>(data.items.size()) + 1] = std::move(item);
  }
}

static void teach(PlayerData& data, const settings::MenPaiRow& sect) {
  for (const int kongfuId : sect.kongfu) {
    const int slot = static_cast<int>(data.kongfu.size()) + 1;
    LearnedKongfu& learned = data.kongfu[slot];
    learned.typeId = kongfuId;
    learned.skillLv = 1;
    data.info.useKongfuList.push_back(slot);
    // Written directly, because there is no `Player` yet to call `updateTitleInfo` on; no title is
    // activated here.
    ++data.info.titleInfo.record[egame::TitleType::KongfuNum];
  }
}

std::optional<Player> Player::create(std::int64_t id, const std::string& name, int sect, egame::Sex sex) {
  const settings::MenPaiRow* row = settings::MenPai.find(sect);
  if (row == nullptr || sex == egame::Sex::None || !row->takes(sex)) return {};
  PlayerData data{.info = {.id = id, .name = name, .class_ = sect, .sex = sex}};
  data.info.money = row->money;
  data.info.point = row->point;
  data.info.energy = GameSet::MaxEnergy;
  data.info.timeEnergy = data.eventTime = now();
  equip(data, *row);
  teach(data, *row);
  Player player(std::move(data));
  player.update();
  player.log(elog::LogType::Role, formatText("name=%s class=%d", name, sect));  // later lines contain only the id
  return player;
}

// Changes

void Player::change(const std::function<void(Player&)>& work) {
  // Declared as rolled, so `work` may draw random numbers. It can't refuse; only an exception
  // discards what it did.
  std::ignore = attempt([&](Player& changed) {
    work(changed);
    return Outcome::rolled({});
  });
}

Outcome Player::attempt(const std::function<Outcome(Player&)>& work) {
  Player changed = *this;
  changed.mIsTentative = true;
  // Draws use the waits of the copy. Declared after `changed`, so it is closed before the waits it
  // refers to are destroyed.
  const OpenHistory history(changed.mData.info.id, changed.mData.waits);
  const Random& dice = Layer::current().random();
  const Random before = dice;
  Outcome outcome = work(changed);
  // Dropping the copy doesn't restore the random numbers, so a refusal after a draw would leave a
  // trace.
  if (dice != before && !outcome.hasRolled)
    throw Error("an operation drew random numbers and returned " + std::string(outcome.result.name) +
                ": refuse before the first draw, and return Outcome::rolled after it");
  if (!outcome.isOk()) return outcome;
  // Inside another attempt the player stays tentative, and `writeLog` leaves the log to the
  // outermost one.
  changed.mIsTentative = mIsTentative;
  *this = std::move(changed);
  writeLog();
  return outcome;
}

/// Repairs timestamps from a time when the clock was ahead. A past event can't lie in the future: it is set to now.
/// Daily counts may be up to a day ahead, so that a clock set back over midnight doesn't reset them. An end in the
/// future is no later than if it had started now.
void Player::correctTimestamps(double time) {
  constexpr double kDay = 86'400;
  PlayerInfo& info = mData.info;
  const auto correct = [](auto& timestamp, double max, double right) {
    if (timestamp <= max) return false;
    timestamp = right;
    return true;
  };
  const auto past = [&](auto& timestamp) { return correct(timestamp, time, time); };
  const auto day = [&](auto& timestamp) { return correct(timestamp, time + kDay, time); };
  // Example: at 1000, with 300 seconds to run, an end at 5000 becomes 1300, and one at 1200 stays.
  const auto ahead = [&](auto& end, double seconds) { return correct(end, time + seconds, time + seconds); };

  past(mData.eventTime);
  past(mData.tower.startTime);
  const settings::AcupointRow* acupoint = settings::Acupoint.find(mData.opening.acupointId);
  mNews.isMeridianNew |= ahead(mData.opening.time, acupoint == nullptr ? 0 : acupoint->hotTime);
  for (ItemBuff& buff : mData.itemBuffs) ahead(buff.endTime, buff.continueTime);
  day(mData.tower.time);
  day(mData.purchases.time);
  day(mData.sweepTime);
  day(mData.loginTime);

  bool isNew = past(info.timeEnergy);
  // `|=` evaluates its right side even if `isNew` is already true, so the later timestamps are
  // corrected too; `||` would skip them.
  isNew |= past(info.studyTour.breakTime);
  for (auto& [id, hero] : info.heroInfo) isNew |= ahead(hero.passTime, global::HeroSet::PassTime);
  for (auto& [sect, runs] : mData.hallRuns) isNew |= day(runs.time);
  isNew |= day(info.despairInfo.time);
  isNew |= day(info.buyDespairCountInfo.buyTime);
  for (auto& [kind, summons] : info.summonInfo) isNew |= past(summons.free.time);
  for (auto& [titleId, reached] : info.titleInfo.activation)
    for (double& timestamp : reached) isNew |= past(timestamp);
  for (double& sign : info.signInfo) isNew |= day(sign);
  for (auto& [levelId, chapter] : info.chapter) isNew |= day(chapter.times.time);
  if (!isNew) return;
  boost::mp11::mp_for_each<convert::Fields<PlayerInfo>>(
      [&](auto field) { mNews.info[convert::nameOf(field.name)] = toValue(info.*field.pointer); });
  // After the loop, which has set this field without the hall runs.
  mNews.info["studyTour"] = studyTour();
}

void Player::passTime() {
  PlayerInfo& info = mData.info;
  const double time = now();
  // First, because a `timeEnergy` in the future would keep energy from growing until the clock has
  // caught up.
  correctTimestamps(time);
  if (info.energy < GameSet::MaxEnergy) {
    // Whole points only; the rest of the time is kept in `timeEnergy`. Example: with 300 seconds
    // for a point, 700 seconds give 2 points and move it by 600, so 100 count toward the next.
    const double points = std::max(0.0, std::floor((time - info.timeEnergy) / GameSet::EnergyResumeTime));
    if (points > 0) {
      info.energy = std::min<double>(info.energy + points, GameSet::MaxEnergy);
      info.timeEnergy += points * GameSet::EnergyResumeTime;
      mNews.info["energy"] = info.energy;
      mNews.info["timeEnergy"] = info.timeEnergy;
    }
  }
  // Time at full energy doesn't count toward the next point.
  if (info.energy >= GameSet::MaxEnergy) info.timeEnergy = time;
  if (mData.opening.acupointId != 0 && mData.opening.time <= time) finishOpening();
  if (std::erase_if(info.heroInfo, [&](const auto& hero) { return hero.second.passTime <= time; }) > 0)
    mNews.info["heroInfo"] = toValue(info.heroInfo);
  if (info.freeSweepCount > 0 && !isToday(mData.sweepTime)) set<&PlayerInfo::freeSweepCount>(0);
  if (!mData.purchases.count.empty() && !isToday(mData.purchases.time)) {
    mData.purchases = today(mData.purchases);
    mNews.isStockNew = true;
  }
  // Compared with `eventTime` instead of the clock: a buff stays until `eventTime` reaches its
  // end.
  std::erase_if(mData.itemBuffs, [&](const ItemBuff& buff) { return buff.endTime <= mData.eventTime; });
}

void Player::log(elog::LogType stream, const std::string& text) {
  mLog.emplace_back(stream, formatText("plrId=%d %s", mData.info.id, text));
}

/// Adds up the changes of a request by reason, so that each reason is one line in the log. A sum of 0 isn't logged.
void Player::book(const Booking& booking) {
  const auto isSame = [&](const Booking& it) {
    return it.stream == booking.stream && it.itemId == booking.itemId && it.why == booking.why;
  };
  auto same = std::ranges::find_if(mBookings, isSame);
  if (same == mBookings.end()) return mBookings.push_back(booking);
  // A merged change moves the balance of this line and of later ones in the stream. Example: +10
  // for A (now 110), -30 for B (now 80), then +5 for A gives +15 for A (now 115) and -30 for B
  // (now 85).
  same->change += booking.change;
  for (; same != mBookings.end(); ++same)
    if (same->stream == booking.stream) same->now += booking.change;
}

void Player::bookItem(int typeId, int change, elog::LogItem why) {
  book({.stream = elog::LogType::Item, .itemId = typeId, .why = codeName(why), .change = double(change)});
}

void Player::writeLog() {
  if (mIsTentative) return;
  for (const auto& [stream, itemId, why, change, now] : std::exchange(mBookings, {})) {
    if (change == 0) continue;
    log(stream, itemId != 0 ? formatText("typeId=%d change=%+.0f why=%s", itemId, change, why)
                            : formatText("change=%+.0f now=%.0f why=%s", change, now, why));
  }
  using Level = platform::Logger::Level;
  if (platform::Logger* logger = Layer::current().services().logger)
    for (const auto& [stream, line] : mLog) logger->log(Level::Info, elog::LogName(stream), line);
  // Without a logger the lines are dropped, so they don't pile up.
  mLog.clear();
}

/// Records the change of one entry in a map field. Copies of the player share the recorded entries, so they are copied
/// on write.
void Player::note(std::string_view field, int key, const Value& entry) {
  Value& noted = mNews.info[field];
  const RecordRef entries = noted.isAbsent() ? record() : algo::copyTable(*noted.record());
  entries->set(key, entry);
  noted = entries;
}

News Player::takeNews() {
  writeLog();
  return std::exchange(mNews, {});
}

// Name, heroes and titles

void Player::setName(const std::string& name) {
  if (name == mData.info.name) throw Error("the player's name is already " + name);
  log(elog::LogType::Role, formatText("name=%s before=%s", name, mData.info.name));
  mData.info.name = name;
  mNews.info["name"] = name;
}

void Player::addHero(int heroId, double seconds) {
  auto& heroes = mData.info.heroInfo;
  // Relies on ids in ascending order. An id comes up again if the hero with the highest one has
  // left.
  const int id = heroes.empty() ? 1 : heroes.rbegin()->first + 1;
  heroes[id] = {id, heroId, now() + seconds};
  mNews.info["heroInfo"] = toValue(heroes);
}

/// Activates each title level that is reached. One title depends on all kinds of practice.
void Player::updateTitleInfo(egame::TitleType condition, double progress) {
  using enum egame::TitleType;
  common_fun::TitleInfo& titles = mData.info.titleInfo;
  titles.record[condition] += progress;
  for (const settings::TitleRow& level : settings::Title) {
    if (level.conditionId != condition) continue;
    if (common_fun::getTitleLvById(titles.record, level.titleId) < level.titleLv) continue;
    std::vector<double>& reached = titles.activation[level.titleId];  // timestamps by level
    // There is one timestamp for each level, so the size is the level activated last. Relies on
    // settings in ascending levels: at level 3 with one timestamp, levels 2 and 3 are added in
    // turn.
    if (std::ssize(reached) >= level.titleLv) continue;
    reached.push_back(now());
    mNews.titles.push_back({level.titleId, level.titleLv});
  }
  // Progress 0 only checks that title again, after the record has changed. `AllPractice` has to be
  // outside this range, or the calls wouldn't end.
  if (PracticeSword <= condition && condition <= PracticeQimen) updateTitleInfo(AllPractice, 0);
  mNews.info["titleInfo"] = toValue(titles);
}

void Player::reachSectLv(int sect, int lv) {
  // Sects count from 1, in the order of their title types: sect 3 has the second type after
  // `ShaolinLv`.
  const auto condition = egame::TitleType(code(egame::TitleType::ShaolinLv) + sect - 1);
  const auto before = mData.info.titleInfo.record.find(condition);
  // `updateTitleInfo` adds, but the record has to equal the level: from 4 to 7, 3 are added.
  updateTitleInfo(condition, before == mData.info.titleInfo.record.end() ? lv : lv - before->second);
  // Counts 1 for each call with the maximum level, so call this once when a sect reaches it.
  if (lv == GameSet::MaxYueliLv) updateTitleInfo(egame::TitleType::Graduate, 1);
}

ChapterRecord Player::getChapter(int levelId) const {
  const auto found = mData.info.chapter.find(levelId);
  return found == mData.info.chapter.end() ? ChapterRecord() : found->second;
}

void Player::setChapter(int levelId, const ChapterRecord& chapter) {
  mData.info.chapter[levelId] = chapter;
  const auto& [time, times, resets, won, lost] = chapter.times;
  log(elog::LogType::Chapter,
      formatText("level=%d times=%d win=%d lose=%d reset_times=%d", levelId, times, won, lost, resets));
  note("chapter", levelId, toValue(chapter));
}

/// The field of `PlayerInfo`, and with each sect the runs in its trial hall.
Value Player::studyTour() const {
  const Value tour = toValue(mData.info.studyTour);
  Record& sects = *tour.record()->get("yueli").record();
  for (const auto& [sect, hall] : mData.hallRuns) {
    const Value runs = toValue(hall);
    // A hall can have runs while the study tour has no entry for the sect.
    if (sects.get(sect).isAbsent()) sects.set(sect, record());
    for (const auto& [field, value] : *runs.record()) sects.get(sect).record()->set(field, value);
  }
  return tour;
}

Value Player::playerInfo() const {
  const Value info = toValue(mData.info);
  info.record()->set("studyTour", studyTour());
  return info;
}

void Player::setStudyTour(const StudyTourInfo& studyTour) {
  mData.info.studyTour = studyTour;
  mNews.info["studyTour"] = this->studyTour();
  update();
}

void Player::setHallRuns(int sect, const common_fun::TrialHallRuns& runs) {
  mData.hallRuns[sect] = runs;
  mNews.info["studyTour"] = studyTour();
}

void Player::useFreeSweeps(int count) {
  // `passTime` sets the count to 0 once this time is no longer today. The maximum keeps it from
  // moving back with the clock.
  mData.sweepTime = std::max(mData.sweepTime, now());
  set<&PlayerInfo::freeSweepCount>(mData.info.freeSweepCount + count);
}

}  // namespace kx::host
