#include "base/json.hpp"
#include "fight/fight.hpp"
#include "fight/retelling.hpp"
#include "host/fight/replay.hpp"
#include "script/script_mgr.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Host/Npc.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/Buffer.hpp"
#include "settings/Kongfu/Plaster.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

#include <cstdlib>

/// Battles between fighters who bring anything that the tables have: the same ones each time. The environment variable
/// KX_FUZZ_BATTLES asks for more, KX_FUZZ_SEED for others.
namespace kx::fight {
namespace {

using namespace egame;
using settings::SkillRow, settings::TestRows;

std::uint64_t fromEnvironment(const char* name, std::uint64_t usual) {
  const char* wanted = std::getenv(name);
  return wanted == nullptr ? usual : std::strtoull(wanted, nullptr, 10);
}

/// Lets the test see the fighters after a battle, and what it told of players.
class Watcher : public platform::FightObjects, public platform::PlayerEvents {
 public:
  std::unique_ptr<platform::Kongfu> newKongfu(const platform::KongfuRecord& record, const Wielder* player) override {
    return mHost->newKongfu(record, player);
  }
  std::unique_ptr<Fighter> newFighter(platform::FighterRecord record, ObjType idx) override {
    auto made = mHost->newFighter(std::move(record), idx);
    fighters[code(idx) - 1] = made.get();
    return made;
  }

  void insertPlr(std::int64_t playerId, const RecordRef& event) override {
    events += std::to_string(playerId) + json::write(event);
  }

  std::array<const Fighter*, 2> fighters{};
  std::string events;

 private:
  std::unique_ptr<platform::FightObjects> mHost = host::makeFightObjects();
};

class FuzzedBattles : public testing::Test {
 protected:
  std::size_t below(std::size_t end) { return static_cast<std::size_t>(layer->random().next() % end); }
  const auto& oneOf(const auto& list) { return list[below(list.size())]; }

  PlayerFightInfo fighter() {
    PlayerFightInfo made{.practice = {{KongfuAttrType::Sword, static_cast<int>(below(800))}}, .class_ = below(3) + 1};
    const double strength = std::pow(10, static_cast<double>(below(5)));  // of a beginner, up to that of a master
    for (int attr = code(PlayerFightAttr::Hp); attr <= code(PlayerFightAttr::Crit); ++attr)
      made.attrs[PlayerFightAttr(attr)] = std::floor(static_cast<double>(below(100)) * strength / 10);
    made.attrs[PlayerFightAttr::Hp] = made.attrs[PlayerFightAttr::Hp] * 10 + 1;
    const int lv = oneOf(std::array{1, 35, 120});
    for (int slot = 1; slot <= 6; ++slot)
      made.kongfuUse[slot] = {.typeId = oneOf(kongfuIds), .lv = lv, .skillLv = static_cast<int>(below(6))};
    for (std::size_t left = below(4); left != 0; --left) made.buffList.push_back(oneOf(skillIds));
    for (std::size_t left = below(8); left != 0; --left)
      made.meridianInfo[0][static_cast<int>(left)] = {.typeId = oneOf(plasterIds), .value = double(below(1500))};
    return made;
  }

  struct Side {
    ObjInfo info;
    PlayerFightInfo player;
    int npcId = 0;
    FightInfo fightInfo() const { return info.type == FightObjType::Plr ? FightInfo(&player) : FightInfo(npcId); }
  };
  Side side() {
    Side made{.info = {.type = below(4) == 0 ? FightObjType::Npc : FightObjType::Plr,
                       .id = below(1000),
                       .class_ = below(3) + 1,
                       .fight = below(3)},
              .player = fighter(),
              .npcId = oneOf(npcIds)};
    if (below(4) == 0) made.info.rateHp = double(below(10000) + 1) / 10000;
    if (below(4) == 0) made.info.rateMp = double(below(10000) + 1) / 10000;
    return made;
  }

  /// The second telling of the rules must come to the same report, outcome and random numbers.
  void compare(const Side& a, const Side& b, const FightReport& report, const FightOutcome& outcome, Random random) {
    const std::string events = std::exchange(watcher.events, {});
    const std::uint64_t next = std::exchange(layer->random(), random).next();
    ObjInfo infoA = a.info, infoB = b.info;
    const test::Retold retold = test::retell(infoA, a.fightInfo(), infoB, b.fightInfo());
    const auto text = [](const auto& told) { return json::write(toValue(told)); };
    for (std::size_t round = 0; round < std::min(report.fightInfo.size(), retold.rounds.size()); ++round)
      ASSERT_EQ(text(report.fightInfo[round]), text(retold.rounds[round])) << "round " << round;
    EXPECT_EQ(report.fightInfo.size(), retold.rounds.size());
    EXPECT_EQ(text(report.attkInfo), text(infoA));
    EXPECT_EQ(text(report.defInfo), text(infoB));
    EXPECT_EQ(std::tuple(outcome.isWin, outcome.rateHp, outcome.rateMp),
              std::tuple(retold.isWin, retold.rateHp, retold.rateMp));
    EXPECT_EQ(events, std::exchange(watcher.events, {}));
    EXPECT_EQ(next, layer->random().next());
  }

  Watcher watcher;
  test::TestLayer layer{fromEnvironment("KX_FUZZ_SEED", 1), nullptr,
                        [this](Services& services) {
                          services.fightObjects = &watcher;
                          services.playerEvents = &watcher;
                        }};
  std::vector<int> skillIds, kongfuIds, plasterIds, npcIds;
};

/// The skills that a skill's script starts.
std::vector<int> startedBy(const SkillRow& row) {
  std::vector<int> ids;
  const auto add = [&](std::size_t position) {
    if (const int id = std::atoi(row.scriptParam[position - 1].text.c_str())) ids.push_back(id);
  };
  if (row.scriptId == 11) add(4);
  if (row.scriptId == 15 || row.scriptId == 20) add(2), add(4);
  return ids;
}

TEST_F(FuzzedBattles, EndAndAreToldByTheirReports) {
  settings::loadTables();
  script_mgr::init(true);

  // Every skill becomes a buff and a move, and moves are thrown together into kung fu of all kinds.
  std::vector<settings::BufferRow> buffRows;
  std::vector<settings::ActionRow> moveRows(settings::Action.begin(), settings::Action.end());
  std::vector<settings::KongfuRow> kongfuRows(settings::Kongfu.begin(), settings::Kongfu.end());
  for (const SkillRow& row : settings::Skill) {
    if (std::ranges::any_of(startedBy(row), [](int id) { return settings::Skill.find(id) == nullptr; })) continue;
    skillIds.push_back(row.id);
    buffRows.push_back({.id = row.id, .touchInfo = {row.id}});
    moveRows.push_back({.id = -row.id, .damage = static_cast<int>(below(100)), .skills = {row.id}});
  }
  for (int id = 1; id <= 500; ++id) {
    settings::KongfuRow row{
        .id = id, .attrType = KongfuAttrType(below(7) + 1), .quality = Quality::Blue, .breakInfo = {{}}};
    for (std::size_t left = below(5) + 1; left != 0; --left) row.action.push_back(oneOf(moveRows).id);
    for (const int lv : {1, 35, 120})
      row.lvList[lv] = {.damage = static_cast<int>(below(20) * lv), .mp = static_cast<int>(below(5) * lv)};
    kongfuRows.push_back(row);
  }
  for (const settings::KongfuRow& row : kongfuRows) kongfuIds.push_back(row.id);
  std::vector<settings::PlasterRow> plasterRows;
  std::vector<settings::ItemRow> needles;
  for (const auto kind : {BufferPlasterType::StateDef, BufferPlasterType::StateAttk, BufferPlasterType::ExMenpai,
                          BufferPlasterType::KongfuDef, BufferPlasterType::Damage})
    for (int attrOne = 1; attrOne <= 23; ++attrOne) {
      const int id = code(kind) * 100 + attrOne;
      plasterIds.push_back(id);
      plasterRows.push_back({.id = id, .bufferType = kind, .attrOne = attrOne, .attrTwo = attrOne % 4 + 1});
      needles.push_back({.id = id, .params = {std::to_string(id), "1"}});
    }
  std::vector<settings::NpcRow> npcRows;
  for (int id = 1; id <= 500; ++id) {
    npcIds.push_back(id);
    settings::NpcRow& row = npcRows.emplace_back();
    row.id = id;
    const PlayerFightInfo like = fighter();
    for (const auto& [attr, value] : like.attrs) row.attrs[attr] = static_cast<int>(value);
    for (const auto& [slot, used] : like.kongfuUse)
      row.kongfu.push_back({.kongfuId = used.typeId, .kongfuLv = used.lv, .skillLv = used.skillLv});
    row.practice = like.practice;
  }
  const TestRows npcs(settings::Npc, npcRows);
  const TestRows buffs(settings::Buffer, buffRows);
  const TestRows moves(settings::Action, moveRows);
  const TestRows kongfu(settings::Kongfu, kongfuRows);
  const TestRows plasters(settings::Plaster, plasterRows);
  const TestRows items(settings::Item, needles);
  layer.lines.clear();

  const std::uint64_t battles = fromEnvironment("KX_FUZZ_BATTLES", 3000);
  for (std::uint64_t number = 0; number < battles && !HasFailure(); ++number) {
    SCOPED_TRACE("battle " + std::to_string(number));
    const Side a = side(), b = side();
    const Random random = layer->random();
    FightReport report{a.info, b.info, {}};
    CFight battle(report.attkInfo, a.fightInfo(), report.defInfo, b.fightInfo());
    FightOutcome outcome = battle.start();
    report.fightInfo = std::move(outcome.rounds);

    EXPECT_LE(report.fightInfo.size(), 99);
    host::Replay replay(report);
    std::array<int, 2> waited{};
    for (const RoundReport& round : report.fightInfo) {
      replay.play(round);
      for (std::size_t side = 0; side < 2; ++side) {
        const bool acts = round.action && code(*round.ready.idx) == int(side) + 1;
        EXPECT_LE(waited[side] = acts ? 0 : waited[side] + 1, 10);
      }
    }
    for (const Fighter* fighter : watcher.fighters) {
      const host::Replay::Side& told = replay.side(fighter->getIdx());
      EXPECT_EQ(told.hp, fighter->getAttr(PlayerFightAttr::Hp));
      EXPECT_EQ(told.mp, fighter->getAttr(PlayerFightAttr::Mp));
      EXPECT_EQ(told.attkValue, fighter->getAttr(PlayerFightAttr::AttkValue));
      for (int attr = code(PlayerFightAttr::Hp); attr <= code(PlayerFightAttr::AttkValue); ++attr)
        EXPECT_TRUE(std::isfinite(fighter->getAttr(PlayerFightAttr(attr)))) << attr;
    }
    EXPECT_TRUE(std::isfinite(outcome.rateHp) && std::isfinite(outcome.rateMp));
    const host::Replay::Side& loser = replay.side(outcome.isWin ? ObjType::Defer : ObjType::Attker);
    EXPECT_TRUE(report.fightInfo.size() == 99 || loser.hp <= 0);
    compare(a, b, report, outcome, random);
  }
  for (const auto& line : layer.lines) ADD_FAILURE() << line.text;
}

}  // namespace
}  // namespace kx::fight
