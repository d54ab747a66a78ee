/*
 * Follows the hp, mp and gauge of both sides through a battle by adding the reported changes to
 * `mSides`. Each round builds on the totals of the one before, so rounds must be played once each
 * and in order. Amounts are signed, and the sums aren't clamped to the maxima.
 */
#include "host/client/replay.hpp"

#include "fight/fight_object.hpp"
#include "settings/Host/Kongfu.hpp"

namespace kx::host {

using namespace egame;

Replay::Replay(const fight::FightReport& report)
    : mSides{Side{report.attkInfo.maxHp.value_or(0), report.attkInfo.maxMp.value_or(0)},
             Side{report.defInfo.maxHp.value_or(0), report.defInfo.maxMp.value_or(0)}} {}

void Replay::play(const fight::RoundReport& round) {
  // This comes first because it can overwrite the totals, which would wipe out changes added
  // before it.
  ready(round.ready);
  effects(round.beforeSkill);
  effects(round.continueSkill);
  if (round.action) act(round.ready.idx.value(), *round.action);
  if (round.attkBack) hits(round.attkBack->idx, round.attkBack->attk);
  effects(round.clearSkill);
}

/// Casting refills the gauge.
void Replay::act(ObjType actor, const fight::ActionReport& action) {
  const bool isCast = action.kongfuId && !strikes(settings::Kongfu[*action.kongfuId].attrType);
  Side& side = sideOf(actor);
  side.mp += action.mp.value_or(0);
  side.attkValue += std::exchange(side.carried, 0);
  if (isCast) side.attkValue += global::Fight::MaxAttkValue;
  hits(actor, action.attk);
  // Computed after the hits, whose effects can still change the gauge. It stays out of the gauge
  // until this side's next action.
  if (isCast) side.carried = fight::carriedFrom(side.attkValue);
}

void Replay::ready(const fight::ReadyEvent& event) {
  // If the first entry has no value, nothing changes, not even the actor's gauge. Without entries,
  // only that gauge is reset. Otherwise both sides are overwritten, and then the actor's gauge
  // drops from, say, 80 to 0.
  const bool isSealed = event.objs && !event.objs->front().value;
  if (isSealed) return;
  if (event.objs)
    for (std::size_t at = 0; at < mSides.size(); ++at) {
      const fight::GatherState& state = (*event.objs)[at];
      mSides[at].attkValue = state.value.value();
      mSides[at].hp = state.hp.value();
      mSides[at].mp = state.mp.value();
    }
  sideOf(event.idx.value()).attkValue = 0;
}

void Replay::hits(ObjType attacker, const fight::AttackEntries& entries) {
  for (const fight::AttackEntry& entry : entries) {
    effects(entry.onceSkill);
    // Damage is added, so a loss of 30 has to come as -30.
    sideOf(otherSide(attacker)).hp += entry.damage.value_or(0);
    effects(entry.doSkill);
  }
}

void Replay::effects(const std::optional<fight::SkillRecords>& records) {
  if (!records) return;
  for (const fight::SkillEffectRecord& record : *records) {
    change(sideOf(record.idx), record.changeAttr);
    change(sideOf(otherSide(record.idx)), record.changeAttrElse);
  }
}

void Replay::change(Side& side, const platform::AttrChanges& changes) {
  for (const auto& [attr, amount] : changes) {
    if (attr == PlayerFightAttr::Hp) side.hp += amount;
    if (attr == PlayerFightAttr::Mp) side.mp += amount;
    if (attr == PlayerFightAttr::AttkValue) side.attkValue += amount;
  }
}

}  // namespace kx::host
