#pragma once

#include "base/json.hpp"
#include "host/player/player.hpp"
#include "settings/Player/YueliLv.hpp"
#include "support/plain_sects.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::host {

constexpr double kHour = 3600, kDay = 24 * kHour;

/// A new player of the first sect.
struct OnePlayer : testing::Test {
  test::TestLayer layer;
  bool isStarted = (layer.time = 100 * kDay, startLayer(true), true);
  settings::PlainSects plainSects;
  Player player = Player::create(7, "段青", 1, egame::Male).value();

  void change(const std::function<void(PlayerData&)>& work) {
    PlayerData data = player.data();
    work(data);
    player = Player(std::move(data));
    player.update();
  }
  void reach(int yueliLv) { player.addYueliExp(settings::YueliLv[yueliLv].exp - player.info().yueliExp); }

  /// Attempts an operation and returns the name of its result. Checks that a refused operation has neither changed the
  /// player nor taken a random number.
  template <class Payload>
  std::string_view ask(Outcome (*run)(Player&, const Payload&), const std::type_identity_t<Payload>& request) {
    const std::string before = json::write(toValue(player.data()));
    const Random dice = layer->random();
    const Outcome outcome = player.attempt([&](Player& changed) { return run(changed, request); });
    if (!outcome.isOk()) {
      EXPECT_EQ(json::write(toValue(player.data())), before) << outcome.result.name;
      EXPECT_TRUE(layer->random() == dice) << outcome.result.name;
    }
    EXPECT_NO_THROW(outcome.result.code());
    return outcome.result.name;
  }
  const LearnedKongfu& kongfu(int slot) { return *player.getKongfu(slot); }
};

}  // namespace kx::host
