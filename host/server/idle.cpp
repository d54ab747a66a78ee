#include "host/server/idle.hpp"

#include "base/layer.hpp"
#include "common_fun/map_rank.hpp"
#include "global/GameSet.hpp"
#include "global/HeroSet.hpp"
#include "host/player/results.hpp"
#include "host/server/routines.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Scene/Event.hpp"
#include "settings/Scene/Monster.hpp"
#include "settings/Scene/Scene.hpp"

#include <numeric>

namespace kx::host {

using elog::LogItem;
using global::AutoFight;
using global::GameSet;

// One event

/// A kind whose events are all out of play isn't drawn, or players would lose its share of the events.
static int drawKind(const settings::SceneRow& scene) {
  std::array rates = scene.eventRate;
  for (int kind = 1; int& rate : rates)
    if (const settings::EventOneRow* events = settings::EventOne.find(kind++); !events || events->rate < 1) rate = 0;
  const int all = std::reduce(rates.begin(), rates.end());
  if (all < 1) return 0;
  const auto drawn = Layer::current().random().pick(rates, all, std::identity());
  return static_cast<int>(drawn - rates.begin()) + 1;
}

/// Draws from a weighted group; null if there is no group, or if all its weights are 0.
template <class Group>
static auto draw(const Group* group) -> decltype(&group->info.begin()->second) {
  if (group == nullptr || group->rate < 1) return nullptr;
  const auto rateOf = [](const auto& entry) { return entry.second.rate; };
  const auto drawn = Layer::current().random().pick(group->info, group->rate, rateOf);
  return drawn == group->info.end() ? nullptr : &drawn->second;
}

struct Meeting {
  SceneEvent event;
  int priceId;
};

/// One event. Holiday scenes have only heroes, so most of their events have no opponent and come to nothing.
static std::optional<Meeting> meet(const settings::SceneRow& scene) {
  const settings::EventOneInfo* event = draw(settings::EventOne.find(drawKind(scene)));
  if (event == nullptr) return {};
  const settings::EventResult* result = draw(settings::EventTwo.find(event->id));
  if (result == nullptr) return {};
  const bool isHero = result->type == code(settings::SceneResult::Hero);
  const settings::Opponent* met = isHero ? draw(settings::EventNpc.find({scene.id, result->type}))
                                         : draw(settings::Monster.find({scene.id, result->type}));
  if (met == nullptr) return {};
  Meeting meeting{{.oneId = event->id, .twoId = result->id}, met->priceId};
  (isHero ? meeting.event.npcId : meeting.event.monsterId) = met->id;
  return meeting;
}

// The events of a longer time

static void add(SceneGains& gains, const common_fun::PriceInfo& price, const Player& player, double when) {
  using enum egame::ItemAddType;
  if (price.money) gains.money += player.raised(Money, *price.money, when);
  if (price.point) gains.point += player.raised(Point, *price.point, when);
  if (price.yueliExp) gains.yueliExp += player.raised(Yueli, *price.yueliExp, when);
  gains.rmb += price.rmb.value_or(0);
  for (const auto& [itemId, count] : price.item) gains.item[itemId].get += count;
}

/// Adds the hero, if there is a place for him. Some stay free for the heroes of cards.
static void welcome(Player& player, SceneEvents& events, int heroId) {
  constexpr int kForCards = 5;
  if (player.getHeroCount() >= global::HeroSet::MaxNum - kForCards) return;
  player.addHero(heroId, global::HeroSet::PassTime);
  events.hero.push_back(heroId);
}

/// How many slots have to stay empty for the player's next action and for rarer finds. Sweeps need 6 at most.
static int slotsToLeave(const settings::ItemRow& item) {
  if (item.price < 0) return 0;  // it can't be sold
  if (item.maxCount != 1 || item.quality >= egame::Quality::Gold) return 6;
  return item.quality < egame::Quality::Purple ? 24 : 12;
}

/// Puts the items into the bag: first those that stack, as one slot holds many of them, and the rarest first. What
/// doesn't fit is sold.
static void pack(Player& player, SceneGains& gains) {
  std::vector<std::tuple<bool, egame::Quality, int, int>> found;  // whether it stacks, its quality, price and id
  for (const auto& [itemId, units] : gains.item) {
    const settings::ItemRow& item = settings::Item[itemId];
    found.emplace_back(item.maxCount != 1, item.quality, item.price, itemId);
  }
  std::ranges::sort(found, std::greater());
  for (const auto& [stacks, quality, price, itemId] : found) {
    FoundItem& units = gains.item[itemId];
    if (Player::isCurrency(itemId)) {
      player.earn(itemId, units.get, LogItem::Event);
      continue;
    }
    units.noGet = std::exchange(units.get, 0);
    const int empty = slotsToLeave(settings::Item[itemId]);
    for (const auto& [slot, added] : player.addItem(itemId, units.noGet, LogItem::Event, empty)) units.get += added;
    units.noGet -= units.get;
    if (price < 0) continue;
    units.sell = units.noGet;
    gains.money += static_cast<double>(units.sell) * price;
  }
}

static void pay(Player& player, const SceneGains& gains) {
  player.earn(GameSet::moneyItemId, gains.money, LogItem::Event);
  player.earn(GameSet::pointItemId, gains.point, LogItem::Event);
  player.earn(GameSet::rmbItemId, gains.rmb, LogItem::Event);
  if (gains.yueliExp > 0) player.addYueliExp(gains.yueliExp);
}

/// The player's scene. If it has been deleted, he returns to the first one.
static const settings::SceneRow& sceneOf(Player& player) {
  if (const settings::SceneRow* scene = settings::Scene.find(player.info().sceneId)) return *scene;
  player.set<&PlayerInfo::sceneId>(AutoFight::InitPlayerSceneId);
  return settings::Scene[AutoFight::InitPlayerSceneId];
}

static MetEvents happen(Player& player, double since, int times) {
  const settings::SceneRow& scene = sceneOf(player);
  MetEvents events;
  for (int time = 1; time <= times; ++time) {
    const std::optional<Meeting> meeting = meet(scene);
    if (!meeting) continue;
    ++events.count;
    events.last = meeting->event;
    add(events, common_fun::getPriceInfo(meeting->priceId, player.info().id), player,
        since + time * AutoFight::GetEventTime);
    if (meeting->event.npcId) welcome(player, events, *meeting->event.npcId);
  }
  pack(player, events);
  pay(player, events);
  return events;
}

MetEvents meetEvents(Player& player) {
  constexpr double kPause = AutoFight::GetEventTime;
  const double since = player.data().eventTime;
  const double away = now() - since;
  if (away < kPause) return {};
  MetEvents events;
  player.change([&](Player& changed) {
    events = happen(changed, since, static_cast<int>(std::min<double>(away, AutoFight::MaxEventTime) / kPause));
    changed.setEventTime(since + std::floor(away / kPause) * kPause);
  });
  events.leaveTime = away;
  return events;
}

// Scenes

Outcome chooseScene(Player& player, const ChoiceScene& request) {
  if (!common_fun::getMapRank(request.sceneId)) return {results::SceneNone};
  const settings::SceneRow& scene = settings::Scene[request.sceneId];
  const bool isRegular = scene.type == 1;
  if (isRegular && scene.lv > player.info().lv) return {results::TierLess, {scene.lv}};
  player.set<&PlayerInfo::sceneId>(scene.id);
  return {};
}

void addIdleRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_ChoiceSceneMap", operation("OpResult", &chooseScene));
}

}  // namespace kx::host
