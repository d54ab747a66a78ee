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

/// What learning is worth. A player fights himself, who is behind by one thing that he learned, and then himself with
/// another kung fu, as good or better: nobody should regret what he learned, and no kung fu decide alone. And he takes
/// off some of those that strike: every slot should be worth filling.
namespace kx::bench {

namespace {

using egame::KongfuAttrType;
using platform::KongfuRecord;
using Set = std::vector<KongfuRecord>;  // that somebody has in use

constexpr double kAsLongAsItTakes = std::numeric_limits<double>::infinity();
constexpr std::array kLevels{20, 50, 100};
constexpr int kPlayers = 8;
/// Players as they came to each of these levels.
using Growing = std::array<std::array<fight::PlayerFightInfo, kPlayers>, kLevels.size()>;

/// Adds what his kung fu give him, or takes it away.
void changeAttrs(fight::PlayerFightInfo& player, int sign) {
  for (const auto& [slot, used] : player.kongfuUse) {
    const auto figures =
        common_fun::getKongfuInfo(used.typeId, used.lv, used.breakTimes, used.breakSlots, used.skillLv, used.powerLv);
    for (const settings::KongfuAttr& attr : figures->attrs) player.attrs[egame::inFight(attr.key)] += sign * attr.val;
  }
}

Growing growUp() {
  Growing all;
  eachInTurn(kPlayers, kAsLongAsItTakes, [&](int number, host::RestingClock& clock) {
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

/// With the moves that can be learned at this level, and a break.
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
  const int most = global::Kongfu::MaxKongfuTypeNum[code(kind)];
  const auto isOfKind = [&](const KongfuRecord& used) { return settings::Kongfu[used.typeId].attrType == kind; };
  return std::ranges::count(set, id, &KongfuRecord::typeId) == 0 &&
         (most == 0 || std::ranges::count_if(set, isOfKind) < most);
}

/// The kung fu stands first, with five others of its quality.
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
/// Those of the same quality, or of one that is so much better, that could stand in its place: one that strikes for one
/// that strikes, or one of the same kind.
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

/// The share of duels that a player wins with this kung fu in his set, against himself after the change.
double shareOf(int id, int lv, const std::array<fight::PlayerFightInfo, kPlayers>& players, Change change, bool ofAll,
               int duels) {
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

struct Share {
  double won;
  int id;
  std::string text() const { return fmt::format("{} {:.0f}%", settings::Kongfu[id].name.shown, won); }
};

/// Of all kung fu, from the one that wins least to the one that wins most. Those at both ends fight on, so that none
/// stands there by luck.
std::vector<Share> sharesOf(const std::vector<int>& ids, std::size_t level, const Growing& players, Change change,
                            bool ofAll = false) {
  constexpr int kDuels = 96, kAtAnEnd = 12;
  std::vector<Share> shares;
  for (const int id : ids) shares.push_back({0, id});
  const auto fight = [&](std::span<Share> some, int duels) {
    eachInTurn(static_cast<int>(some.size()), kAsLongAsItTakes, [&](int at, host::RestingClock&) {
      some[at].won = shareOf(some[at].id, kLevels[level], players[level], change, ofAll, duels);
    });
    std::ranges::sort(some, {}, &Share::won);
  };
  fight(shares, kDuels);
  if (!ofAll)
    for (const std::span<Share> end : {std::span(shares).first(kAtAnEnd), std::span(shares).last(kAtAnEnd)})
      fight(end, 20 * kDuels);
  return shares;
}

double mean(const std::vector<Share>& shares) {
  double sum = 0;
  for (const Share& share : shares) sum += share.won;
  return sum / static_cast<double>(shares.size());
}

void showBest(const char* which, const std::vector<int>& ids, std::size_t level, const Growing& players,
              Change change) {
  const std::vector<Share> shares = sharesOf(ids, level, players, change);
  fmt::print("    most with another {} in its place:", which);
  for (const Share& share : std::views::reverse(shares) | std::views::take(5)) fmt::print(" {}", share.text());
  fmt::print("\n");
}

/// A player against himself, who has all that he uses. Every choice of strikers to take off is tried, and the one that
/// wins most fights on: the share that it wins.
double shareWithoutSome(const fight::PlayerFightInfo& player) {
  constexpr int kDuels = 200;
  Set all, strikers;
  for (const auto& [slot, used] : player.kongfuUse)
    (strikes(settings::Kongfu[used.typeId].attrType) ? strikers : all).push_back(used);
  const std::size_t casts = all.size();
  all.insert(all.end(), strikers.begin(), strikers.end());
  const auto shareWithout = [&](unsigned choice, int duels) {
    Set left = all;
    for (std::size_t at = strikers.size(); at-- > 0;)
      if ((choice >> at & 1) != 0) left.erase(left.begin() + static_cast<int>(casts + at));
    int won = 0;
    for (int duel = 0; duel < duels; ++duel) won += wins(player, left, all, duel % 2 == 0);
    return 100.0 * won / duels;
  };
  std::pair<double, unsigned> best;
  for (unsigned choice = 1; choice + 1 < 1u << strikers.size(); ++choice)
    best = std::max(best, {shareWithout(choice, kDuels), choice});
  return shareWithout(best.second, 20 * kDuels);
}

void showWithoutSome(const std::array<fight::PlayerFightInfo, kPlayers>& players) {
  std::array<double, kPlayers> shares{};
  eachInTurn(kPlayers, kAsLongAsItTakes,
             [&](int number, host::RestingClock&) { shares[number] = shareWithoutSome(players[number]); });
  fmt::print("    {:2.0f}% without the strikers that it pays most to take off (one player: {:.0f}%)\n",
             std::reduce(shares.begin(), shares.end()) / kPlayers, std::ranges::max(shares));
}

void run() {
  const Growing players = growUp();
  for (std::size_t level = 0; level < kLevels.size(); ++level) {
    fmt::print("  at level {} players win against themselves\n", kLevels[level]);
    constexpr std::pair<const char*, Change> kLessons[] = {
        {"the last move", &forgetMove}, {"ten levels", &forgetLevels}, {"a break", &forgetBreak}};
    for (const auto& [what, change] : kLessons) {
      const std::vector<Share> one = sharesOf(learnable(), level, players, change);
      fmt::print("    {:2.0f}% without {} of one kung fu (the lowest: {}, {}, {}), {:2.0f}% without that of all six\n",
                 mean(one), what, one[0].text(), one[1].text(), one[2].text(),
                 mean(sharesOf(learnable(), level, players, change, true)));
      std::fflush(stdout);
    }
    showWithoutSome(players[level]);
    showBest("of the same quality", learnable(), level, players, &changeForAnother<0>);
    std::vector<int> surpassed = learnable();
    std::erase_if(surpassed, [](int id) { return othersFor(id, 2).empty(); });
    showBest("two qualities better", surpassed, level, players, &changeForAnother<2>);
  }
}

const Register growth{"growth", &run, Register::OnlyNamed};

}  // namespace

}  // namespace kx::bench
