#pragma once

#include "base/codes.hpp"

/// The streams of the game log, and the reasons for the logged changes. Every change to the host's player object states
/// its reason, and the host writes the line.
namespace kx::elog {

enum class LogType {
  Item = 1,
  Money = 2,
  Rmb = 3,
  Energy = 4,
  Account = 5,
  Kongfu = 6,
  Point = 7,
  Prestige = 8,
  Lv = 9,
  Role = 10,
  KongfuPoint = 11,
  FightPoint = 12,
  Bag = 13,
  Chapter = 14,
  Scene = 15,
  FriendNum = 16,
  Mail = 17,
  TopFight = 18,
  ActPoint = 19,
  PracticePoint = 20,
  PracticeLv = 21,
  Pay = 22,
  FactionCreate = 23,
  FactionLeaguer = 24,
  FactionFund = 25,
  FactionPoint = 26,
  Meridian = 27,
  RunBusiness = 28,
  Dengfengtower = 29,
  GoldenCopiesPoint = 30,
  SumPoint = 31,
};
KX_DESCRIBE_CODES(LogType, Item, Money, Rmb, Energy, Account, Kongfu, Point, Prestige, Lv, Role, KongfuPoint,
                    FightPoint, Bag, Chapter, Scene, FriendNum, Mail, TopFight, ActPoint, PracticePoint, PracticeLv,
                    Pay, FactionCreate, FactionLeaguer, FactionFund, FactionPoint, Meridian, RunBusiness, Dengfengtower,
                    GoldenCopiesPoint, SumPoint)

/// The name of a stream: "kongfu_point".
const char* LogName(LogType stream);

/// Whether a payment was entered by hand or came through a distribution channel.
enum class PayLogType { Custom = 1, Sdk = 2 };
KX_DESCRIBE_CODES(PayLogType, Custom, Sdk)

const char* PayLogName(PayLogType type);

/// What the web service logs.
enum class WebServerLogType { PaySuccessInfo = 1 };
KX_DESCRIBE_CODES(WebServerLogType, PaySuccessInfo)

const char* WebServerLogName(WebServerLogType type);

/// Why items changed.
enum class LogItem {
  Use = 1,
  UseItemGet = 2,
  ChapterGet = 3,
  ChapterFirstGet = 4,
  Kongfu = 5,
  Meridian = 6,
  StudyTour = 7,
  Equip = 8,
  Trade = 9,
  Event = 10,  // of an idle scene
  Gift = 11,
  Summon = 12,
  Runs = 13,  // more runs of a day
};
KX_DESCRIBE_CODES(LogItem, Use, UseItemGet, ChapterGet, ChapterFirstGet, Kongfu, Meridian, StudyTour, Equip, Trade,
                    Event, Gift, Summon, Runs)

/// Why energy or another value changed.
enum class LogValue { UseItem = 1, Chapter = 2 };
KX_DESCRIBE_CODES(LogValue, UseItem, Chapter)

/// Why silver changed.
enum class LogMoney { UseItemGet = 1, ChapterGet = 2, ChapterFirstGet = 3, GiftGet = 4 };
KX_DESCRIBE_CODES(LogMoney, UseItemGet, ChapterGet, ChapterFirstGet, GiftGet)

/// Why learning points were gained.
enum class LogPoint {
  EventGet = 1,
  ChapterGet = 2,
  ChapterFirstGet = 3,
  UseItemGet = 4,
  SweepGet = 5,
  HeroGet = 6,
  GiftGet = 7,
};
KX_DESCRIBE_CODES(LogPoint, EventGet, ChapterGet, ChapterFirstGet, UseItemGet, SweepGet, HeroGet, GiftGet)

}  // namespace kx::elog
