/*
 * Manages a player's meridians and the needles in their acupoints. Opening an acupoint takes time:
 * openAcupoint records when it will be done, acupointInfo reports the progress, and finishOpening
 * enters it among the open ones and recomputes the attributes. A needle can be placed only in an
 * open acupoint. Changes are marked in mNews.
 */
#include "base/format.hpp"
#include "base/layer.hpp"
#include "host/player/player.hpp"
#include "host/player/results.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Player/Acupoint.hpp"

namespace kx::host {

/// Null if the acupoint isn't open.
static common_fun::OpenAcupoint* find(common_fun::MeridianInfo& meridians, const settings::AcupointRow& row) {
  const auto opened = meridians.find(row.meridianId);
  if (opened == meridians.end()) return nullptr;
  const auto acupoint = opened->second.find(row.id);
  return acupoint == opened->second.end() ? nullptr : &acupoint->second;
}

void Player::startMeridian(int id) {
  // The index operator creates an empty meridian, and leaves one that already exists as it is.
  mData.meridianInfo[id];
  mNews.isMeridianNew = true;
  log(elog::LogType::Meridian, formatText("meridian=%d", id));
}

void Player::openAcupoint(const settings::AcupointRow& acupoint) {
  // The end is stored, not the start. There is one such record, so a second call would replace an
  // opening in progress.
  mData.opening = {acupoint.id, now() + acupoint.hotTime};
  mNews.isMeridianNew = true;
}

Value Player::acupointInfo() const {
  const settings::AcupointRow* row = settings::Acupoint.find(mData.opening.acupointId);
  if (row == nullptr) return record();
  // Gets the start back from the end: with a hotTime of 60, an opening begun at 1000 is stored as
  // 1060 and reported as 1000.
  const double start = mData.opening.time - row->hotTime;
  return list({record({{"acuId", row->id}, {"time", start}, {"allTime", row->hotTime}})});
}

void Player::finishOpening() {
  // Clearing the id first makes a repeated call do nothing. The time isn't checked here, so the
  // caller must know that it is due.
  const int id = std::exchange(mData.opening.acupointId, 0);
  const settings::AcupointRow* row = settings::Acupoint.find(id);
  if (row == nullptr) return;
  mData.meridianInfo[row->meridianId][id] = {};
  mNews.isMeridianNew = mNews.isAcupointOpen = true;
  log(elog::LogType::Meridian, formatText("acupoint=%d", id));
  update();
}

Player::Needle Player::addAcupointPlaster(int acupointId, int slot) {
  const auto item = getItem(egame::BagType::Item, slot);
  if (!item) return {eopr::UseItemLess};
  const settings::AcupointRow* row = settings::Acupoint.find(acupointId);
  const common_fun::OpenAcupoint* acupoint = row == nullptr ? nullptr : find(mData.meridianInfo, *row);
  if (acupoint == nullptr) return {results::AcupointNotOpen};
  const settings::ItemRow& needle = settings::Item[item->typeId];
  if (needle.effectType != row->type) return {results::NeedleUnfit, {needle.name, row->name.shown}};

  // Works on a copy, so that a failure halfway leaves the player untouched.
  Player changed = *this;
  changed.removeItemByTypeId(item->typeId, 1, elog::LogItem::Use);
  const int before = acupoint->typeId;
  // The old needle returns to the bag after the new one has left it, so a slot freed by that can
  // be used.
  if (before != 0 && changed.addItem(before, 1, elog::LogItem::Use).empty()) return {eopr::UseItemNoSpace, {1}};
  // Like worn equipment, a needle in an acupoint still belongs to the player, so the log counts no loss.
  changed.bookItem(item->typeId, 1, elog::LogItem::Use);
  // The reverse for the old needle: it was the player's already, so its return to the bag is no
  // gain.
  if (before != 0) changed.bookItem(before, -1, elog::LogItem::Use);
  *find(changed.mData.meridianInfo, *row) = {.typeId = item->typeId, .value = {}};
  changed.mNews.isMeridianNew = true;
  *this = std::move(changed);
  return {};
}

}  // namespace kx::host
