#include "global/Arena.hpp"
#include "global/ArenaPoint.hpp"
#include "global/FactionFight.hpp"
#include "global/FactionRunBusiness.hpp"
#include "global/MenPaiFight.hpp"
#include "global/Mine.hpp"
#include "settings/Host/Npc.hpp"
#include "settings/Scene/FactionRunBusinessNpc.hpp"
#include "settings/Scene/Price.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <map>
#include <set>

/// Contests between players: trade runs, mines, the arena, and fights of sects and factions.
namespace kx::settings {
namespace {

using namespace global;

TEST(Contests, EveryHeroIsOnATradeRunAndTeamsHaveTheirHeroesMoney) {
  constexpr int kOfOneKind = 192;
  ASSERT_EQ(FactionRunBusinessNpc.size(), 3u * kOfOneKind);

  std::map<int, int> alone;             // the money of single heroes
  std::set<std::array<int, 4>> places;  // kind of team, stop, position in the team, hero
  std::map<int, int> heldTwice, timesOfScene;
  std::map<std::pair<int, int>, int> lacking;  // number of teams by kind and by the difference from their heroes' money
  for (const FactionRunBusinessNpcRow& team : FactionRunBusinessNpc) {
    const int kind = (team.id - 1) / kOfOneKind;
    EXPECT_EQ(team.tradeType, kind == 0 ? 0 : 1) << team.id;
    int money = 0;
    for (int place = 0; place < (kind == 0 ? 1 : 3); ++place) {
      const int hero = team.npcId[place];
      if (kind == 0) alone[hero] = team.carryMoney;
      money += alone.at(hero);
      places.insert({kind, team.sceneId, place, hero});
      ++timesOfScene[hero / 100 % 10];
    }
    if (kind == 0) continue;
    heldTwice[team.sceneId] += 3 - std::set(team.npcId.begin(), team.npcId.end()).size();
    ++lacking[{kind, money - team.carryMoney}];
  }
  EXPECT_EQ(places.size(), 7u * kOfOneKind);
  EXPECT_EQ(timesOfScene, (std::map<int, int>{{1, 7 * 48}, {2, 8 * 48}, {3, 7 * 48}, {4, 6 * 48}}));
  EXPECT_EQ(heldTwice, (std::map<int, int>{{2, 5}, {4, 3}, {6, 4}, {8, 2}}));
  EXPECT_EQ(lacking, (std::map<std::pair<int, int>, int>{
                         {{1, 0}, 18}, {{1, 1}, 145}, {{1, 2}, 29}, {{2, 0}, 48}, {{2, 1}, 80}, {{2, 2}, 64}}));
}

TEST(Contests, HaveASeparatePackageForEachKindOfVictory) {
  const test::TestLayer layer;
  std::set<int> paid;
  for (int tier = 1; tier <= 6; ++tier)
    for (const auto type : {egame::MineFightType::Openly, egame::MineFightType::Secretly})
      paid.insert(Mine::getPrice(100, tier, type).priceId.value());
  using enum egame::ArenaPointPrizeType;
  for (const auto chest : {GoldBox, SilverBox, CuprumBox}) paid.insert(ArenaPoint::getPriceItem(100, chest)->priceId);
  EXPECT_EQ(paid.size(), 6u * 2 + 3);
  for (const int package : paid) EXPECT_NE(Price.find(package), nullptr) << package;

  for (int factionLv = 1; factionLv <= 6; ++factionLv)
    for (const int members : {1, 3})
      EXPECT_FALSE(FactionRunBusiness::getPrice(members, true, true, factionLv).items.empty()) << factionLv;
}

TEST(Contests, TheArenaHasOpponentsOfEveryPower) {
  constexpr ArenaMatchNpc arena = Arena::MatchNpc;
  for (int wanted = 500; wanted <= 600'000; wanted += 499) {
    bool isFound = false;
    for (int id = arena.MinNpcId; id <= arena.MaxNpcId; ++id)
      isFound |= std::abs(Npc[id].power - wanted) <= arena.FightAbs;
    EXPECT_TRUE(isFound) << wanted;
  }
  for (int id = arena.MinNpcId + 1; id <= arena.MaxNpcId; ++id)
    EXPECT_GT(Npc[id].attrs.at(egame::PlayerFightAttr::Hp), Npc[id - 1].attrs.at(egame::PlayerFightAttr::Hp)) << id;
}

TEST(Contests, EveryRankHasARewardAndEveryRewardARank) {
  std::set<const void*> ofPlayers, ofFactions, ofSects;
  for (int rank = 1; rank <= 3000; ++rank) {
    ofPlayers.insert(FactionFight::getPrize(false, rank));
    ofFactions.insert(FactionFight::getPrize(true, rank));
    ofSects.insert(MenPaiFight::getMailPrize(rank));
  }
  EXPECT_EQ(ofPlayers.size(), FactionFight::PlayerPrize.size());
  EXPECT_EQ(ofFactions.size(), FactionFight::FactionPrize.size());
  EXPECT_EQ(ofSects.size(), MenPaiFight::Prize.size());
  for (const auto& rewards : {ofPlayers, ofFactions, ofSects}) EXPECT_FALSE(rewards.contains(nullptr));

  int next = 1;
  for (const RankBuff& ranks : ArenaPoint::rankBuff) {
    EXPECT_EQ(ranks.min, next);
    next = ranks.max + 1;
  }
}

}  // namespace
}  // namespace kx::settings
