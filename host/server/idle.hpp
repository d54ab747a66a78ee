#pragma once

#include "host/player/player.hpp"

/// What happens to a player in his idle scene. Nobody reckons it while he is away: it is made up for when he is back.
namespace kx::host {

/// How many of an item came into the bag, how many found no room there, and how many of those were sold.
struct FoundItem : common_fun::PriceBlock::Item {
  int sell = 0;
};
BOOST_DESCRIBE_STRUCT(FoundItem, (common_fun::PriceBlock::Item), (sell))

/// What events paid. The silver of what was sold is in it.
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
  std::optional<int> monsterId{};  // whom he met: one of `Monster` ...
  std::optional<int> npcId{};      // ... or of `EventNpc`
  SceneGains price{};
};
BOOST_DESCRIBE_STRUCT(SceneEvent, (), (oneId, twoId, monsterId, npcId, price))

/// Those of some time, summed up: `SC_SceneEventInfoLeave`.
struct SceneEvents : SceneGains {
  double leaveTime = 0;     // seconds
  std::vector<int> hero{};  // who keep him company from now on

  int count = 0;
  SceneEvent last{};  // without its price
};
BOOST_DESCRIBE_STRUCT(SceneEvents, (SceneGains), (leaveTime, hero))

/// The events since the last call, of a day at most. They are paid in one change.
SceneEvents meetEvents(Player& player);

struct ChoiceScene {
  int sceneId = 0;
};
BOOST_DESCRIBE_STRUCT(ChoiceScene, (), (sceneId))
/// The regular scenes up to his tier are open to him, and those of the holiday that is on.
Outcome chooseScene(Player& player, const ChoiceScene& request);

}  // namespace kx::host
