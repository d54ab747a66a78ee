#pragma once

#include "base/codes.hpp"

#include <boost/describe.hpp>

#include <type_traits>

namespace kx {

/// The number of a code, as sent in messages; also the index into a list by code.
template <class Group>
  requires std::is_enum_v<Group>
constexpr int code(Group member) {
  return static_cast<int>(member);
}

}  // namespace kx

/// The game's shared codes. Their numbers are stored in design tables and sent in messages, so a number in use never
/// changes. Each group is described right below it: rows refer to codes by name, and only described ones are found.
namespace kx::egame {

// Servers, accounts and devices

/// The state of a game server in the server list.
enum class ServerState { Close = 1, OpenForTest = 2, Open = 3, New = 4, Old = 5, Hot = 6 };
KX_DESCRIBE_CODES(ServerState, Close, OpenForTest, Open, New, Old, Hot)

/// Whether a client logs out of the game only, or of its distribution channel too.
enum class LogoutType { GameLogout = 1, SDKLogout = 2 };
KX_DESCRIBE_CODES(LogoutType, GameLogout, SDKLogout)

enum class LoginState { Clean = 1, LoadPlayer = 2, Login = 3, Disconnect = 4 };
KX_DESCRIBE_CODES(LoginState, Clean, LoadPlayer, Login, Disconnect)

/// The steps of a login.
enum class LoginDoType { Error = 1, Clean = 2, CleanRet = 3, LoadPlayer = 4, LoadPlayerRet = 5, Login = 6 };
KX_DESCRIBE_CODES(LoginDoType, Error, Clean, CleanRet, LoadPlayer, LoadPlayerRet, Login)

/// Both kinds of Windows share a code.
enum class Platform { iOS = 1, Android = 2, Win = 3, WP = 3 };
KX_DESCRIBE_CODES(Platform, iOS, Android, Win, WP)

/// The distribution channel of a client, whose SDK handles login and payment. `Tavrin` and `TavrinFree` are the game's
/// own; the three `Tesk` channels are one publisher's editions by region and currency.
enum class ChannelType {
  Tavrin = 0,
  XYSdk = 1,
  I4Sdk = 2,
  UCSdk = 3,
  DownjoySdk = 4,
  IApppaySdk = 5,
  QQSdk = 6,
  LenovoSdk = 7,
  x7659Sdk = 8,
  OPPOSdk = 9,
  TBSdk = 10,
  IToolsSdk = 11,
  XiaomiSdk = 12,
  AppchinaSdk = 13,
  WanDouJiaSdk = 14,
  VIVOSdk = 15,
  GFanSdk = 16,
  IIAppleSdk = 17,
  HaiMaSdk = 18,
  CoolpadSdk = 19,
  AnZhiSdk = 20,
  YKSdk = 21,
  AMSdk = 22,
  IApppayOnlineGameSdk = 23,
  QihooSdk = 24,
  OnlineGameSinaSdk = 25,
  GDTSdk = 26,
  KaopuSdk = 27,
  PaojiaoSdk = 28,
  YySdk = 29,
  Le8Sdk = 30,
  GuoSdk = 31,
  MumayiSdk = 32,
  TeskSdk = 33,
  TeskHKDSdk = 34,
  TeskTWDSdk = 35,
  BaiduSdk = 36,
  FreeShopSdk = 37,
  TavrinFree = 38,
  HuaWeiSdk = 39,
  LuokuangSdk = 40,
};
KX_DESCRIBE_CODES(ChannelType, Tavrin, XYSdk, I4Sdk, UCSdk, DownjoySdk, IApppaySdk, QQSdk, LenovoSdk, x7659Sdk,
                    OPPOSdk, TBSdk, IToolsSdk, XiaomiSdk, AppchinaSdk, WanDouJiaSdk, VIVOSdk, GFanSdk, IIAppleSdk,
                    HaiMaSdk, CoolpadSdk, AnZhiSdk, YKSdk, AMSdk, IApppayOnlineGameSdk, QihooSdk, OnlineGameSinaSdk,
                    GDTSdk, KaopuSdk, PaojiaoSdk, YySdk, Le8Sdk, GuoSdk, MumayiSdk, TeskSdk, TeskHKDSdk, TeskTWDSdk,
                    BaiduSdk, FreeShopSdk, TavrinFree, HuaWeiSdk, LuokuangSdk)

/// The lists of filtered words: for names of players and factions, and for chat and descriptions.
enum class KeyWrodType { PlayerNameLimit = 1, MulitChatLimit = 2 };
KX_DESCRIBE_CODES(KeyWrodType, PlayerNameLimit, MulitChatLimit)

enum class ElseType { Main = 1, Thread = 2 };
KX_DESCRIBE_CODES(ElseType, Main, Thread)

// Characters and sects

/// Gendered pairs in the design tables list the male form first. The members are also available as `egame::Male`.
enum class Sex { None = 0, Male = 1, Female = 2 };
KX_DESCRIBE_CODES(Sex, None, Male, Female)
using enum Sex;

enum class MonsterType { Male = 1, Female = 2, Wolf = 3, Tiger = 4, Snake = 5 };
KX_DESCRIBE_CODES(MonsterType, Male, Female, Wolf, Tiger, Snake)

/// Whether a sect can be joined.
enum class MenPaiIsOpen { Open = 1, NoOpen = 2 };
KX_DESCRIBE_CODES(MenPaiIsOpen, Open, NoOpen)

/// Attribute ids. They index the lists by attribute in the design tables, which may have gaps.
enum class PlayerAttr {
  Hp = 1,
  Mp = 2,
  Attk = 3,
  Def = 4,
  Fly = 5,
  Sword = 6,
  Hand = 7,
  Knife = 8,
  Qimen = 9,
  Hit = 10,
  Dodge = 11,
  HpRegeneracy = 12,
  MpRegeneracy = 13,
  Carom = 14,
  Crit = 15,
};
KX_DESCRIBE_CODES(PlayerAttr, Hp, Mp, Attk, Def, Fly, Sword, Hand, Knife, Qimen, Hit, Dodge, HpRegeneracy,
                    MpRegeneracy, Carom, Crit)

/// The attributes of a fighter: a player's, and three that exist only in battle. `AttkValue` is the gather value.
enum class PlayerFightAttr {
  Hp = 1,
  Mp = 2,
  Attk = 3,
  Def = 4,
  Fly = 5,
  Sword = 6,
  Hand = 7,
  Knife = 8,
  Qimen = 9,
  Hit = 10,
  Dodge = 11,
  HpRegeneracy = 12,
  MpRegeneracy = 13,
  Carom = 14,
  Crit = 15,
  MaxHp = 16,
  MaxMp = 17,
  AttkValue = 18,
};
KX_DESCRIBE_CODES(PlayerFightAttr, Hp, Mp, Attk, Def, Fly, Sword, Hand, Knife, Qimen, Hit, Dodge, HpRegeneracy,
                    MpRegeneracy, Carom, Crit, MaxHp, MaxMp, AttkValue)

/// The fighter's attribute that corresponds to a player's.
constexpr PlayerFightAttr inFight(PlayerAttr attr) { return static_cast<PlayerFightAttr>(attr); }

// Items

enum class ItemType { Equip = 1, Kongfu = 2, Broken = 3, Prop = 4, Plaster = 5 };
KX_DESCRIBE_CODES(ItemType, Equip, Kongfu, Broken, Prop, Plaster)

enum class BagType { Equip = 1, Item = 2, Kongfu = 3 };
KX_DESCRIBE_CODES(BagType, Equip, Item, Kongfu)

enum class Quality { White = 1, Green = 2, Blue = 3, Purple = 4, Gold = 5, Red = 6 };
KX_DESCRIBE_CODES(Quality, White, Green, Blue, Purple, Gold, Red)

struct Color {
  int r = 255;
  int g = 255;
  int b = 255;
  friend bool operator==(const Color&, const Color&) = default;
};
BOOST_DESCRIBE_STRUCT(Color, (), (r, g, b))

/// The text colour of a quality.
constexpr Color RichTextColor(Quality quality) {
  switch (quality) {
    case Quality::White: return {255, 255, 255};
    case Quality::Green: return {60, 220, 80};
    case Quality::Blue: return {70, 160, 255};
    case Quality::Purple: return {200, 100, 255};
    case Quality::Gold: return {255, 200, 50};
    case Quality::Red: return {255, 70, 60};
  }
  return {};
}

/// The slot in which a piece of equipment is worn; forging materials have their own code.
enum class EquipPoint {
  Weapon = 1,
  Coat = 2,
  Girdle = 3,
  Shoes = 4,
  Necklace = 5,
  Amulet = 6,
  Bangle = 7,
  Ring = 8,
  Mounts = 9,
  HWeapon = 10,
  Forge = 11,
};
KX_DESCRIBE_CODES(EquipPoint, Weapon, Coat, Girdle, Shoes, Necklace, Amulet, Bangle, Ring, Mounts, HWeapon, Forge)

/// `Sword` and `Knife` are swapped compared with `KongfuAttrType`.
enum class WeaponType { Hand = 1, Sword = 2, Knife = 3, Qimen = 4 };
KX_DESCRIBE_CODES(WeaponType, Hand, Sword, Knife, Qimen)

/// Where an item is found: on a story level or in an idle scene.
enum class propOriginType { Chapter = 1, Sence = 2 };
KX_DESCRIBE_CODES(propOriginType, Chapter, Sence)

/// What a timed item buff raises: silver, learning points or experience.
enum class ItemAddType { Money = 1, Point = 2, Yueli = 3 };
KX_DESCRIBE_CODES(ItemAddType, Money, Point, Yueli)

/// Whether a timed item buff adds per mille or a flat amount.
enum class ItemBuffType { Ratio = 1, Value = 2 };
KX_DESCRIBE_CODES(ItemBuffType, Ratio, Value)

// Kung fu

enum class KongfuAttrType { Hand = 1, Knife = 2, Sword = 3, Qimen = 4, Power = 5, Fly = 6, Else = 7 };
KX_DESCRIBE_CODES(KongfuAttrType, Hand, Knife, Sword, Qimen, Power, Fly, Else)

/// Kung fu of the four weapons strikes. The other kinds cast: they only start their skills.
constexpr bool strikes(KongfuAttrType kind) { return kind <= KongfuAttrType::Qimen; }

/// The four weapon kinds, in yet another order.
enum class BaseKongfu { Sword = 1, Hand = 2, Knife = 3, Qimen = 4 };
KX_DESCRIBE_CODES(BaseKongfu, Sword, Hand, Knife, Qimen)

/// Whether a kung fu is learned out in the world or in a sect.
enum class kongfuSourceType { Lakes = 1, School = 2 };
KX_DESCRIBE_CODES(kongfuSourceType, Lakes, School)

/// What a break item changes in a kung fu: power, or MP cost (a negative value lowers the cost).
enum class KongfuEquipAddType { Damage = 1, Mp = 2 };
KX_DESCRIBE_CODES(KongfuEquipAddType, Damage, Mp)

// Battle

/// The side that started the battle, and the other.
enum class ObjType { Attker = 1, Defer = 2 };
KX_DESCRIBE_CODES(ObjType, Attker, Defer)

/// Who fights on a side of a battle.
enum class FightObjType { Plr = 1, Npc = 2 };
KX_DESCRIBE_CODES(FightObjType, Plr, Npc)

/// Whether a value changes by per mille or by a flat amount.
enum class ValType { Ratio = 1, Value = 2 };
KX_DESCRIBE_CODES(ValType, Ratio, Value)

/// When a skill acts.
enum class SkillType { BeforeAttk = 1, AfterAttk = 2, ContinuePerRound = 3, ContinueOnce = 4 };
KX_DESCRIBE_CODES(SkillType, BeforeAttk, AfterAttk, ContinuePerRound, ContinueOnce)

/// Whom a skill acts on.
enum class TargetType { Enemy = 1, Self = 2 };
KX_DESCRIBE_CODES(TargetType, Enemy, Self)

/// How long an effect created by a skill lasts: as long as the skill, or for its own duration.
enum class Duration { Base = 1, Self = 2 };
KX_DESCRIBE_CODES(Duration, Base, Self)

/// The kung fu that a buff applies to; the first seven are those of `KongfuAttrType`.
enum class BufferKongfuType {
  Hand = 1,
  Knife = 2,
  Sword = 3,
  Qimen = 4,
  Power = 5,
  Fly = 6,
  Else = 7,
  Body = 8,
  All = 9,
};
KX_DESCRIBE_CODES(BufferKongfuType, Hand, Knife, Sword, Qimen, Power, Fly, Else, Body, All)

/// What a buff raises.
enum class BufferAddType { Damage = 1, Crit = 2, Carom = 3, Hit = 4, Mp = 5 };
KX_DESCRIBE_CODES(BufferAddType, Damage, Crit, Carom, Hit, Mp)

/// Which chance a skill changes.
enum class SkillRateType { Carom = 1, Crit = 2, Hit = 3, Dodge = 4 };
KX_DESCRIBE_CODES(SkillRateType, Carom, Crit, Hit, Dodge)

/// What a report states about a hit.
enum class FightValType { Carom = 1, Dodge = 2, Crit = 3, BeachDef = 4, CritBomb = 5, CaromBomb = 6 };
KX_DESCRIBE_CODES(FightValType, Carom, Dodge, Crit, BeachDef, CritBomb, CaromBomb)

enum class SkillEffect {
  AttrInfo = 1,
  DamageInfo = 2,
  RateInfo = 3,
  WeiliInfo = 4,
  DieInfo = 5,
  AttkBack = 6,
  SpeedInfo = 7,
  ToxicosisInfo = 8,
  ForbidSkill = 9,
  UseMp = 10,
};
KX_DESCRIBE_CODES(SkillEffect, AttrInfo, DamageInfo, RateInfo, WeiliInfo, DieInfo, AttkBack, SpeedInfo, ToxicosisInfo,
                    ForbidSkill, UseMp)

/// Before or after damage is dealt.
enum class DamageType { Before = 1, After = 2 };
KX_DESCRIBE_CODES(DamageType, Before, After)

/// Whether a change of damage applies to the fighter who deals it or the one who takes it.
enum class DamageAttkType { Attk = 1, Def = 2 };
KX_DESCRIBE_CODES(DamageAttkType, Attk, Def)

/// What happened to a skill effect on a fighter.
enum class SkillState { Start = 1, Stop = 2, Immuno = 3 };
KX_DESCRIBE_CODES(SkillState, Start, Stop, Immuno)

/// A buff or a debuff.
enum class SkillEffactType { Add = 1, Sub = 2 };
KX_DESCRIBE_CODES(SkillEffactType, Add, Sub)

/// The status that a skill effect puts on a fighter.
enum class SkillEffectState {
  Weaken = 1,
  BreakDef = 2,
  Bleed = 3,
  ErodeMp = 4,
  KillAura = 5,
  Flaw = 6,
  Blind = 7,
  Numb = 8,
  Disorder = 9,
  Blunt = 10,
  Daunt = 11,
  Freeze = 12,
  Stop = 13,
  Poison = 14,
  InnerWound = 15,
  Scorch = 16,
  Disarm = 17,
  Disperse = 18,
  Corrode = 19,
  Nimble = 20,
  QiBoost = 21,
  Gather = 23,
};
KX_DESCRIBE_CODES(SkillEffectState, Weaken, BreakDef, Bleed, ErodeMp, KillAura, Flaw, Blind, Numb, Disorder, Blunt,
                    Daunt, Freeze, Stop, Poison, InnerWound, Scorch, Disarm, Disperse, Corrode, Nimble, QiBoost, Gather)

// Acupoints

/// What an acupoint effect applies to.
enum class BufferPlasterType {
  WeaponKongfu = 1,
  Attr = 2,
  KongfuAttk = 3,
  StateDef = 4,
  StateAttk = 5,
  ExMenpai = 6,
  KongfuDef = 7,
  Damage = 8,
};
KX_DESCRIBE_CODES(BufferPlasterType, WeaponKongfu, Attr, KongfuAttk, StateDef, StateAttk, ExMenpai, KongfuDef, Damage)

/// What an acupoint effect changes against one sect: the chance to hit and to dodge, damage dealt and damage taken.
enum class PlasterMenpaiAttr { Hit = 1, Dodge = 2, Damage = 3, Dadef = 4 };
KX_DESCRIBE_CODES(PlasterMenpaiAttr, Hit, Dodge, Damage, Dadef)

/// Damage dealt or damage taken.
enum class PlasterDamage { Attk = 1, Def = 2 };
KX_DESCRIBE_CODES(PlasterDamage, Attk, Def)

// Titles

/// The counters of a player's progress towards titles.
enum class TitleType {
  TopFightOdds = 3,  // tournament bets in premium currency that paid 50 to 1
  KongfuLv = 5,      // kung fu raised to level 120
  KongfuBreak = 6,   // kung fu raised to realm 10
  KongfuNum = 7,
  GoldBox = 8,
  SilverBox = 9,
  CuprumBox = 10,
  TopFightWin = 12,  // championships
  PracticeSword = 16,
  PracticeKnife = 17,
  PracticeHand = 18,
  PracticeQimen = 19,
  AllPractice = 20,
  LoginDay = 21,
  ArenaWin = 22,
  Graduate = 23,   // sects graduated from
  ShaolinLv = 24,  // the experience level reached in a sect
  WudangLv = 25,
  EmeiLv = 26,
  QuanzhenLv = 27,
  GaibangLv = 28,
  HuashanLv = 29,
  TongrenLv = 30,
  GumuLv = 31,
  XuedaoLv = 32,
  MingjiaoLv = 33,
  Revive = 34,  // in battle
};
KX_DESCRIBE_CODES(TitleType, TopFightOdds, KongfuLv, KongfuBreak, KongfuNum, GoldBox, SilverBox, CuprumBox,
                    TopFightWin, PracticeSword, PracticeKnife, PracticeHand, PracticeQimen, AllPractice, LoginDay,
                    ArenaWin, Graduate, ShaolinLv, WudangLv, EmeiLv, QuanzhenLv, GaibangLv, HuashanLv, TongrenLv,
                    GumuLv, XuedaoLv, MingjiaoLv, Revive)

/// What a title level requires of its counter: to reach the threshold, or just to exist.
enum class TitleValueType { Value = 1, TypeId = 2 };
KX_DESCRIBE_CODES(TitleValueType, Value, TypeId)

/// Whether a title's buffs apply only while it is worn, or always.
enum class TitleActivateType { Active = 1, Passive = 2 };
KX_DESCRIBE_CODES(TitleActivateType, Active, Passive)

// Shops, activities and factions

enum class ShopType {
  Mysterious = 1,
  Menpai = 2,
  Fight = 3,
  SumPoint = 4,
  Faction = 5,
  Hongwutang = 6,
  Hongwuguan = 7,
  Jinwutang = 8,
  Shengbaotang = 9,
};
KX_DESCRIBE_CODES(ShopType, Mysterious, Menpai, Fight, SumPoint, Faction, Hongwutang, Hongwuguan, Jinwutang,
                    Shengbaotang)

enum class MysteryShopType { Hongwutang = 1, Hongwuguan = 2, Jinwutang = 3, Shengbaotang = 4 };
KX_DESCRIBE_CODES(MysteryShopType, Hongwutang, Hongwuguan, Jinwutang, Shengbaotang)

/// Who refreshes the faction shop: the clock, a manager for every member, or a member for himself.
enum class FactionUpdateShopType { Auto = 1, Manager = 2, Self = 3 };
KX_DESCRIBE_CODES(FactionUpdateShopType, Auto, Manager, Self)

enum class FactionFightTeamType { AttkTeam = 1, DefTeam = 2 };
KX_DESCRIBE_CODES(FactionFightTeamType, AttkTeam, DefTeam)

/// The chest that a fight of the points arena is for.
enum class ArenaPointPrizeType { GoldBox = 1, SilverBox = 2, CuprumBox = 3 };
KX_DESCRIBE_CODES(ArenaPointPrizeType, GoldBox, SilverBox, CuprumBox)

/// What a spending reward counts: payments in a limited time, payments of a day, or premium currency spent.
enum class HeapRmbType { LimitTime = 1, DayTime = 2, Consume = 3 };
KX_DESCRIBE_CODES(HeapRmbType, LimitTime, DayTime, Consume)

/// The currency of a bet on the tournament.
enum class TopOdds { Money = 1, Rmb = 2 };
KX_DESCRIBE_CODES(TopOdds, Money, Rmb)

enum class MineFightType { Openly = 1, Secretly = 2 };
KX_DESCRIBE_CODES(MineFightType, Openly, Secretly)

enum class EventType { Normal = 1, Special = 2, Copy = 3 };
KX_DESCRIBE_CODES(EventType, Normal, Special, Copy)

enum class MapType { Normal = 1, Copy = 2 };
KX_DESCRIBE_CODES(MapType, Normal, Copy)

}  // namespace kx::egame
