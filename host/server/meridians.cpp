/*
 * Checks and carries out what players ask of their meridians: starting one, opening its next
 * acupoint, or getting the current state again. An operation tests the tables and the player's
 * state before it changes him, and returns an `Outcome`, which the wrapper it is registered with
 * sends. An acupoint can only be opened in a meridian that has been started.
 */
#include "host/server/meridians.hpp"

#include "common_fun/meridian.hpp"
#include "host/server/routines.hpp"
#include "settings/Player/AcupointServer.hpp"
#include "settings/Player/Meridian.hpp"

namespace kx::host {

Outcome startMeridian(Player& player, const MeridianId& request) {
  const settings::MeridianRow* meridian = settings::Meridian.find(request.id);
  const common_fun::MeridianInfo& started = player.data().meridianInfo;
  // An unknown id gets the same result as a started meridian.
  if (meridian == nullptr || started.contains(request.id)) return {results::MeridianHas};
  if (player.info().lv < meridian->charLv) return {results::TierLess, {meridian->charLv.value}};
  if (const int before = meridian->needMeridianId; before != 0 && !common_fun::isPassMeridian(before, started))
    return {results::MeridianNotPass, {settings::Meridian[before].name.shown}};
  player.startMeridian(meridian->id);
  return {.more = {{"id", meridian->id}}};
}

Outcome openAcupoint(Player& player, const AcupointId& request) {
  const settings::AcupointRow* acupoint = settings::Acupoint.find(request.id);
  // An unknown acupoint is looked up under 0, which means no meridian in `needMeridianId` too.
  // This search must fail then, because the code after it reads the row.
  const auto meridian = player.data().meridianInfo.find(acupoint == nullptr ? 0 : acupoint->meridianId.id);
  if (meridian == player.data().meridianInfo.end()) return {results::MeridianNotStart};
  const common_fun::OpenAcupoints& opened = meridian->second;
  if (opened.contains(acupoint->id)) return {results::AcupointHas};
  // With two acupoints open, index 2 holds the third, the only one allowed now.
  if (settings::AcupointServer[acupoint->meridianId].acupoints[opened.size()].id != acupoint->id)
    return {results::AcupointNotNext};
  const Opening& last = player.data().opening;
  const double now = host::now();
  // After a `last.time` of 1000, a `coolTime` of 60 refuses requests before 1060, even if no
  // opening is pending.
  if (last.acupointId != 0 || now < last.time + acupoint->coolTime) return {results::AcupointWait};

  // Paying comes last, so that the refusals above cost nothing.
  if (Outcome paid = player.pay({{acupoint->needItemId, acupoint->needItemNum}}, elog::LogItem::Meridian); !paid.isOk())
    return paid;
  player.openAcupoint(*acupoint);
  return {.info = {acupoint->id, player.data().opening.time}};
}

static void syncMeridian(Session& client, const Value&) {
  client.play([&](Player& player) { client.sendMeridians(player); });
}

void addMeridianRoutines(msghandler::CMsgHandler& handler) {
  handler.registerMsgRoutine("CS_SyncMeridian", routine(&syncMeridian));
  handler.registerMsgRoutine("CS_StartMeridian", operation("SC_StartMeridianRet", &startMeridian));
  handler.registerMsgRoutine("CS_OpenAcupoint", operation("OpResult", &openAcupoint));
}

}  // namespace kx::host
