/*
 * Checks that contests between players fit their rules: teams on trade runs carry the money of
 * their heroes, victories of different kinds pay different packages, the arena has an opponent
 * near each power, and ranks lead to rewards without gaps. The trade run test goes over the rows
 * of its table and decodes heroes' ids with purseOf. The reward tests call the functions of the
 * global settings with sample values.
 */
#include "global/Arena.hpp"
#include "global/ArenaPoint.hpp"
#include "global/FactionFight.hpp"
#include "global/FactionRunBusiness.hpp"
#include "global/MenPaiFight.hpp"
#include "global/Mine.hpp"
#include "settings/Host/Npc.hpp"
#include "settings/Scene/FactionRunBusinessNpc.hpp"
#include "settings/Scene/Price.hpp"
#include "settings/Scene/Scene.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <set>

/// Contests between players: trade runs, mines, the arena, and fights of sects and factions.
namespace kx::settings {
namespace {

using namespace global;

/// The money of a hero who goes on trade runs. His id is that of his tier, scene and quality, and his number.
static double purseOf(int hero) {
  // The purses of a tier lie in one list by quality. Hero 1142 has quality 4, so his part begins
  // at 3, and number 2 leads to index 3 + 2 - 1 = 4. The quality must be 3 to 6.
  constexpr int kFirst[] = {0, 3, 5, 7};  // of the blue, purple, gold and red ones
  constexpr int kBlue = 3;
  return Cast[hero / 1000].purses.at(kFirst[hero / 10 % 10 - kBlue] + hero % 10 - 1);
}

TEST(Contests, EveryHeroIsOnATradeRunAndTeamsHaveTheirHeroesMoney) {
  // Row ids are in blocks of 192: 1 to 192 are kind 0 with one hero each, 193 to 384 the mixed
  // teams, and 385 to 576 kind 2, with three heroes.
  constexpr int kOfOneKind = 192;
  constexpr int kMixed = 1;  // designers choose their heroes
  ASSERT_EQ(FactionRunBusinessNpc.size(), 3u * kOfOneKind);

  std::set<std::array<int, 4>> places;  // kind of team, stop, position in the team, hero
  std::map<int, int> timesOfScene;
  for (const FactionRunBusinessNpcRow& team : FactionRunBusinessNpc) {
    const int kind = (team.id - 1) / kOfOneKind;
    EXPECT_EQ(team.tradeType, kind == 0 ? 0 : 1) << team.id;
    double money = 0;
    for (int place = 0; place < (kind == 0 ? 1 : 3); ++place) {
      const int hero = team.npcId[place];
      money += purseOf(hero);
      if (kind == kMixed) continue;
      places.insert({kind, team.sceneId, place, hero});
      ++timesOfScene[hero / 100 % 10];
    }
    // The sum is rounded up once for the whole team, not for each purse.
    EXPECT_EQ(team.carryMoney, std::ceil(money)) << team.id;
  }
  // 192 single heroes and 192 teams of three make 768 places. A smaller set means that a
  // combination occurs twice.
  EXPECT_EQ(places.size(), 4u * kOfOneKind);
  EXPECT_EQ(timesOfScene, (std::map<int, int>{{1, 4 * 48}, {2, 5 * 48}, {3, 4 * 48}, {4, 3 * 48}}));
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
  // Each pointer identifies an entry, so the number of different ones is the number of rewards
  // reached. A rank without a reward adds a null pointer, which the check after the sizes catches.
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

  // Ranges must begin at rank 1 and join: after one that ends at 10, the next begins at 11.
  int next = 1;
  for (const RankBuff& ranks : ArenaPoint::rankBuff) {
    EXPECT_EQ(ranks.min, next);
    next = ranks.max + 1;
  }
}

}  // namespace
}  // namespace kx::settings
