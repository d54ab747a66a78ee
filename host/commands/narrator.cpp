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

#include <set>

namespace kx::host {

using namespace egame;
using fmt::terminal_color;

static terminal_color colourOf(ObjType idx) {
  return idx == ObjType::Attker ? terminal_color::cyan : terminal_color::magenta;
}

/// How kung fu of a kind is told.
struct Style {
  std::string use;
  std::vector<std::string> hits;
};

static Style styleOf(const settings::KongfuRow* kongfu) {
  if (kongfu == nullptr) return {tr("欺身抢攻"), {tr("扑面打中"), tr("合身撞中"), tr("趁隙打中")}};
  switch (kongfu->attrType) {
    case KongfuAttrType::Hand: return {tr("使出"), {tr("当胸击中"), tr("迎面打中"), tr("反手击中")}};
    case KongfuAttrType::Knife: return {tr("使出"), {tr("一刀劈中"), tr("刀锋扫过"), tr("反手砍中")}};
    case KongfuAttrType::Sword: return {tr("使出"), {tr("一剑刺中"), tr("剑尖点中"), tr("剑光扫过")}};
    case KongfuAttrType::Qimen: return {tr("使出"), {tr("兜头砸中"), tr("横扫打中"), tr("斜刺里戳中")}};
    case KongfuAttrType::Power: return {tr("运起"), {}};
    default: return {tr("施展"), {}};
  }
}

/// What a skill does to the fighter that carries it. The table speaks for the one who used it.
static std::string descOf(const settings::SkillRow& skill, int lv) {
  std::string desc = common_fun::getSkillDesc(skill.id, lv, true);
  const std::string opponent = tr("对手");
  if (skill.target == TargetType::Enemy && desc.starts_with(opponent)) desc.erase(0, opponent.size());
  return desc;
}

constexpr std::string_view kMargin = "         ";

namespace {

class Narrator {
 public:
  Narrator(const fight::FightReport& report, const Names& names, bool isColoured)
      : mReport(report), mReplay(report), mNames(names), mIsColoured(isColoured) {}

  std::string tell(bool isWin);

 private:
  void open();
  void tell(const fight::RoundReport& round);
  void action(ObjType actor, const fight::RoundReport& round);
  void strikes(ObjType attacker, std::string opening, const Style& style, const fight::AttackEntries& entries);
  void effects(const std::optional<fight::SkillRecords>& records);
  void effect(const fight::SkillEffectRecord& record);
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
  const std::string& oneOf(const std::vector<std::string>& phrases) {
    return phrases.at(mSaid++ % std::max<std::size_t>(phrases.size(), 1));
  }

  const fight::FightReport& mReport;
  Replay mReplay;
  const Names& mNames;
  bool mIsColoured;

  std::string mStory;
  std::string mMargin;            // of the next line: the time, where a round begins
  int mRoom = 0;                  // for remarks on this line
  std::optional<ObjType> mAbout;  // whom the last of them is about
  std::size_t mSaid = 0;          // phrases, so that the next is another
  std::set<int> mRunning;         // lasting effects
  std::set<int> mExplained;       // skills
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
  mStory += '\n';
  mMargin = painted(tr("%5.1f秒  ", round.ready.time / 1000), terminal_color::bright_black);
  effects(round.beforeSkill);
  effects(round.continueSkill);
  if (round.action)
    action(round.ready.idx.value(), round);
  else if (round.ready.objs && !round.ready.objs->front().value)
    line(tr("双方都动弹不得。"));
  effects(round.clearSkill);
  mReplay.play(round);
  bars();
}

void Narrator::action(ObjType actor, const fight::RoundReport& round) {
  const auto& [mp, kongfuId, actionId, attk] = *round.action;
  const settings::KongfuRow* kongfu = kongfuId ? &settings::Kongfu[*kongfuId] : nullptr;
  const Style style = styleOf(kongfu);
  std::string opening = name(actor) + style.use;
  if (kongfu != nullptr) opening += kongfu->name;
  if (actionId)
    if (const std::string& move = settings::Action[*actionId].name; utf8Length(move) > 1) opening += "「" + move + "」";
  strikes(actor, opening, style, attk);
  if (const auto& back = round.attkBack)
    strikes(back->idx, tr("%s以【%s】反击", name(back->idx), settings::Skill[back->typeId].name.shown), style, back->attk);
}

void Narrator::strikes(ObjType attacker, std::string opening, const Style& style, const fight::AttackEntries& entries) {
  const std::string target = name(otherSide(attacker));
  for (const fight::AttackEntry& entry : entries) {
    if (entry.sign.has(FightValType::Dodge)) {
      opening += "，" + target + oneOf({tr("侧身避过"), tr("纵身跃开"), tr("矮身让过")});
    } else if (entry.damage) {
      opening += "，" + oneOf(style.hits) + target + "，";
      if (entry.sign.has(FightValType::Crit)) opening += tr("暴击！");
      opening += tr("伤 %s", painted(fmt::format("{:.0f}", -*entry.damage), terminal_color::red));
    }
    line(opening + "。");
    effects(entry.onceSkill);
    effects(entry.doSkill);
    opening = name(attacker) + tr("连击");
  }
}

void Narrator::effects(const std::optional<fight::SkillRecords>& records) {
  if (records)
    for (const fight::SkillEffectRecord& record : *records) effect(record);
}

/// Tells what can be seen of an effect. Passed over is that one goes on or has its share in a hit, and that those of buffs
/// start again in every round.
void Narrator::effect(const fight::SkillEffectRecord& record) {
  const settings::SkillRow& skill = settings::Skill[record.typeId];
  std::vector<std::string> seen;
  if (record.actionType == SkillState::Start) {
    const bool isNew = mRunning.insert(record.id).second;
    if (mExplained.insert(skill.id).second) seen.push_back(descOf(skill, record.lv.value_or(0)));
    if (isNew)
      seen.push_back(tr("持续 %d 回合", record.rounds.value_or(0)));
    else if (!record.buffEffect)
      seen.push_back(tr("续 %d 回合", record.rounds.value_or(0)));
  }
  if (record.actionType == SkillState::Stop && mRunning.erase(record.id) != 0) seen.push_back(tr("消散"));
  if (record.actionType == SkillState::Immuno) seen.push_back(tr("免疫"));
  const auto changes = [&](const platform::AttrChanges& made, const std::string& whose) {
    for (const auto& [attr, amount] : made) {
      if (amount == 0) continue;
      if (attr == PlayerFightAttr::Hp) seen.push_back(whose + tr("气血 %+.0f", amount));
      if (attr == PlayerFightAttr::Mp) seen.push_back(whose + tr("内力 %+.0f", amount));
      if (attr == PlayerFightAttr::AttkValue)
        seen.push_back(whose + tr("聚气 %+.0f%%", amount * 100 / global::Fight::MaxAttkValue));
    }
  };
  changes(record.changeAttr, "");
  changes(record.changeAttrElse, nameOf(otherSide(record.idx)));
  // A seal is reported again only where it keeps a kung fu from use.
  if (!record.actionType && settings::isTold<settings::SealParams>(skill.scriptId)) seen.push_back(tr("武学被封"));
  if (!seen.empty()) remark(record.idx, fmt::format("【{}】{}", skill.name.shown, fmt::join(seen, "，")));
}

void Narrator::close(bool isWin) {
  const ObjType winner = isWin ? ObjType::Attker : ObjType::Defer;
  const ObjType loser = otherSide(winner);
  const settings::NpcRow* npc =
      mReport.defInfo.type == FightObjType::Npc ? settings::Npc.find(mReport.defInfo.id.value_or(0)) : nullptr;
  if (mReplay.side(loser).hp > 0)
    line(tr("久战不决，%s胜出。", name(winner)));
  else if (isWin && npc != nullptr && !npc->end.empty())
    line(name(loser) + npc->end.shown);
  else
    line(tr("%s不支倒地，%s胜！", name(loser), name(winner)));
  mStory += '\n';
}

// How it looks

void Narrator::line(std::string_view text) {
  if (!mStory.empty()) mStory += '\n';
  mStory += mMargin;
  mStory += text;
  mMargin = kMargin;
  mRoom = 0;
}

/// Remarks share a line as long as they fit. The name stands before the first of several.
void Narrator::remark(ObjType about, std::string text) {
  if (columnsOf(nameOf(about) + text) + 2 > mRoom) {
    line("");
    mRoom = kWidth - columnsOf(kMargin) + 2;
    mAbout.reset();
  } else {
    mStory += "  ";
  }
  if (std::exchange(mAbout, about) != about) text.insert(0, nameOf(about));
  mStory += painted(text, colourOf(about));
  mRoom -= columnsOf(text) + 2;
}

void Narrator::bars() {
  std::string text;
  for (const ObjType idx : {ObjType::Attker, ObjType::Defer}) {
    const Replay::Side& side = mReplay.side(idx);
    const auto colour = side.hp * 2 > side.maxHp   ? terminal_color::green
                        : side.hp * 5 > side.maxHp ? terminal_color::yellow
                                                   : terminal_color::red;
    text += fmt::format("{:<12.6} {}{}", nameOf(idx), bar(side.hp, side.maxHp, 10, colour),
                        bar(side.mp, side.maxMp, 5, terminal_color::blue));
  }
  line(text.substr(0, text.find_last_not_of(' ') + 1));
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
