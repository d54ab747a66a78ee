#include "base/json.hpp"
#include "fight/fight.hpp"
#include "fight/fight_objects.hpp"
#include "fight/retelling.hpp"
#include "host/client/replay.hpp"
#include "script/script_mgr.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Host/Npc.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/Art.hpp"
#include "settings/Kongfu/Buffer.hpp"
#include "settings/Kongfu/Skill.hpp"
#include "settings/Player/AcupointServer.hpp"
#include "settings/Player/Meridian.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ranges>
#include <set>

/// Random battles with everything that the tables contain, by default the same ones each time. The environment variable
/// KX_FUZZ_BATTLES sets their number, KX_FUZZ_SEED the seed.
namespace kx::fight {
namespace {

using namespace egame;
using settings::SkillRow, settings::TestRows;

std::uint64_t fromEnvironment(const char* name, std::uint64_t byDefault) {
  const char* wanted = std::getenv(name);
  return wanted == nullptr ? byDefault : std::strtoull(wanted, nullptr, 10);
}

/// Gives the test access to the fighters after a battle, and to the events that it reported.
class Watcher : public platform::FightObjects, public platform::PlayerEvents {
 public:
  std::unique_ptr<platform::FightKongfu> newKongfu(const platform::KongfuRecord& record,
                                                   const Wielder* player) override {
    return mOwn.newKongfu(record, player);
  }
  std::unique_ptr<Fighter> newFighter(platform::FighterRecord record, ObjType idx) override {
    auto made = mOwn.newFighter(std::move(record), idx);
    fighters[code(idx) - 1] = made.get();
    return made;
  }

  void insertPlr(std::int64_t playerId, const RecordRef& event) override {
    events += std::to_string(playerId) + json::write(event);
  }

  std::array<const Fighter*, 2> fighters{};
  std::string events;

 private:
  fight::FightObjects mOwn;
};

/// Deals all of its cards before repeating any.
class Deck {
 public:
  explicit Deck(std::vector<int> cards) : mCards(std::move(cards)) {}

  int deal() {
    if (mLeft == 0) mLeft = mCards.size();
    std::swap(mCards[Layer::current().random().next() % mLeft], mCards[mLeft - 1]);
    return mCards[--mLeft];
  }

 private:
  std::vector<int> mCards;
  std::size_t mLeft = 0;
};

std::vector<int> idsOf(const auto& rows) {
  std::vector<int> ids;
  for (const auto& row : rows) ids.push_back(row.id);
  return ids;
}

/// Skills with parameters that the rules support but no row of the game uses yet. One buff has them all.
constexpr int kOddBuff = 1;
std::vector<SkillRow> oddSkills() {
  using enum SkillType;
  using enum TargetType;
  using enum SkillEffectState;
  const struct {
    SkillType type;
    TargetType target;
    int scriptId;
    std::vector<const char*> params;
    std::optional<SkillEffectState> state{};
  } skills[] = {{BeforeAttk, Enemy, 4, {"3", "-700"}},
                {BeforeAttk, Self, 4, {"4", "700"}},
                {BeforeAttk, Enemy, 5, {"1", "-1200"}},
                {BeforeAttk, Self, 5, {"2", "2000"}},
                {ContinuePerRound, Enemy, 13, {"2"}},
                {ContinuePerRound, Enemy, 13, {"3"}},
                {BeforeAttk, Self, 14, {"3"}},
                {BeforeAttk, Self, 21, {"1", "2", "3"}},
                {AfterAttk, Enemy, 9, {"2", "-9", "1", "-99"}, Bleed},
                {AfterAttk, Self, 1, {"18", "2", "999"}, Freeze},
                {ContinueOnce, Enemy, 17, {"5"}},
                {ContinueOnce, Enemy, 17, {"5"}},
                {ContinueOnce, Self, 15, {"500", "11", "1"}}};
  std::vector<SkillRow> rows;
  for (const auto& [type, target, scriptId, params, state] : skills) {
    SkillRow& row = rows.emplace_back();
    row.id = static_cast<int>(rows.size());
    row.type = type;
    row.target = target;
    row.add = target == Self ? SkillEffactType::Add : SkillEffactType::Sub;
    row.rate = 500;
    row.scriptId = scriptId;
    row.state = state;
    std::ranges::transform(params, row.scriptParam.begin(), [](const char* text) { return settings::Formula{text}; });
    if (type >= ContinuePerRound) row.duration = {"2"}, row.durationEnd = {"4"};
  }
  return rows;
}

// The rows of the game, plus a buff and a move for each skill.

auto skillRows() {
  std::vector<SkillRow> rows = oddSkills();
  rows.insert(rows.end(), settings::Skill.begin(), settings::Skill.end());
  return rows;
}

/// Skill ids with the same frequency for each script. Otherwise scripts with few rows, such as revivals, would be rare.
std::vector<int> skillsByScript() {
  std::map<int, std::vector<int>> ids;
  for (const SkillRow& row : settings::Skill) ids[row.scriptId].push_back(row.id);
  std::vector<int> all;
  for (const auto& [script, own] : ids)
    for (std::size_t at = 0; at < 100; ++at) all.push_back(own[at % own.size()]);
  return all;
}

auto buffRows() {
  std::vector<settings::BufferRow> rows(settings::Buffer.begin(), settings::Buffer.end());
  for (const SkillRow& row : settings::Skill) rows.push_back({.id = -row.id, .touchInfo = {row.id}});
  settings::BufferRow& odd = rows.emplace_back(settings::BufferRow{.id = kOddBuff});
  for (const SkillRow& row : oddSkills()) odd.touchInfo.push_back(row.id);
  return rows;
}

auto moveRows() {
  std::vector<settings::ActionRow> rows(settings::Action.begin(), settings::Action.end());
  Deck more(skillsByScript());
  for (const SkillRow& row : settings::Skill)
    rows.push_back({.id = -row.id, .damage = row.id % 100, .skills = {row.id, more.deal()}});
  return rows;
}

/// Adds kung fu of all kinds for these moves, with up to five each.
auto kongfuRows() {
  std::vector<settings::KongfuRow> rows(settings::Kongfu.begin(), settings::Kongfu.end());
  const settings::KongfuRow plain = rows.front();
  for (auto next = settings::Skill.begin(); next != settings::Skill.end();) {
    settings::KongfuRow& row = rows.emplace_back(plain);
    row.id = -next->id;
    row.attrType = KongfuAttrType(rows.size() % 7 + 1);
    if (rows.size() % 20 == 0) row.activeId = {plain.id};
    for (std::size_t left = rows.size() % 5 + 1; left != 0 && next != settings::Skill.end(); --left)
      row.action.push_back(-next++->id);
  }
  return rows;
}

/// Half of the NPCs use the additional kung fu.
auto npcRows() {
  std::vector<settings::NpcRow> rows(settings::Npc.begin(), settings::Npc.end());
  const std::vector<int> all = idsOf(settings::Kongfu);
  Deck own({all.begin(), std::ranges::lower_bound(all, 0)});
  for (std::size_t at = 0; at < rows.size(); at += 2)
    for (settings::NpcKongfu& used : rows[at].kongfu) used = {own.deal(), 50, 5};
  return rows;
}

std::vector<int> needles(Quality min) {
  std::vector<int> ids;
  for (const settings::ItemRow& row : settings::Item)
    if (row.scriptId == 9 && row.quality >= min) ids.push_back(row.id);
  return ids;
}

bool isCast(const RoundReport& round) {
  return round.action && round.action->kongfuId &&
         !strikes(settings::Kongfu[*round.action->kongfuId].attrType);
}

/// The skills that had an effect in a battle, according to its report. Merely starting or ending doesn't count.
class Deeds {
 public:
  explicit Deeds(const Rounds& rounds) {
    for (const RoundReport& round : rounds) {
      if (round.ready.objs)
        for (const GatherState& state : *round.ready.objs) add(state.effectSkill);
      add(round.beforeSkill);
      add(round.continueSkill);
      if (round.action) add(round.action->attk);
      if (round.attkBack) mActed.insert(round.attkBack->typeId), add(round.attkBack->attk);
    }
  }

  /// Cures and immunities are recognised by the effects that they end or prevent.
  bool has(const SkillRow& skill, ObjType user) const {
    const ObjType holder = skill.target == TargetType::Self ? user : host::otherSide(user);
    const bool isCure = std::set{12, 14, 21, 22}.contains(skill.scriptId);
    return isCure ? mFreed.contains(holder) : mActed.contains(skill.id);
  }

 private:
  void add(const AttackEntries& entries) {
    for (const AttackEntry& entry : entries) add(entry.onceSkill), add(entry.doSkill);
  }
  void add(const std::optional<SkillRecords>& records) {
    if (!records) return;
    for (const platform::SkillEffectRecord& record : *records) {
      const bool isFreed = record.actionType == SkillState::Stop || record.actionType == SkillState::Immuno;
      if (isFreed) mFreed.insert(record.idx);
      if (record.actionType ? hasChanged(record) : hasChanged(record) || record.changeAttr.empty())
        mActed.insert(record.typeId);
    }
  }
  static bool hasChanged(const platform::SkillEffectRecord& record) {
    return std::ranges::any_of(record.changeAttr, [](const auto& change) { return change.amount != 0; });
  }

  std::set<int> mActed;
  std::set<ObjType> mFreed;
};

/// The source file of a record's skill script: damage.cpp for kx::skill_s::damage::CScSkill003.
std::string scriptOf(const Record& record) {
  const int script = settings::Skill[static_cast<int>(*record.get("typeId").number())].scriptId;
  const std::string& name = script_mgr::get("SKILL", script)->classInfo().qualifiedName;
  const std::size_t from = std::string_view("kx::skill_s::").size();
  return "script/skill_s/" + name.substr(from, name.rfind("::") - from) + ".cpp";
}

/// The first difference between the battle and its reference, with the source files of the rule. Empty if they agree.
std::string firstDifference(const std::string& way, const Value& battle, const Value& retold,
                            const std::string& rule = "fight/fight.cpp") {
  const std::string told = json::write(battle), toldAgain = json::write(retold);
  if (told == toldAgain) return {};
  const Record *own = battle.record(), *other = retold.record();
  if (own == nullptr || other == nullptr)
    return way + " is " + told.substr(0, 99) + " by common/scripts/" + rule + ", but " + toldAgain.substr(0, 99) +
           " by tests/fight/" + (rule == "fight/fight.cpp" ? "retelling.cpp" : "retold_fighter.hpp");
  for (const Record* record : {own, other})
    for (const auto& [key, value] : *record) {
      const std::string name = textOf(key);
      const std::string whose = name.starts_with("changeAttr") ? scriptOf(*own)
                                : name.ends_with("Skill")      ? "fight/fight_object.cpp"
                                : name == "kongfuList"         ? "fight/kongfu_obj.cpp"
                                                               : rule;
      if (const auto found = firstDifference(way + "." + name, own->get(key), other->get(key), whose); !found.empty())
        return found;
    }
  return way + " differs in order";
}

class FuzzedBattles : public testing::Test {
 protected:
  FuzzedBattles() { layer.lines.clear(); }
  void TearDown() override {
    for (const auto& line : layer.lines) ADD_FAILURE() << line.text;
  }

  int below(std::size_t end) { return static_cast<int>(layer->random().next() % end); }

  PlayerFightInfo fighter() {
    PlayerFightInfo made{.factionLv = below(12), .weaponType = WeaponType(below(4) + 1), .class_ = below(10) + 1};
    const double strength = std::pow(10, below(5));  // of a beginner, up to that of a master
    for (int attr = code(PlayerFightAttr::Hp); attr <= code(PlayerFightAttr::Crit); ++attr)
      made.attrs[PlayerFightAttr(attr)] = std::floor(below(100) * strength / 10);
    made.attrs[PlayerFightAttr::Hp] = made.attrs[PlayerFightAttr::Hp] * 10 + 1;
    for (int slot = 1; slot <= 6; ++slot) made.kongfuUse[slot] = learned(kongfu.deal());
    for (const auto kind : {KongfuAttrType::Hand, KongfuAttrType::Knife, KongfuAttrType::Sword, KongfuAttrType::Qimen})
      made.practice[kind] = below(800);
    for (int left = below(4); left != 0; --left) made.buffList.push_back(buffs.deal());
    for (int left = below(4); left != 0; --left) made.buffList.push_back(-byScript.deal());
    if (below(4) == 0) made.buffList.push_back(kOddBuff);
    for (int left = below(3); left != 0; --left) {
      const int meridian = meridians.deal();
      const std::size_t closed = below(4) == 0 ? 1 : 0;
      Deck& needleIds = below(3) == 0 ? bestNeedles : allNeedles;
      for (const auto& acupoint : settings::AcupointServer[meridian].acupoints | std::views::drop(closed)) {
        common_fun::OpenAcupoint& opened = made.meridianInfo[meridian][acupoint.id];
        opened.typeId = needleIds.deal();
        if (below(9) == 0) opened.value = below(1500);
      }
    }
    return made;
  }
  platform::KongfuRecord learned(int typeId) {
    const settings::KongfuRow& row = settings::Kongfu[typeId];
    platform::KongfuRecord made{.typeId = typeId, .lv = below(row.lvList.size()) + 1, .skillLv = below(6)};
    made.breakTimes = below(row.breakInfo.size());
    for (std::size_t slot = row.breakInfo.at(made.breakTimes).needInfo.size(); slot != 0; --slot)
      made.breakSlots.push_back(below(2) == 0);
    made.powerLv = below(row.powerInfo.size() + 1);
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
                       .class_ = below(10) + 1,
                       .fight = below(3)},
              .player = fighter(),
              .npcId = npcs.deal()};
    if (below(4) == 0) made.info.rateHp = double(below(10000) + 1) / 10000;
    if (below(4) == 0) made.info.rateMp = double(below(10000) + 1) / 10000;
    return made;
  }

  /// The reference implementation must produce the same report, outcome and random numbers.
  void compare(const Side& a, const Side& b, const FightReport& report, const FightOutcome& outcome, Random random) {
    const std::string events = std::exchange(watcher.events, {});
    const std::uint64_t next = std::exchange(layer->random(), random).next();
    ObjInfo infoA = a.info, infoB = b.info;
    const retelling::Retold retold = retelling::retell(infoA, a.fightInfo(), infoB, b.fightInfo());
    ASSERT_EQ("", firstDifference("side A", toValue(report.attkInfo), toValue(infoA)));
    ASSERT_EQ("", firstDifference("side B", toValue(report.defInfo), toValue(infoB)));
    for (std::size_t round = 0; round < std::min(report.fightInfo.size(), retold.rounds.size()); ++round)
      ASSERT_EQ("", firstDifference("round " + std::to_string(round), toValue(report.fightInfo[round]),
                                    toValue(retold.rounds[round])));
    EXPECT_EQ(report.fightInfo.size(), retold.rounds.size());
    EXPECT_EQ(std::tuple(outcome.isWin, outcome.rateHp, outcome.rateMp),
              std::tuple(retold.isWin, retold.rateHp, retold.rateMp));
    EXPECT_EQ(events, std::exchange(watcher.events, {}));
    EXPECT_EQ(next, layer->random().next()) << "the report agrees, but the random numbers differ";
  }

  TestRows<SkillRow> allSkills{settings::Skill, skillRows()};
  Watcher watcher;
  test::TestLayer layer{fromEnvironment("KX_FUZZ_SEED", 1), nullptr,
                        [this](Services& services) {
                          services.fightObjects = &watcher;
                          services.playerEvents = &watcher;
                        }};
  bool isReady = (script_mgr::init(true), true);
  TestRows<settings::BufferRow> allBuffs{settings::Buffer, buffRows()};
  TestRows<settings::ActionRow> allMoves{settings::Action, moveRows()};
  TestRows<settings::KongfuRow> allKongfu{settings::Kongfu, kongfuRows()};
  TestRows<settings::NpcRow> allNpcs{settings::Npc, npcRows()};
  Deck byScript{skillsByScript()};
  Deck kongfu{idsOf(settings::Kongfu)}, buffs{idsOf(settings::Buffer)}, npcs{idsOf(settings::Npc)};
  Deck meridians{idsOf(settings::Meridian)}, allNeedles{needles(Quality::White)}, bestNeedles{needles(Quality::Red)};
};

TEST_F(FuzzedBattles, EndAndAgreeWithReportAndReference) {
  const std::uint64_t battles = fromEnvironment("KX_FUZZ_BATTLES", 3000);
  for (std::uint64_t number = 0; number < battles && !HasFailure(); ++number) {
    SCOPED_TRACE("battle " + std::to_string(number));
    const Side a = side(), b = side();
    const Random random = layer->random();
    FightReport report{a.info, b.info, {}};
    CFight battle(report.attkInfo, a.fightInfo(), report.defInfo, b.fightInfo());
    FightOutcome outcome = battle.start();
    report.fightInfo = std::move(outcome.rounds);

    EXPECT_GE(report.fightInfo.size(), 1);
    EXPECT_LE(report.fightInfo.size(), 99);
    host::Replay replay(report);
    std::array<int, 2> waited{};  // turns since each side's last action; -1 in the turn in which it acts
    for (const RoundReport& round : report.fightInfo) {
      replay.play(round);
      const bool isSealed = !round.action && round.clearSkill;  // otherwise, the actor fell before his action
      for (std::size_t side = 0; side < 2; ++side) {
        const bool acts = !isSealed && code(*round.ready.idx) == int(side) + 1;
        const int passed = isCast(round) ? 0 : 1;  // casting takes no time
        EXPECT_LE(waited[side] = (acts ? -1 : waited[side]) + passed, 7);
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
}

/// Every skill of a buff or a move must have an effect in some battle. The opponents use a bit of everything, so that
/// each skill finds its conditions.
TEST_F(FuzzedBattles, EverySkillHasAnEffect) {
  std::map<PlayerFightAttr, double> attrs{{PlayerFightAttr::Hp, 20000}, {PlayerFightAttr::Mp, 20000}};
  for (int attr = code(PlayerFightAttr::Attk); attr <= code(PlayerFightAttr::Crit); ++attr)
    attrs[PlayerFightAttr(attr)] = 1000;
  const auto isSeen = [&](const SkillRow& skill, const PlayerFightInfo& user) {
    for (int battle = 0; battle < 300; ++battle) {
      ObjInfo a{.type = FightObjType::Plr}, b{.type = FightObjType::Plr};
      PlayerFightInfo opponent = fighter();
      opponent.attrs = attrs;
      if (Deeds(CFight(a, &user, b, &opponent).start().rounds).has(skill, ObjType::Attker)) return true;
    }
    return false;
  };
  const auto check = [&](const std::vector<Id<"Skill">>& skills, const PlayerFightInfo& user, int carrier) {
    for (const int id : skills) EXPECT_TRUE(isSeen(settings::Skill[id], user)) << id << " of " << carrier;
  };
  constexpr int kPlainFist = 1001;
  PlayerFightInfo user{.attrs = attrs, .kongfuUse = {{1, {.typeId = kPlainFist}}}};
  for (const settings::BufferRow& buff : settings::Buffer) {
    user.buffList = {buff.id};
    check(buff.touchInfo, user, buff.id);
  }
  user.buffList.clear();
  for (const settings::ArtRow& art : settings::Art) {
    const auto& moves = settings::Kongfu[art.id].action;
    for (std::size_t learned = 1; learned <= moves.size(); ++learned) {
      user.kongfuUse[2] = {.typeId = art.id, .lv = 50, .skillLv = static_cast<int>(learned)};
      check(settings::Action[moves[learned - 1]].skills, user, moves[learned - 1]);
    }
  }
}

}  // namespace
}  // namespace kx::fight
