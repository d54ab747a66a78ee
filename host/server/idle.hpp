#pragma once

#include "host/player/player.hpp"

/// Events in the player's idle scene. While he is away nothing is computed: he catches up on them when he returns.
namespace kx::host {

/// How many of an item went into the bag, how many didn't fit, and how many of those were sold.
struct FoundItem : common_fun::PriceBlock::Item {
  int sell = 0;
};
BOOST_DESCRIBE_STRUCT(FoundItem, (common_fun::PriceBlock::Item), (sell))

/// The rewards of events. `money` includes the proceeds of sold items.
struct SceneGains {
  double money = 0;
  double point = 0;
  double rmb = 0;
  double yueliExp = 0;
  std::map<int, FoundItem> item{};  // by id
};
BOOST_DESCRIBE_STRUCT(SceneGains, (), (money, point, rmb, yueliExp, item))

/// One event: `SC_SceneEventInfo`.
struct SceneEvent {
  int oneId = 0;  // of `EventOne`
  int twoId = 0;  // of `EventTwo`
  std::optional<int> monsterId{};  // the opponent: of `Monster` ...
  std::optional<int> npcId{};      // ... or of `EventNpc`
  SceneGains price{};
};
BOOST_DESCRIBE_STRUCT(SceneEvent, (), (oneId, twoId, monsterId, npcId, price))

/// The sum of several events: `SC_SceneEventInfoLeave`.
struct SceneEvents : SceneGains {
  double leaveTime = 0;     // seconds
  std::vector<int> hero{};  // the heroes gained
};
BOOST_DESCRIBE_STRUCT(SceneEvents, (SceneGains), (leaveTime, hero))

/// A single event is sent as `last`, several as their sum.
struct MetEvents : SceneEvents {
  int count = 0;
  SceneEvent last{};  // without its price
};

/// Processes the events since the last call, at most those of a day, in one transaction.
MetEvents meetEvents(Player& player);

struct ChoiceScene {
  int sceneId = 0;
};
BOOST_DESCRIBE_STRUCT(ChoiceScene, (), (sceneId))
/// Moves the player to another idle scene. Regular scenes are open up to his tier. Of the holiday scenes, only the
/// one in `SceneCL` is open, at any time.
Outcome chooseScene(Player& player, const ChoiceScene& request);

}  // namespace kx::host
