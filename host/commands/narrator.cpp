#include "host/commands/narrator.hpp"

#include "base/text.hpp"
#include "common_fun/skill_desc.hpp"
#include "global/Fight.hpp"
#include "host/client/replay.hpp"
#include "host/commands/terminal.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Host/Npc.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/Skill.hpp"
#include "settings/Kongfu/params.hpp"

#include <fmt/color.h>

#include <map>
#include <set>

namespace kx::host {

using namespace egame;
using fmt::terminal_color;

static terminal_color colourOf(ObjType idx) {
  return idx == ObjType::Attker ? terminal_color::cyan : terminal_color::magenta;
}

/// How kung fu of a kind is told.
struct Style {
  std::vector<std::string> uses;
  std::vector<std::string> hits;
};

struct Words {
  std::map<KongfuAttrType, Style> kongfu{
      {KongfuAttrType::Hand,
       {{tr("使出"), tr("打出"), tr("一翻手，使出")},
        {tr("当胸击中"), tr("迎面打中"), tr("反手击中"), tr("侧身切中"), tr("贴身撞中"), tr("抢前一步按中"),
         tr("顺势推中")}}},
      {KongfuAttrType::Knife,
       {{tr("使出"), tr("劈出"), tr("刀一横，使出")},
        {tr("一刀劈中"), tr("刀锋扫过"), tr("反手砍中"), tr("刀背拍中"), tr("拖刀划中"), tr("斜肩带中"),
         tr("刀尖挑中")}}},
      {KongfuAttrType::Sword,
       {{tr("使出"), tr("提剑使出"), tr("剑尖一抖，使出")},
        {tr("一剑刺中"), tr("剑尖点中"), tr("剑光扫过"), tr("回身刺中"), tr("剑脊拍中"), tr("斜斜削中"),
         tr("隔着半步点中")}}},
      {KongfuAttrType::Qimen,
       {{tr("使出"), tr("抡起"), tr("换了只手，使出")},
        {tr("兜头砸中"), tr("横扫打中"), tr("斜刺里戳中"), tr("拦腰扫中"), tr("从底下撩中"), tr("绕到背后敲中"),
         tr("劈面抽中")}}},
      {KongfuAttrType::Power, {{tr("运起"), tr("沉住气，运起"), tr("默默运起")}, {}}},
  };
  Style others{{tr("施展"), tr("脚下一变，施展"), tr("忽然施展")}, {}};
  Style none{{tr("欺身抢攻"), tr("抡拳就打"), tr("一步抢上"), tr("埋头冲来"), tr("甩手就打")},
             {tr("扑面打中"), tr("合身撞中"), tr("趁隙打中"), tr("拿肩膀顶中"), tr("一脚踢中"), tr("胡乱打中"),
              tr("拿胳膊肘撞中")}};
  std::vector<std::string> dodges{
      tr("侧身避过"), tr("纵身跃开"), tr("矮身让过"),     tr("往后一仰避开"), tr("退了半步，刚好够不着"), tr("转了半圈让开"),
      tr("一低头躲开"), tr("斜跨一步闪开"), tr("早一步让开"), tr("贴着边滑开"),   tr("晃了晃，人已经不在那儿")};
  std::vector<std::string> ends{
      tr("坐到地上，先喘口气。"), tr("两手一摊，认了。"),         tr("退开五步，不打了。"),   tr("晃了两晃，还是倒了。"),
      tr("仰面躺倒，不肯起来。"), tr("想放句狠话，没想起来。"),   tr("扶着膝盖，说不出话来。"), tr("手还举着，人已经躺下了。"),
      tr("拱拱手，算是输了。"),   tr("摆开架势，架势先散了。"),   tr("一跤坐倒，数了数哪儿疼。")};
};

/// What a skill does to the fighter that carries it. The table speaks for the one who used it.
static std::string descOf(const settings::SkillRow& skill, int lv) {
  std::string desc = common_fun::getSkillDesc(skill.id, lv, true);
  const std::string opponent = tr("对手");
  if (skill.target == TargetType::Enemy && desc.starts_with(opponent)) desc.erase(0, opponent.size());
  return desc;
}

/// "「铁花四溅」", or nothing for a move without a name.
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
      : mReport(report), mReplay(report), mNames(names), mIsColoured(isColoured) {
    const fight::ObjInfo& opponent = report.defInfo;
    if (opponent.type == FightObjType::Npc) mNpc = settings::Npc.find(opponent.id.value_or(0));
  }

  std::string tell(bool isWin);

 private:
  void open();
  void tell(const fight::RoundReport& round);
  void begin();
  void end();
  void pass(bool isOver);
  void action(ObjType actor, const fight::RoundReport& round);
  void strikes(ObjType attacker, std::string opening, const Style& style, const fight::AttackEntries& entries);
  std::string hit(ObjType attacker, const Style& style, const fight::AttackEntry& entry);
  void effects(const std::optional<fight::SkillRecords>& records);
  void effect(const fight::SkillEffectRecord& record);
  void changes(const platform::AttrChanges& made, const std::string& whose, bool isFirst,
               std::vector<std::string>& seen) const;
  void count(const fight::SkillEffectRecord& record);
  void close(bool isWin);

  void line(std::string_view text);
  void remark(ObjType about, std::string text);
  void bars();
  std::string bar(double value, double max, int cells, terminal_color colour) const;
  const std::string& nameOf(ObjType idx) const { return mNames.at(code(idx) - 1); }
  std::string name(ObjType idx) const { return painted(nameOf(idx), colourOf(idx)); }
  std::string painted(std::string_view text, terminal_color colour) const {
    return fmt::format(mIsColoured ? fmt::fg(colour) : fmt::text_style(), "{}", text);
  }

  const Style& styleOf(const settings::KongfuRow* kongfu) const;
  /// The words that an opponent of the story has of his own, if he has any.
  template <class List>
  const List* own(ObjType idx, List settings::NpcManner::*words) const {
    const bool hasSome = idx == ObjType::Defer && mNpc != nullptr && !(mNpc->manner.*words).empty();
    return hasSome ? &(mNpc->manner.*words) : nullptr;
  }
  bool isSpared(ObjType idx) const { return own(idx, &settings::NpcManner::struck) != nullptr; }
  /// Each list in its order. Another opponent begins at another place.
  template <class Phrase>
  const std::string& oneOf(const std::vector<Phrase>& phrases) {
    const std::size_t said = mSaid.try_emplace(&phrases, mNpc == nullptr ? 0 : mNpc->id).first->second++;
    return phrases[said % phrases.size()];
  }
  const std::string& oneOf(const std::vector<Text>* own, const std::vector<std::string>& usual) {
    return own != nullptr ? oneOf(*own) : oneOf(usual);
  }

  const fight::FightReport& mReport;
  Replay mReplay;
  const Names& mNames;
  bool mIsColoured;
  const settings::NpcRow* mNpc = nullptr;
  const Words mWords;

  std::string mStory;
  std::string mMargin;             // of the next line: the time, where a round begins
  bool mIsFull = false;            // the last line takes no remarks
  std::optional<ObjType> mAbout;   // whom the last words were about
  std::optional<ObjType> mOpener;  // who began this exchange; it ends with the answer
  std::map<const void*, std::size_t> mSaid;  // by list of phrases
  std::set<int> mRunning;          // lasting effects
  std::set<std::string> mExplained{""};  // what skills do
  std::set<std::pair<ObjType, int>> mCaused;       // skills that have changed something at once, by side
  std::set<std::tuple<ObjType, int, int>> mShown;  // moves of each side

  /// What both sides do in turn.
  struct Exchange {
    std::size_t at = 0;  // in the story
    int moves = 0;
    bool isNew = false;  // it shows something
  };
  Exchange mExchange;
  struct Waiting {
    std::string told{};
    int moves = 0;
  };
  Waiting mWaiting;
  int mPassed = 0;  // moves before it that won't be told

  /// What a skill has done to a fighter in all rounds.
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
  line(tr("%s 对 %s  （长条是气血，短条是内力）", name(ObjType::Attker), name(ObjType::Defer)));
  bars();
}

void Narrator::tell(const fight::RoundReport& round) {
  if (!mOpener) begin();
  ++mExchange.moves;
  mMargin = painted(tr("%5.1f秒  ", round.ready.time / 1000), terminal_color::bright_black);
  mIsFull = true;
  effects(round.beforeSkill);
  if (round.continueSkill)
    for (const fight::SkillEffectRecord& record : *round.continueSkill) {
      count(record);
      if (!round.action) effect(record);  // the last one
    }
  if (round.action)
    action(round.ready.idx.value(), round);
  else if (round.ready.objs && !round.ready.objs->front().value)
    line(tr("双方都动弹不得。"));
  if (round.clearSkill)
    for (const fight::SkillEffectRecord& record : *round.clearSkill) mRunning.erase(record.id);
  mReplay.play(round);
  if (!mOpener) mOpener = round.ready.idx;
  if (mOpener == round.ready.idx) return;
  end();
}

void Narrator::begin() {
  mExchange = {.at = mStory.size()};
  mStory += '\n';
}

/// An exchange that shows nothing new waits, in case others like it follow.
void Narrator::end() {
  bars();
  mOpener.reset();
  std::string told = mStory.substr(mExchange.at);
  mStory.resize(mExchange.at);
  if (mExchange.isNew) {
    pass(false);
    mStory += told;
  } else {
    mPassed += std::exchange(mWaiting, {std::move(told), mExchange.moves}).moves;
  }
}

/// Several of them pass in a line, but for the last of a battle.
void Narrator::pass(bool isOver) {
  auto [told, moves] = std::exchange(mWaiting, {});
  int passed = std::exchange(mPassed, 0);
  if (passed > 0 && !isOver) passed += moves, told.clear();
  if (passed > 0) mStory += fmt::format("\n\n{}{}", kMargin, tr("这样又过了 %d 招。", passed));
  mStory += told;
}

void Narrator::action(ObjType actor, const fight::RoundReport& round) {
  const auto& [mp, kongfuId, actionId, attk] = *round.action;
  const settings::KongfuRow* kongfu = kongfuId ? &settings::Kongfu[*kongfuId] : nullptr;
  const Style& style = styleOf(kongfu);
  std::string opening = name(actor);
  if (kongfu != nullptr)
    opening += oneOf(style.uses) + kongfu->name.shown;
  else
    opening += oneOf(own(actor, &settings::NpcManner::attacks), style.uses);
  if (actionId) opening += moveOf(*actionId);
  mExchange.isNew |= mShown.emplace(actor, kongfuId.value_or(0), actionId.value_or(0)).second;
  strikes(actor, opening, style, attk);
  if (const auto& back = round.attkBack)
    strikes(back->idx, tr("%s以【%s】反击", name(back->idx), settings::Skill[back->typeId].name.shown), style, back->attk);
}

const Style& Narrator::styleOf(const settings::KongfuRow* kongfu) const {
  if (kongfu == nullptr) return mWords.none;
  const auto found = mWords.kongfu.find(kongfu->attrType);
  return found == mWords.kongfu.end() ? mWords.others : found->second;
}

void Narrator::strikes(ObjType attacker, std::string opening, const Style& style, const fight::AttackEntries& entries) {
  for (const fight::AttackEntry& entry : entries) {
    const bool isMissed = entry.sign.has(FightValType::Dodge);
    const ObjType target = otherSide(attacker);
    if (isMissed)
      opening += "，" + name(target) + oneOf(own(target, &settings::NpcManner::dodges), mWords.dodges);
    else if (entry.damage)
      opening += "，" + hit(attacker, style, entry);
    line(opening + "。");
    mAbout = isMissed || entry.damage ? target : attacker;
    effects(entry.onceSkill);
    effects(entry.doSkill);
    opening = name(attacker) + tr("连击");
  }
}

/// "当胸击中街头泼皮，暴击！伤 150". Who is to be spared isn't hurt: he loses strength.
std::string Narrator::hit(ObjType attacker, const Style& style, const fight::AttackEntry& entry) {
  const ObjType target = otherSide(attacker);
  const auto lost = [&](const char* sign) {
    return painted(fmt::format("{}{:.0f}", sign, -*entry.damage), terminal_color::red);
  };
  if (const auto* struck = own(target, &settings::NpcManner::struck))
    return oneOf(*struck) + name(target) + "，" + tr("气血 %s", lost("-"));
  const auto& usual = style.hits.empty() ? mWords.none.hits : style.hits;
  const std::string opening = oneOf(own(attacker, &settings::NpcManner::hits), usual) + name(target) + "，";
  return opening + (entry.sign.has(FightValType::Crit) ? tr("暴击！") : "") + tr("伤 %s", lost(""));
}

void Narrator::effects(const std::optional<fight::SkillRecords>& records) {
  if (records)
    for (const fight::SkillEffectRecord& record : *records) effect(record);
}

/// Tells what can be seen of an effect, and explains it once. Passed over is that one goes on, ends in its time or has its
/// share in a hit, and that those of buffs start again in every round.
void Narrator::effect(const fight::SkillEffectRecord& record) {
  const settings::SkillRow& skill = settings::Skill[record.typeId];
  const bool isHarm = skill.target == TargetType::Enemy;
  const bool isNew = record.actionType == SkillState::Start && mRunning.insert(record.id).second;
  const bool goesOn = record.actionType == SkillState::Start || (!record.actionType && mRunning.contains(record.id));
  if (goesOn) count(record);
  if (isHarm && isSpared(record.idx)) return;
  std::vector<std::string> seen;
  if (std::string desc = isNew ? descOf(skill, record.lv.value_or(0)) : ""; mExplained.insert(desc).second) {
    seen.push_back(std::move(desc));
    seen.push_back(tr("持续 %d 回合", record.rounds.value_or(0)));
    mExchange.isNew = true;
  }
  if (record.actionType == SkillState::Stop && mRunning.erase(record.id) != 0) seen.push_back(tr("消散"));
  if (record.actionType == SkillState::Immuno) seen.push_back(tr("免疫"));
  if (!goesOn) {
    const bool isFirst = mCaused.emplace(record.idx, skill.id).second;
    changes(record.changeAttr, "", isFirst, seen);
    changes(record.changeAttrElse, nameOf(otherSide(record.idx)), isFirst, seen);
  }
  // A seal is reported again only where it keeps a kung fu from use.
  if (!record.actionType && settings::isTold<settings::SealParams>(skill.scriptId)) seen.push_back(tr("武学被封"));
  if ((isNew && isHarm) || !seen.empty())
    remark(record.idx, fmt::format("【{}】{}", skill.name.shown, fmt::join(seen, "，")));
}

/// Of what a skill does again and again, only the wounds are told each time.
void Narrator::changes(const platform::AttrChanges& made, const std::string& whose, bool isFirst,
                       std::vector<std::string>& seen) const {
  for (const auto& [attr, amount] : made) {
    const double percent = amount * 100 / global::Fight::MaxAttkValue;
    if (attr == PlayerFightAttr::Hp && amount != 0) seen.push_back(whose + tr("气血 %+.0f", amount));
    if (attr == PlayerFightAttr::Mp && amount != 0 && isFirst) seen.push_back(whose + tr("内力 %+.0f", amount));
    if (attr == PlayerFightAttr::AttkValue && std::abs(percent) >= 1 && isFirst)
      seen.push_back(whose + tr("聚气 %+.0f%%", percent));
  }
}

/// What bleeds in every round is told at the end, all of it together.
void Narrator::count(const fight::SkillEffectRecord& record) {
  for (const auto& [attr, amount] : record.changeAttr) {
    if (attr != PlayerFightAttr::Hp || amount == 0) continue;
    Toll& toll = mTolls[{record.idx, settings::Skill[record.typeId].name}];
    ++toll.times;
    toll.hp += amount;
  }
}

void Narrator::close(bool isWin) {
  if (mOpener) end();
  pass(true);
  for (const auto& [what, toll] : mTolls) {
    const auto& [idx, skill] = what;
    if (toll.times > 1 && !isSpared(idx)) remark(idx, tr("【%s】前后 %d 回，气血 %+.0f", skill, toll.times, toll.hp));
  }
  const ObjType winner = isWin ? ObjType::Attker : ObjType::Defer;
  const ObjType loser = otherSide(winner);
  if (mReplay.side(loser).hp > 0)
    line(tr("久战不决，%s胜出。", name(winner)));
  else if (isWin && mNpc != nullptr && !mNpc->end.empty())
    line(name(loser) + mNpc->end.shown);
  else
    line(name(loser) + oneOf(mWords.ends) + tr("%s胜！", name(winner)));
  mStory += '\n';
}

// How it looks

void Narrator::line(std::string_view text) {
  if (!mStory.empty()) mStory += '\n';
  mStory += mMargin;
  mStory += wrapped(text, columnsOf(kMargin), Whole::Clause);
  mMargin = kMargin;
  mIsFull = false;
  mAbout.reset();
}

/// Remarks share a line as long as they fit. The name stands before the first of several.
void Narrator::remark(ObjType about, std::string text) {
  const int end = columnsOf(std::string_view(mStory).substr(mStory.rfind('\n') + 1));
  if (mIsFull || end + 2 + columnsOf((mAbout == about ? "" : nameOf(about)) + text) > kWidth)
    line("");
  else
    mStory += "  ";
  if (std::exchange(mAbout, about) != about) text.insert(0, nameOf(about));
  mStory += painted(wrapped(text, columnsOf(kMargin), Whole::Clause), colourOf(about));
}

void Narrator::bars() {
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
