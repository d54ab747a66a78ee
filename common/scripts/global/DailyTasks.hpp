#pragma once

#include "global/setting.hpp"

namespace kx::global {

struct DailyTaskPrize {
  int money;
  int point;
};
BOOST_DESCRIBE_STRUCT(DailyTaskPrize, (), (money, point))

struct DailyTask {
  const char* state;  // the action that advances it
  int count;          // how often it must be done
  DailyTaskPrize prize;
};
BOOST_DESCRIBE_STRUCT(DailyTask, (), (state, count, prize))

struct DailyTaskChest {
  int needTasks;
  int money;
  int rmb;
  Map<int, 3, Id<"Item">> items;  // counts by item
};
BOOST_DESCRIBE_STRUCT(DailyTaskChest, (), (needTasks, money, rmb, items))

struct DailyTasks {
  // clang-format off
  /// A player's progress is stored by position in this list.
  static constexpr auto tasks = rows<DailyTask>({
      //                        count  money  point
      {"experience",                1, { 2000,  200}},
      {"buy_money1",                3, { 5000,  500}},
      {"summon_kongfu",             1, { 5000,  200}},
      {"activity",                  1, { 2000,  200}},
      {"grow",                     10, {10000,  500}},
      {"menpai_fight",              5, { 2000,  200}},
      {"dekaron_hero",              5, { 2000,  200}},
      {"despair",                   5, { 5000,  500}},
      {"mine",                      3, { 5000,  500}},
      {"arena_point",               3, { 5000,  500}},
      {"practice",                  1, { 5000,  500}},
      {"buy_money2",                3, { 5000,  500}},
      {"faction_donation",          1, { 2000,  500}},
      {"running_business_shop",     3, { 5000, 2000}},
  });

  /// The chests that open once enough tasks are done.
  static constexpr auto prize = rows<DailyTaskChest>({
      // tasks  money  rmb  items
      {      4, 10000,   0, {{9540042, 1}, {9540057, 1}}},
      {      7,     0,  30, {{9540043, 1}, {9540058, 1}}},
      {     10,     0,  50, {{9540044, 1}, {9540059, 1}, {95410017, 1}}},
  });
  // clang-format on
};
BOOST_DESCRIBE_STRUCT(DailyTasks, (), (tasks, prize))

}  // namespace kx::global
