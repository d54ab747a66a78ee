/*
 * Stores the kung fu a player has learned by slot, and the list of slots in use; a change of
 * either goes into the news and calls `update`.
 */
#include "base/format.hpp"
#include "host/player/player.hpp"
#include "settings/Host/Kongfu.hpp"

/// A player's kung fu.
namespace kx::host {

const LearnedKongfu* Player::getKongfu(int slot) const {
  const auto found = mData.kongfu.find(slot);
  // A type without a settings row counts as not there, so callers can look up its row.
  const bool isThere = found != mData.kongfu.end() && settings::Kongfu.find(found->second.typeId) != nullptr;
  return isThere ? &found->second : nullptr;
}

const LearnedKongfu* Player::findKongfu(int kongfuId) const {
  for (const auto& [slot, kongfu] : mData.kongfu)
    if (kongfu.typeId == kongfuId) return &kongfu;
  return nullptr;
}

void Player::addKongfu(int kongfuId) {
  LearnedKongfu learned;
  learned.typeId = kongfuId;
  // Takes the next slot, which is free as long as the slots run from 1 without gaps.
  setKongfu(static_cast<int>(mData.kongfu.size()) + 1, learned);
  updateTitleInfo(egame::TitleType::KongfuNum, 1);
}

void Player::setKongfu(int slot, const LearnedKongfu& kongfu) {
  const auto told = [](const LearnedKongfu& it) {
    return formatText("typeId=%d lv=%d skillLv=%d breakTimes=%d", it.typeId, it.lv, it.skillLv, it.breakTimes);
  };
  const LearnedKongfu before = std::exchange(mData.kongfu[slot], kongfu);
  // Only these four values are compared, so other changes aren't logged.
  if (const std::string now = told(kongfu); now != told(before)) log(elog::LogType::Kongfu, now);
  mNews.items[egame::BagType::Kongfu].insert(slot);
  update();
}

void Player::setUseKongfu(std::vector<int> slots) {
  mData.info.useKongfuList = std::move(slots);
  mNews.info["useKongfuList"] = toValue(mData.info.useKongfuList);
  update();
}

}  // namespace kx::host
