#include "common_fun/kongfu.hpp"
#include "fight/fight.hpp"
#include "global/Kongfu.hpp"
#include "players.hpp"
#include "ratio.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/Art.hpp"

#include <fmt/core.h>

#include <limits>
#include <numeric>
#include <ranges>

/// Measures what learning is worth. A player fights a copy of himself that lacks one thing he has learned, that has
/// another kung fu of the same or a better quality, or that uses fewer striking kung fu. Everything learned should
/// help, no kung fu should decide alone, and every slot should be worth filling.
namespace kx::bench {

namespace {

using egame::KongfuAttrType;
using platform::KongfuRecord;
using Set = std::vector<KongfuRecord>;  // the kung fu in use

constexpr double kNoTimeLimit = std::numeric_limits<double>::infinity();
constexpr std::array kLevels{20, 50, 100};
constexpr int kPlayers = 8;
/// The players when they reach each of these levels.
using Growing = std::array<std::array<fight::PlayerFightInfo, kPlayers>, kLevels.size()>;

/// Adds (1) or removes (-1) the attributes from the player's kung fu.
void changeAttrs(fight::PlayerFightInfo& player, int sign) {
  for (const auto& [slot, used] : player.kongfuUse) {
    const auto figures =
        common_fun::getKongfuInfo(used.typeId, used.lv, used.breakTimes, used.breakSlots, used.skillLv, used.powerLv);
    for (const settings::KongfuAttr& attr : figures->attrs) player.attrs[egame::inFight(attr.key)] += sign * attr.val;
  }
}

Growing growUp() {
  Growing all;
  runInParallel(kPlayers, kNoTimeLimit, [&](int number, host::RestingClock& clock) {
    host::Player player = beginner(number);
    host::Career career(player, clock);
    for (std::size_t at = 0; at < kLevels.size(); ++at) {
      while (player.info().yueliLv < kLevels[at]) {
        career.climb(host::Career::kEnd);
        career.rest();
      }
      changeAttrs(all[at][number] = player.fightInfo(), -1);
    }
  });
  return all;
}

// Sets of kung fu

/// A kung fu with the moves that can be learned at this level, and with one break.
KongfuRecord learned(int id, int lv) {
  KongfuRecord made{.typeId = id, .lv = lv, .breakTimes = 1};
  for (const int move : settings::Kongfu[id].action) {
    if (settings::Action[move].needLv > lv || made.skillLv == 4) break;
    ++made.skillLv;
  }
  made.powerLv = made.skillLv - 1 + 2;
  return made;
}

const std::vector<int>& learnable() {
  static const std::vector<int> all = [] {
    std::vector<int> found;
    for (const settings::KongfuRow& row : settings::Kongfu)
      if (settings::Art[row.id].schedule == 1 && !row.action.empty()) found.push_back(row.id);
    return found;
  }();
  return all;
}

int oneOf(const std::vector<int>& ids) { return ids[Layer::current().random().next() % ids.size()]; }

bool fits(const Set& set, int id) {
  const KongfuAttrType kind = settings::Kongfu[id].attrType;
  const int max = global::Kongfu::MaxKongfuTypeNum[code(kind)];  // 0: unlimited
  const auto isOfKind = [&](const KongfuRecord& used) { return settings::Kongfu[used.typeId].attrType == kind; };
  return std::ranges::count(set, id, &KongfuRecord::typeId) == 0 &&
         (max == 0 || std::ranges::count_if(set, isOfKind) < max);
}

/// The kung fu, followed by five others of the same quality.
Set setWith(int id, int lv) {
  Set set{learned(id, lv)};
  while (set.size() < global::Kongfu::MaxKongfuUseNum)
    if (const int other = oneOf(learnable());
        settings::Kongfu[other].quality == settings::Kongfu[id].quality && fits(set, other))
      set.push_back(learned(other, lv));
  return set;
}

// Duels

using Change = void (*)(KongfuRecord&);

void forgetMove(KongfuRecord& kongfu) {
  if (kongfu.skillLv-- > 1) --kongfu.powerLv;
}
void forgetLevels(KongfuRecord& kongfu) { kongfu.lv -= 10; }
void forgetBreak(KongfuRecord& kongfu) {
  --kongfu.breakTimes;
  kongfu.powerLv -= 2;
}
/// Possible replacements whose quality is better by this much: any striking kung fu for a striking one, else one of the
/// same kind.
std::vector<int> othersFor(int id, int better) {
  const settings::KongfuRow& row = settings::Kongfu[id];
  const auto role = [](const settings::KongfuRow& of) { return std::max(of.attrType, KongfuAttrType::Qimen); };
  std::vector<int> others = learnable();
  std::erase_if(others, [&](int otherId) {
    const settings::KongfuRow& other = settings::Kongfu[otherId];
    return otherId == id || code(other.quality) != code(row.quality) + better || role(other) != role(row);
  });
  return others;
}
template <int Better>
void changeForAnother(KongfuRecord& kongfu) {
  kongfu = learned(oneOf(othersFor(kongfu.typeId, Better)), kongfu.lv);
}

bool wins(const fight::PlayerFightInfo& player, const Set& own, const Set& others, bool begins) {
  fight::PlayerFightInfo a = player, b = player;
  const auto use = [](fight::PlayerFightInfo& who, const Set& set) {
    who.kongfuUse.clear();
    for (const KongfuRecord& kongfu : set) who.kongfuUse[static_cast<int>(who.kongfuUse.size()) + 1] = kongfu;
    changeAttrs(who, 1);
  };
  use(a, begins ? own : others);
  use(b, begins ? others : own);
  fight::ObjInfo infoA{.type = egame::FightObjType::Plr, .fight = 1}, infoB = infoA;
  return fight::CFight(infoA, &a, infoB, &b).start().isWin == begins;
}

/// The percentage of duels that players with this kung fu win against a copy of themselves with the change.
double percentWon(int id, int lv, const std::array<fight::PlayerFightInfo, kPlayers>& players, Change change,
                  bool ofAll, int duels) {
  int won = 0;
  for (int duel = 0; duel < duels; ++duel) {
    Set set = setWith(id, lv), others = set;
    for (std::size_t at = 0; at < (ofAll ? set.size() : 1); ++at) change(others[at]);
    const std::size_t turn = Layer::current().random().next() % set.size();
    for (Set* some : {&set, &others}) std::ranges::rotate(*some, some->begin() + static_cast<int>(turn));
    won += wins(players[duel % kPlayers], set, others, duel / kPlayers % 2 == 0);
  }
  return 100.0 * won / duels;
}

struct Result {
  double won;
  int id;
  std::string text() const { return fmt::format("{} {:.0f}%", settings::Kongfu[id].name.shown, won); }
};

/// The results for each kung fu, in ascending order. The lowest and the highest ones are measured again with more
/// duels, because the extremes would otherwise be outliers.
std::vector<Result> resultsOf(const std::vector<int>& ids, std::size_t level, const Growing& players, Change change,
                              bool ofAll = false) {
  constexpr int kDuels = 96, kExtremes = 12;
  std::vector<Result> results;
  for (const int id : ids) results.push_back({0, id});
  const auto fight = [&](std::span<Result> some, int duels) {
    runInParallel(static_cast<int>(some.size()), kNoTimeLimit, [&](int at, host::RestingClock&) {
      some[at].won = percentWon(some[at].id, kLevels[level], players[level], change, ofAll, duels);
    });
    std::ranges::sort(some, {}, &Result::won);
  };
  fight(results, kDuels);
  if (!ofAll)
    for (const std::span<Result> end : {std::span(results).first(kExtremes), std::span(results).last(kExtremes)})
      fight(end, 20 * kDuels);
  return results;
}

double mean(const std::vector<Result>& results) {
  double sum = 0;
  for (const Result& result : results) sum += result.won;
  return sum / static_cast<double>(results.size());
}

void showBest(const char* which, const std::vector<int>& ids, std::size_t level, const Growing& players,
              Change change) {
  const std::vector<Result> results = resultsOf(ids, level, players, change);
  fmt::print("    most against a replacement {}:", which);
  for (const Result& result : std::views::reverse(results) | std::views::take(5)) fmt::print(" {}", result.text());
  fmt::print("\n");
}

/// The percentage of duels that a player wins without some of his striking kung fu, against himself with all of them.
/// Tries every subset, and measures the best one again.
double percentWithoutSome(const fight::PlayerFightInfo& player) {
  constexpr int kDuels = 200;
  Set all, strikers;
  for (const auto& [slot, used] : player.kongfuUse)
    (strikes(settings::Kongfu[used.typeId].attrType) ? strikers : all).push_back(used);
  const std::size_t casts = all.size();
  all.insert(all.end(), strikers.begin(), strikers.end());
  const auto percentWithout = [&](unsigned choice, int duels) {
    Set left = all;
    for (std::size_t at = strikers.size(); at-- > 0;)
      if ((choice >> at & 1) != 0) left.erase(left.begin() + static_cast<int>(casts + at));
    int won = 0;
    for (int duel = 0; duel < duels; ++duel) won += wins(player, left, all, duel % 2 == 0);
    return 100.0 * won / duels;
  };
  std::pair<double, unsigned> best;
  for (unsigned choice = 1; choice + 1 < 1u << strikers.size(); ++choice)
    best = std::max(best, {percentWithout(choice, kDuels), choice});
  return percentWithout(best.second, 20 * kDuels);
}

void showWithoutSome(const std::array<fight::PlayerFightInfo, kPlayers>& players) {
  std::array<double, kPlayers> results{};
  runInParallel(kPlayers, kNoTimeLimit,
                [&](int number, host::RestingClock&) { results[number] = percentWithoutSome(players[number]); });
  fmt::print("    {:2.0f}% with the best choice of fewer striking kung fu (one player: {:.0f}%)\n",
             std::reduce(results.begin(), results.end()) / kPlayers, std::ranges::max(results));
}

void run() {
  const Growing players = growUp();
  for (std::size_t level = 0; level < kLevels.size(); ++level) {
    fmt::print("  At level {}, players win against a copy of themselves:\n", kLevels[level]);
    constexpr std::pair<const char*, Change> kLessons[] = {
        {"the last move", &forgetMove}, {"ten levels", &forgetLevels}, {"a break", &forgetBreak}};
    for (const auto& [what, change] : kLessons) {
      const std::vector<Result> one = resultsOf(learnable(), level, players, change);
      fmt::print("    {:2.0f}% if it lacks {} of one kung fu (lowest: {}, {}, {}), {:2.0f}% if of all six\n", mean(one),
                 what, one[0].text(), one[1].text(), one[2].text(),
                 mean(resultsOf(learnable(), level, players, change, true)));
      std::fflush(stdout);
    }
    showWithoutSome(players[level]);
    showBest("of the same quality", learnable(), level, players, &changeForAnother<0>);
    std::vector<int> surpassed = learnable();
    std::erase_if(surpassed, [](int id) { return othersFor(id, 2).empty(); });
    showBest("that is two qualities better", surpassed, level, players, &changeForAnother<2>);
  }
}

const Register growth{"growth", &run, Register::OnlyNamed};

}  // namespace

}  // namespace kx::bench
