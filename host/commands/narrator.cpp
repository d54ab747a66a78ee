#include "host/commands/narrator.hpp"

#include "base/text.hpp"
#include "common_fun/skill_desc.hpp"
#include "global/Fight.hpp"
#include "host/client/replay.hpp"
#include "host/commands/phrases.hpp"
#include "host/commands/terminal.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/Skill.hpp"

#include <fmt/color.h>

#include <map>
#include <set>

namespace kx::host {

using namespace egame;
using fmt::terminal_color;

static terminal_color colourOf(ObjType idx) {
  return idx == ObjType::Attker ? terminal_color::cyan : terminal_color::magenta;
}

/// The description of a skill's effect on the affected fighter. The table's text is written from the user's view, so an
/// initial "opponent" is removed.
static std::string descOf(const settings::SkillRow& skill, int lv) {
  std::string desc = common_fun::getSkillDesc(skill.id, lv, true);
  const std::string opponent = tr("对手");
  if (skill.target == TargetType::Enemy && desc.starts_with(opponent)) desc.erase(0, opponent.size());
  std::erase(desc, ' ');  // some rows have spaces around numbers
  return desc;
}

/// Used to recognise a description that differs from an earlier one only in its numbers.
static std::string withoutFigures(std::string desc) {
  std::erase_if(desc, [](char c) { return c == '.' || ('0' <= c && c <= '9'); });
  return desc;
}

/// "「铁花四溅」", or an empty text for a move without a name.
static std::string moveOf(int actionId) {
  std::string move = settings::Action[actionId].name;
  std::erase(move, ' ');
  return move.empty() || move == tr("无") ? "" : "「" + move + "」";
}

constexpr std::string_view kMargin = "         ";

namespace {

class Narrator {
 public:
  Narrator(const fight::FightReport& report, const Names& names, bool isColoured)
      : mReport(report), mReplay(report), mNames(names), mIsColoured(isColoured), mPhrases(report.defInfo) {}

  std::string tell(bool isWin);

 private:
  void open();
  void tell(const fight::RoundReport& round);
  void beginExchange();
  void endExchange();
  void tellWaiting(bool isOver);
  void action(ObjType actor, const fight::RoundReport& round);
  void strikes(ObjType attacker, std::string opening, const settings::KongfuRow* kongfu,
               const fight::AttackEntries& entries);
  std::string takeBackCast();
  void sentence(const std::string& text);
  std::string lossOf(ObjType target, const fight::AttackEntry& hit) const;
  std::string priceOf(const fight::AttackEntry& entry) const;
  void effects(const std::optional<fight::SkillRecords>& records);
  void effect(const fight::SkillEffectRecord& record);
  void changes(const platform::AttrChanges& made, const std::string& whose, bool isFirst,
               std::vector<std::string>& seen) const;
  void wound(const fight::SkillEffectRecord& record);
  void count(const fight::SkillEffectRecord& record, bool goesOn);
  void close(bool isWin);

  void line(std::string_view text);
  void remark(ObjType about, const std::string& skill, const std::string& seen);
  void bars();
  std::string bar(double value, double max, int cells, terminal_color colour) const;
  const std::string& nameOf(ObjType idx) const { return mNames.at(code(idx) - 1); }
  std::string name(ObjType idx) const { return painted(nameOf(idx), colourOf(idx)); }
  std::string painted(std::string_view text, terminal_color colour) const {
    return fmt::format(mIsColoured ? fmt::fg(colour) : fmt::text_style(), "{}", text);
  }

  const fight::FightReport& mReport;
  Replay mReplay;
  const Names& mNames;
  bool mIsColoured;
  Phrases mPhrases;

  std::string mStory;
  std::string mMargin;            // of the next line: spaces, or the time at the start of a round
  bool mIsFull = false;           // no remarks can be added to the last line
  std::optional<ObjType> mAbout;  // the fighter of the last remark
  std::string mSkill;             // and the skill

  std::optional<ObjType> mActor;  // of the last round
  double mTime = 0;               // of the last round
  bool mGoesOn = false;           // the same fighter acts again at the same time
  /// A sentence that contains only a cast. It can be merged with the next sentence.
  struct Cast {
    std::size_t at;  // its position in the story
    std::string margin;
    std::string next;   // the beginning of the merged sentence
    std::size_t begun;  // the size of the part of `next` that is about casts
  };
  std::optional<Cast> mCast;  // if it is the last sentence
  std::size_t mBegun = 0;     // the size of the part of the next sentence that is about casts

  /// The actions of one side and the reaction of the other.
  struct Exchange {
    std::size_t at = 0;  // its position in the story
    int moves = 0;
    bool isAnswered = false;
    bool isNew = false;  // it contains something that hasn't been told yet
  };
  std::optional<Exchange> mExchange;
  /// The last exchange without anything new, and the number of moves in those skipped before it.
  struct Waiting {
    std::string told{};
    int moves = 0;
    int passed = 0;
  };
  Waiting mWaiting;

  // What has already been told
  using Named = std::set<std::pair<ObjType, std::string>>;  // a side, and a skill's name
  std::set<std::tuple<ObjType, int, int>> mMoves;           // by side, kung fu and move; a cast counts once
  std::set<std::string> mExplained;                         // skills with their descriptions
  Named mCaused, mImmune;
  std::set<int> mRunning;  // lasting effects

  /// The total effect of a skill on a fighter's HP.
  struct Toll {
    int times = 0;
    double hp = 0;
  };
  std::map<std::pair<ObjType, std::string>, Toll> mTolls;  // by the name of the skill
};

std::string Narrator::tell(bool isWin) {
  open();
  for (const fight::RoundReport& round : mReport.fightInfo) tell(round);
  close(isWin);
  return std::move(mStory);
}

void Narrator::open() {
  line(tr("%s 对 %s  （长条是气血，短条是内力；运功不耽误出手）", name(ObjType::Attker), name(ObjType::Defer)));
  bars();
}

void Narrator::tell(const fight::RoundReport& round) {
  constexpr int kMaxMoves = 6;  // limits an exchange if one side is much faster
  const auto& [time, actor, objs] = round.ready;
  const bool isSameSide = actor == mActor;
  mGoesOn = mExchange && isSameSide && time == mTime;
  if (mExchange && !mGoesOn && (mExchange->moves >= kMaxMoves || (mExchange->isAnswered && !isSameSide))) endExchange();
  if (!mExchange) beginExchange();
  mExchange->isAnswered |= mExchange->moves > 0 && !isSameSide;
  ++mExchange->moves;
  mActor = actor;
  mTime = time;
  mMargin = mGoesOn ? kMargin : painted(tr("%5.1f秒  ", time / 1000), terminal_color::bright_black);
  mIsFull = true;

  effects(round.beforeSkill);
  if (round.continueSkill)
    for (const fight::SkillEffectRecord& record : *round.continueSkill) {
      count(record, true);
      if (!round.action) wound(record);  // it ended the battle
    }
  if (round.action)
    action(actor.value(), round);
  else if (objs && !objs->front().value)
    line(tr("双方都动弹不得。"));
  if (round.clearSkill)
    for (const fight::SkillEffectRecord& record : *round.clearSkill) mRunning.erase(record.id);
  mReplay.play(round);
}

void Narrator::beginExchange() {
  mExchange = {.at = mStory.size()};
  mStory += '\n';
}

/// An exchange without anything new is held back: it is told only if the battle ends with it.
void Narrator::endExchange() {
  bars();
  const Exchange exchange = *std::exchange(mExchange, {});
  std::string told = mStory.substr(exchange.at);
  mStory.resize(exchange.at);
  if (exchange.isNew) {
    tellWaiting(false);
    mStory += told;
  } else {
    mWaiting = {std::move(told), exchange.moves, mWaiting.passed + mWaiting.moves};
  }
}

/// Sums up the exchanges that were held back in one line. At the end of the battle, the last one is told in full.
void Narrator::tellWaiting(bool isOver) {
  auto [told, moves, passed] = std::exchange(mWaiting, {});
  if (!isOver) {
    passed += moves;
    told.clear();
  }
  if (passed > 0) mStory += fmt::format("\n\n{}{}", kMargin, tr("这样又过了 %d 招。", passed));
  mStory += told;
}

void Narrator::action(ObjType actor, const fight::RoundReport& round) {
  const auto& [mp, kongfuId, actionId, attk] = *round.action;
  const settings::KongfuRow* kongfu = kongfuId ? &settings::Kongfu[*kongfuId] : nullptr;
  const bool isCast = kongfu != nullptr && !egame::strikes(kongfu->attrType);
  const bool isNew = mMoves.emplace(actor, kongfuId.value_or(0), isCast ? 0 : actionId.value_or(0)).second;
  mExchange->isNew |= isNew;

  const std::string beginning = !mGoesOn ? name(actor) : mCast ? takeBackCast() : "";
  const std::size_t begun = mBegun;
  std::string opening = !beginning.empty() ? beginning : isCast ? tr("又") : tr("接着");
  if (begun > 0 && !isCast) opening += tr("再");
  opening += mPhrases.attack(actor, kongfu, opening != name(actor));
  if (kongfu != nullptr) opening += kongfu->name;
  if (actionId) opening += moveOf(*actionId);
  strikes(actor, opening, kongfu, attk);
  if (mCast && !isNew) {
    mCast->next = beginning;
    mCast->begun = begun;
  }
  if (const auto& back = round.attkBack)
    strikes(back->idx, tr("%s以【%s】反击", name(back->idx), settings::Skill[back->typeId].name.shown), kongfu,
            back->attk);
}

/// Removes the last sentence, a cast without visible effect, and returns the beginning of the sentence that replaces
/// it.
std::string Narrator::takeBackCast() {
  mStory.resize(mCast->at);
  mMargin = mCast->margin;
  mBegun = mCast->begun;
  return std::exchange(mCast, {})->next;
}

/// Adds a sentence. If it is too long for a line, it breaks after the casts.
void Narrator::sentence(const std::string& text) {
  const std::size_t begun = std::exchange(mBegun, 0);
  const bool isLong = columnsOf(kMargin) + columnsOf(text) > kWidth;
  if (isLong && begun > 0) line(text.substr(0, begun));
  line(isLong ? text.substr(begun) : text);
}

void Narrator::strikes(ObjType attacker, std::string opening, const settings::KongfuRow* kongfu,
                       const fight::AttackEntries& entries) {
  for (const fight::AttackEntry& entry : entries) {
    const bool isMissed = entry.sign.has(FightValType::Dodge);
    const ObjType target = otherSide(attacker);
    if (isMissed)
      opening += "，" + name(target) + mPhrases.dodge(target);
    else if (entry.damage)
      opening += "，" + mPhrases.hit(attacker, kongfu) + name(target) + "，" + lossOf(target, entry);
    else if (entry.beforeDie)
      opening += "，" + priceOf(entry);
    const bool isCast = !isMissed && !entry.damage;
    Cast cast{mStory.size(), mMargin, opening + "，", opening.size() + std::string_view("，").size()};
    sentence(opening + "。");
    if (isCast) mCast = std::move(cast);
    mAbout = isCast ? attacker : target;
    effects(entry.onceSkill);
    effects(entry.doSkill);
    opening = name(attacker) + tr("连击");
  }
}

/// "暴击！伤 150", or "气血 -150" for an opponent whom nobody wants to hurt.
std::string Narrator::lossOf(ObjType target, const fight::AttackEntry& hit) const {
  const bool isSpared = mPhrases.isSpared(target);
  const std::string lost = painted(fmt::format("{}{:.0f}", isSpared ? "-" : "", -*hit.damage), terminal_color::red);
  if (isSpared) return tr("气血 %s", lost);
  return (hit.sign.has(FightValType::Crit) ? tr("暴击！") : "") + tr("伤 %s", lost);
}

/// "气血 -150", the last HP of a fighter whom paying the MP has felled.
std::string Narrator::priceOf(const fight::AttackEntry& entry) const {
  double hp = 0;
  for (const fight::SkillEffectRecord& record : entry.onceSkill.value())
    for (const auto& [attr, amount] : record.changeAttr)
      if (attr == PlayerFightAttr::Hp) hp += amount;
  return tr("气血 %s", painted(fmt::format("{:+.0f}", hp), terminal_color::red));
}

void Narrator::effects(const std::optional<fight::SkillRecords>& records) {
  if (records)
    for (const fight::SkillEffectRecord& record : *records) effect(record);
}

/// Tells the visible changes of an effect, with the skill's description the first time. Not told are effects that
/// continue, expire or are part of a hit, and those of buffs, which restart in every round.
void Narrator::effect(const fight::SkillEffectRecord& record) {
  const settings::SkillRow& skill = settings::Skill[record.typeId];
  const bool isHarm = skill.target == TargetType::Enemy;
  const bool isNew = record.actionType == SkillState::Start && mRunning.insert(record.id).second;
  const bool goesOn = record.actionType == SkillState::Start || (!record.actionType && mRunning.contains(record.id));
  count(record, goesOn);
  const bool isSealed = skill.state == SkillEffectState::Stop;  // which tells why he doesn't act
  if (isHarm && !isSealed && mPhrases.isSpared(record.idx)) return;
  std::vector<std::string> seen;
  std::string desc = isNew ? descOf(skill, record.lv.value_or(0)) : "";
  if (!desc.empty() && mExplained.insert(skill.name.shown + withoutFigures(desc)).second) {
    seen.push_back(std::move(desc));
    mExchange->isNew = true;
  }
  if (record.actionType == SkillState::Stop && mRunning.erase(record.id) != 0) seen.push_back(tr("消散"));
  // Nobody can be sealed before his first action. That isn't an immunity worth telling.
  const bool hasActed = std::ranges::any_of(mMoves, [&](const auto& move) { return std::get<0>(move) == record.idx; });
  if (record.actionType == SkillState::Immuno && hasActed && mImmune.emplace(record.idx, skill.name).second)
    seen.push_back(tr("免疫"));
  if (!goesOn) {
    const bool isFirst = mCaused.emplace(record.idx, skill.name).second;
    changes(record.changeAttr, "", isFirst, seen);
    changes(record.changeAttrElse, nameOf(otherSide(record.idx)), isFirst, seen);
  }
  if ((isNew && isHarm) || !seen.empty()) remark(record.idx, skill.name, fmt::format("{}", fmt::join(seen, "，")));
}

/// Only losses of HP are told every time, other changes only the first time.
void Narrator::changes(const platform::AttrChanges& made, const std::string& whose, bool isFirst,
                       std::vector<std::string>& seen) const {
  for (const auto& [attr, amount] : made) {
    const double percent = amount * 100 / global::Fight::MaxAttkValue;
    if (attr == PlayerFightAttr::Hp && (amount < 0 || (amount > 0 && isFirst)))
      seen.push_back(whose + tr("气血 %+.0f", amount));
    if (attr == PlayerFightAttr::Mp && amount != 0 && isFirst) seen.push_back(whose + tr("内力 %+.0f", amount));
    if (attr == PlayerFightAttr::AttkValue && std::abs(percent) >= 1 && isFirst)
      seen.push_back(whose + (percent < 100 ? tr("聚气 %+.0f%%", percent) : tr("聚气全满")));
  }
}

/// Tells the HP lost to a lasting effect that ends the battle.
void Narrator::wound(const fight::SkillEffectRecord& record) {
  std::vector<std::string> seen;
  changes(record.changeAttr, "", false, seen);
  if (seen.empty()) return;
  if (mPhrases.isSpared(record.idx))
    line(name(record.idx) + seen.front());
  else
    remark(record.idx, settings::Skill[record.typeId].name, seen.front());
}

/// Adds up bleeding and healing, which are told as totals at the end.
void Narrator::count(const fight::SkillEffectRecord& record, bool goesOn) {
  for (const auto& [attr, amount] : record.changeAttr) {
    if (attr != PlayerFightAttr::Hp || amount == 0 || (amount < 0 && !goesOn)) continue;
    Toll& toll = mTolls[{record.idx, settings::Skill[record.typeId].name}];
    ++toll.times;
    toll.hp += amount;
  }
}

void Narrator::close(bool isWin) {
  if (mExchange) endExchange();
  tellWaiting(true);
  for (const auto& [what, toll] : mTolls) {
    const auto& [idx, skill] = what;
    const bool isSevere = std::abs(toll.hp) * 20 > mReplay.side(idx).maxHp;
    const bool isTold = toll.times == 1 && toll.hp > 0;
    if (!isSevere || isTold) continue;
    remark(idx, skill, (toll.times > 1 ? tr("前后 %d 回，", toll.times) : "") + tr("气血 %+.0f", toll.hp));
  }
  const ObjType winner = isWin ? ObjType::Attker : ObjType::Defer;
  const ObjType loser = otherSide(winner);
  if (mReplay.side(loser).hp > 0)
    line(tr("久战不决，%s胜出。", name(winner)));
  else
    line(name(loser) + mPhrases.end(loser, name(winner)));
  mStory += '\n';
}

// Layout

void Narrator::line(std::string_view text) {
  if (!mStory.empty()) mStory += '\n';
  mStory += mMargin;
  mStory += wrapped(text, columnsOf(kMargin));
  mMargin = kMargin;
  mIsFull = false;
  mAbout.reset();
  mSkill.clear();
  mCast.reset();
}

/// Adds a remark to the current line if it fits. The names of the fighter and the skill aren't repeated in successive
/// remarks.
void Narrator::remark(ObjType about, const std::string& skill, const std::string& seen) {
  const bool goesOn = mAbout == about && mSkill == skill;
  if (goesOn && seen.empty()) return;
  std::string text =
      goesOn ? "，" + seen : fmt::format("  {}【{}】{}", mAbout == about ? "" : nameOf(about), skill, seen);
  const int end = columnsOf(std::string_view(mStory).substr(mStory.rfind('\n') + 1));
  if (mIsFull || end + columnsOf(text) > kWidth) {
    line("");
    text = fmt::format("{}【{}】{}", nameOf(about), skill, seen);
  }
  mAbout = about;
  mSkill = seen.empty() ? "" : skill;
  mCast.reset();
  mStory += painted(wrapped(text, columnsOf(kMargin)), colourOf(about));
}

void Narrator::bars() {
  mMargin = kMargin;
  std::string text;
  for (const ObjType idx : {ObjType::Attker, ObjType::Defer}) {
    const Replay::Side& side = mReplay.side(idx);
    const auto colour = side.hp * 2 > side.maxHp   ? terminal_color::green
                        : side.hp * 5 > side.maxHp ? terminal_color::yellow
                                                   : terminal_color::red;
    text += fmt::format("{}{}   ", bar(side.hp, side.maxHp, 10, colour),
                        bar(side.mp, side.maxMp, 5, terminal_color::blue));
  }
  line(text.substr(0, text.find_last_not_of(' ') + 1));
  mIsFull = true;
}

std::string Narrator::bar(double value, double max, int cells, terminal_color colour) const {
  std::string text;
  for (int cell = 0; cell < cells; ++cell) text += cell * max < value * cells ? "█" : "░";
  return painted(text, colour) + fmt::format(" {:<6.0f} ", std::max(value, 0.0));
}

}  // namespace

std::string narration(const fight::FightReport& report, bool isWin, const Names& names, bool isColoured) {
  return Narrator(report, names, isColoured).tell(isWin);
}

void narrate(const fight::FightReport& report, bool isWin, const Names& names, std::FILE* out) {
  fmt::print(out, "{}", narration(report, isWin, names, showsColour(out)));
}

}  // namespace kx::host
