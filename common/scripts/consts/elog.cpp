/*
 * Turns the codes of log streams, payment kinds and web service logs into fixed names. Each
 * function is a single switch that keeps no state and returns a pointer to a string literal, so
 * callers must not free it and may keep it as long as they like. A number cast to one of these
 * enums without a listed case falls out of the switch and yields an empty string, not null.
 */
#include "consts/elog.hpp"

namespace kx::elog {

// The names don't follow mechanically from the members: FriendNum becomes friend_num, but
// RunBusiness stays one word and GoldenCopiesPoint gets a single underscore, so a new stream needs
// its own case.
const char* LogName(LogType stream) {
  switch (stream) {
    case LogType::Item: return "item";
    case LogType::Money: return "money";
    case LogType::Rmb: return "rmb";
    case LogType::Energy: return "energy";
    case LogType::Account: return "account";
    case LogType::Kongfu: return "kongfu";
    case LogType::Point: return "point";
    case LogType::Prestige: return "prestige";
    case LogType::Lv: return "lv";
    case LogType::Role: return "role";
    case LogType::KongfuPoint: return "kongfu_point";
    case LogType::FightPoint: return "fight_point";
    case LogType::Bag: return "bag";
    case LogType::Chapter: return "chapter";
    case LogType::Scene: return "scene";
    case LogType::FriendNum: return "friend_num";
    case LogType::Mail: return "mail";
    case LogType::TopFight: return "top_fight";
    case LogType::ActPoint: return "act_point";
    case LogType::PracticePoint: return "practice_point";
    case LogType::PracticeLv: return "practice_lv";
    case LogType::Pay: return "pay";
    case LogType::FactionCreate: return "faction_create";
    case LogType::FactionLeaguer: return "faction_leaguer";
    case LogType::FactionFund: return "faction_fund";
    case LogType::FactionPoint: return "faction_point";
    case LogType::Meridian: return "meridian";
    case LogType::RunBusiness: return "runbusiness";
    case LogType::Dengfengtower: return "dengfengtower";
    case LogType::GoldenCopiesPoint: return "goldencopies_point";
    case LogType::SumPoint: return "sum_point";
  }
  return "";
}

const char* PayLogName(PayLogType type) {
  switch (type) {
    case PayLogType::Custom: return "custom";
    case PayLogType::Sdk: return "sdk";
  }
  return "";
}

const char* WebServerLogName(WebServerLogType type) {
  switch (type) {
    case WebServerLogType::PaySuccessInfo: return "paysuccessinfo";
  }
  return "";
}

}  // namespace kx::elog
