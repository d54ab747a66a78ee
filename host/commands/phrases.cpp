/*
 * Supplies the wording of a battle: attack verbs, hits, dodges and the loser's last line. A
 * request usually picks a list, either the opponent's own from the Npc table or a general one, and
 * takes its next phrase. The counters for the lists live in the object, so the wording depends on
 * the opponent and the order of calls, not on chance.
 */
#include "host/commands/phrases.hpp"

#include "host/client/replay.hpp"

namespace kx::host {

using namespace egame;
using settings::NpcManner;

// Power, Fly and Else have no hits, so `hit` falls back on those for fighting without kung fu. The
// first of the uses must also read well in mid-sentence, since `attack` takes it there.
static std::map<KongfuAttrType, Style> kongfuStyles() {
  return {
      {KongfuAttrType::Hand,
       {{tr("使出"), tr("打出"), tr("一翻手，使出"), tr("抬手就是"), tr("沉下肩，使出")},
        {tr("当胸击中"), tr("迎面打中"), tr("反手击中"), tr("侧身切中"), tr("贴身撞中"), tr("抢前一步按中"),
         tr("顺势推中")}}},
      {KongfuAttrType::Knife,
       {{tr("使出"), tr("劈出"), tr("刀一横，使出"), tr("迎面就是"), tr("刀往下一沉，使出")},
        {tr("一刀劈中"), tr("刀锋扫过"), tr("反手砍中"), tr("刀背拍中"), tr("拖刀划中"), tr("斜肩带中"),
         tr("刀尖挑中")}}},
      {KongfuAttrType::Sword,
       {{tr("使出"), tr("提剑使出"), tr("剑穗一甩，使出"), tr("回手一招"), tr("退了半步，使出")},
        {tr("一剑刺中"), tr("剑尖点中"), tr("剑光扫过"), tr("回身刺中"), tr("剑脊拍中"), tr("斜斜削中"),
         tr("隔着半步点中")}}},
      {KongfuAttrType::Qimen,
       {{tr("使出"), tr("手腕一转，使出"), tr("换了只手，使出"), tr("反手就是"), tr("抢上一步，使出")},
        {tr("兜头砸中"), tr("横扫打中"), tr("斜刺里戳中"), tr("拦腰扫中"), tr("从底下撩中"), tr("绕到背后敲中"),
         tr("劈面抽中")}}},
      {KongfuAttrType::Power, {{tr("运起"), tr("沉住气，运起"), tr("默默运起")}, {}}},
      {KongfuAttrType::Fly, {{tr("施展"), tr("脚下一变，施展"), tr("身子一轻，施展")}, {}}},
      {KongfuAttrType::Else, {{tr("施展"), tr("露了一手"), tr("忽然施展")}, {}}},
  };
}

Phrases::Phrases(const fight::ObjInfo& opponent)
    : mNpc(opponent.type == FightObjType::Npc ? settings::Npc.find(opponent.id.value_or(0)) : nullptr),
      mKongfu(kongfuStyles()),
      mNone{{tr("欺身抢攻"), tr("抡拳就打"), tr("一步抢上"), tr("埋头冲来"), tr("甩手就打")},
            {tr("扑面打中"), tr("合身撞中"), tr("趁隙打中"), tr("拿肩膀顶中"), tr("一脚踢中"), tr("胡乱打中"),
             tr("拿胳膊肘撞中")}},
      mDodges{tr("侧身避过"), tr("纵身跃开"), tr("矮身让过"), tr("往后一仰避开"), tr("退了半步，刚好够不着"),
              tr("转了半圈让开"), tr("一低头躲开"), tr("斜跨一步闪开"), tr("早一步让开"), tr("贴着边滑开"),
              tr("晃了晃，人已经不在那儿")},
      mEnds{tr("坐到地上，先喘口气。"), tr("两手一摊，认了。"), tr("退开五步，不打了。"), tr("晃了两晃，还是倒了。"),
            tr("仰面躺倒，不肯起来。"), tr("想放句狠话，没想起来。"), tr("扶着膝盖，说不出话来。"),
            tr("手还举着，人已经躺下了。"), tr("拱拱手，算是输了。"), tr("摆开架势，架势先散了。"),
            tr("一跤坐倒，数了数哪儿疼。")} {}

/// The next phrase of a list, in rotation. The start depends on the opponent.
template <class Phrase>
const std::string& Phrases::next(const std::vector<Phrase>& phrases) {
  // The list's address is its key, so lists must be passed by reference from where they stay, not
  // as copies. An opponent with id 7 starts a list of five at 7 % 5 = 2, then gets 3, 4 and 0. An
  // empty list would divide by zero.
  const std::size_t said = mSaid.try_emplace(&phrases, mNpc == nullptr ? 0 : mNpc->id).first->second++;
  return phrases[said % phrases.size()];
}

const std::string& Phrases::next(const std::vector<Text>* own, const std::vector<std::string>& usual) {
  return own != nullptr ? next(*own) : next(usual);
}

const std::vector<Text>* Phrases::own(ObjType who, OwnWords words) const {
  // Only the defender can have own phrases. An empty list counts as none, which also keeps it away
  // from `next`.
  const bool hasSome = who == ObjType::Defer && mNpc != nullptr && !(mNpc->manner.*words).empty();
  return hasSome ? &(mNpc->manner.*words) : nullptr;
}

const Style& Phrases::styleOf(const settings::KongfuRow* kongfu) const {
  return kongfu == nullptr ? mNone : mKongfu.at(kongfu->attrType);
}

const std::string& Phrases::attack(ObjType who, const settings::KongfuRow* kongfu, bool goesOn) {
  if (goesOn && kongfu != nullptr) return styleOf(kongfu).uses.front();
  return next(kongfu == nullptr ? own(who, &NpcManner::attacks) : nullptr, styleOf(kongfu).uses);
}

const std::string& Phrases::hit(ObjType attacker, const settings::KongfuRow* kongfu) {
  // The defender's `struck` phrases come first, whatever kung fu the attacker uses.
  if (const auto* softly = own(otherSide(attacker), &NpcManner::struck)) return next(*softly);
  const std::vector<std::string>& hits = styleOf(kongfu).hits;
  return next(own(attacker, &NpcManner::hits), hits.empty() ? mNone.hits : hits);
}

const std::string& Phrases::dodge(ObjType who) { return next(own(who, &NpcManner::dodges), mDodges); }

std::string Phrases::end(ObjType loser, const std::string& winner) {
  // An opponent's own ending stands alone, while a general one is followed by the winner's name.
  const bool hasOwn = loser == ObjType::Defer && mNpc != nullptr && !mNpc->end.empty();
  return hasOwn ? mNpc->end.shown : next(mEnds) + tr("%s胜！", winner);
}

}  // namespace kx::host
