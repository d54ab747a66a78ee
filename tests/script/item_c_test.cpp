/*
 * Exercises the item scripts as the client runs them. The fixture is itself the game server:
 * send() keeps the last message in `sent`, while lines for the screen are gathered in `shown`.
 * SetUp() puts the bag and the title counters into data_mgr, and scriptOf() goes from a slot
 * through the item's row to its script. The tests cover checks, requests, results and parameters.
 */
#include "base/algo.hpp"
#include "base/data_mgr.hpp"
#include "global/HeroSet.hpp"
#include "host/services/screen.hpp"
#include "platform/network.hpp"
#include "script/base/sc_item.hpp"
#include "script/script_mgr.hpp"
#include "settings/Activity/Title.hpp"
#include "settings/Host/OpResult.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Scene/Price.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::sc_item {
namespace {

using settings::ItemRow;
using settings::TestRows;

/// The player has five of each item, in the slot of its id, and seven keys.
struct ClientItems : testing::Test, platform::GameServer {
  void send(std::string_view name, const Value& msg) override {
    EXPECT_EQ(name, "CS_UseItem");
    sent = msg;
  }

  Value sent;
  std::vector<std::string> shown;
  // Declared ahead of the layer, whose setup stores its address in the services; members are built
  // in this order and destroyed in reverse.
  host::Screen screen{[this](const std::string& line) { shown.push_back(line); }};
  test::TestLayer layer{1, nullptr, [this](Services& services) {
                          services.gameServer = this;
                          services.screen = &screen;
                        }};
  // The comma expression loads the scripts during member initialization, after the layer exists
  // and before the rows below are set up.
  bool isLoaded = (script_mgr::init(false), true);
  // For scriptId 3 the params are the package id, the type of key and the number of keys per use;
  // trailing ones can be left out.
  TestRows<ItemRow> items{settings::Item,
                          {{.id = 1, .scriptId = 3, .params = {"900"}},
                           {.id = 2, .scriptId = 3, .params = {"900", "22", "3"}},
                           {.id = 3, .scriptId = 3, .params = {"900", "22", "8"}},
                           {.id = 4, .scriptId = 3},
                           {.id = 5, .scriptId = 4, .params = {"1", "9"}},
                           {.id = 6, .scriptId = 5, .params = {"15"}},
                           {.id = 7, .scriptId = 5, .params = {"-1"}},
                           {.id = 8, .scriptId = 7, .params = {"1"}},
                           {.id = 9, .scriptId = 8},
                           {.id = 10, .scriptId = 9},
                           {.id = 11, .scriptId = 10},
                           {.id = 12, .scriptId = 11, .params = {"13", "1"}},
                           {.id = 13, .scriptId = 11, .params = {"13", "2"}},
                           {.id = 14, .scriptId = 3, .params = {"900", "22", "7"}},
                           {.id = 15, .scriptId = 3, .params = {"900", "22"}}}};
  TestRows<settings::PriceRow> packages{settings::Price, {{.id = 900}}};
  TestRows<settings::TitleRow, &settings::TitleRow::titleId, &settings::TitleRow::titleLv> titles{
      settings::Title, {{.titleId = 13, .titleLv = 1, .conditionId = egame::TitleType::LoginDay, .needVal1 = 1}}};

  // The login-day counter of 1 meets needVal1 of title 13 at level 1, so the title of item 12 is
  // already held. Item 13 asks for level 2, which has no row.
  void SetUp() override {
    const RecordRef bag = record({{22, record({{"typeId", 22}, {"count", 7}})}});
    for (int slot = 1; slot <= 15; ++slot) bag->set(slot, record({{"typeId", slot}, {"count", 5}}));
    data_mgr::get("bag_infor")->set(code(egame::BagType::Item), bag);
    const auto loginDays = code(egame::TitleType::LoginDay);
    constexpr int counterOfNoTitle = 1;
    const RecordRef counters = record({{loginDays, 1}, {counterOfNoTitle, 5}});
    data_mgr::get("player_infor")->set("titleInfo", record({{"record", counters}}));
  }
  auto scriptOf(int slot) { return script_mgr::getItemSc(*settings::Item[slot].scriptId); }
};

// Both the stack and the keys limit the count: item 2 takes 3 of 7 keys at a time, so 7 / 3 gives
// 2, item 14 takes all 7 for 1, and item 3 would need 8 and is refused. Refused cases expect a
// count of 1.
TEST_F(ClientItems, AreOffered) {
  const struct {
    int slot;
    Value choice;
    std::string_view result;
    int count;
    bool hasChoice;
  } cases[] = {
      {1, {}, "Ok", 5, false},
      {2, {}, "Ok", 2, false},
      {3, {}, "UseItemNumLess", 1, false},
      {4, {}, "UseItemError", 1, false},
      {5, {}, "ItemCanNotUse", 1, false},
      {6, {}, "Ok", 5, false},
      {7, {}, "UseItemEnergyErr", 1, false},
      {8, {}, "Ok", 5, false},
      {9, {}, "Ok", 1, true},
      {10, {}, "Ok", 1, true},
      {11, "李青", "Ok", 1, false},
      {11, "李", "CheckNameTooLess", 1, false},
      {12, {}, "TitleHas", 1, false},
      {13, {}, "Ok", 1, false},
      {14, {}, "Ok", 1, false},  // with its last key
      {15, {}, "Ok", 5, false},  // though there are more keys
  };
  for (const auto& [slot, choice, result, count, hasChoice] : cases) {
    const Check check = scriptOf(slot)->isCanUse(slot, choice);
    EXPECT_EQ(check.result.name, result) << slot;
    EXPECT_EQ(check.count, count) << slot;
    EXPECT_EQ(check.hasChoice, hasChoice) << slot;
  }
  // Slot 50 is empty; the five items cover five different scripts.
  for (const int slot : {1, 6, 8, 9, 12}) EXPECT_EQ(scriptOf(slot)->isCanUse(50).result.name, "UseItemLess") << slot;

  const RecordRef heroes = record();
  // Comes last because a full hero set turns the Ok expected for slot 8 above into HeroMaxNum.
  for (int id = 1; id <= global::HeroSet::MaxNum; ++id) heroes->set(id, record());
  data_mgr::get("player_infor")->set("heroInfo", heroes);
  EXPECT_EQ(scriptOf(8)->isCanUse(8).result.name, "HeroMaxNum");
}

TEST_F(ClientItems, AreRequested) {
  const struct {
    int slot;
    Value choice;
    RecordRef sent;
  } cases[] = {
      {1, {}, record({{"index", 1}, {"count", 3}, {"args", record()}})},
      {9, 2, record({{"index", 9}, {"count", 3}, {"args", list({2})}})},
      {10, 101, record({{"index", 10}, {"desIdx", 101}})},
      {11, "李青", record({{"index", 11}, {"args", list({"李青"})}})},
      {12, {}, record({{"index", 12}, {"args", record()}})},
      {5, "x", record({{"bagType", 2}, {"index", 5}, {"args", list({"x"})}})},  // the base implementation
  };
  // A binding named sent would hide the fixture's member. If a call sent nothing, the previous
  // message would remain and its index would not match.
  for (const auto& [slot, choice, wanted] : cases) {
    scriptOf(slot)->sendUseItem(slot, 3, choice);
    EXPECT_TRUE(algo::isSameTable(sent, wanted)) << slot;
  }
}

// The code picks the row and the list fills its %s, so the 4 appears in the first line.
TEST_F(ClientItems, ShowTheResult) {
  const TestRows<settings::OpResultRow, &settings::OpResultRow::code> results{
      settings::OpResult, {{.code = 0, .text = Text("好")}, {.code = 13, .text = Text("空出%s格")}}};
  scriptOf(1)->onResult(13, list({4}));
  scriptOf(1)->onResult(0);
  EXPECT_EQ(shown, (std::vector<std::string>{"空出4格", "好"}));
}

// A parameter the item leaves out reads as an empty string, a name its script doesn't have gives
// no value and a log line, and an item without a row throws.
TEST_F(ClientItems, HaveParametersByName) {
  EXPECT_EQ(scriptOf(1)->getParam(1, "PriceId"), "900");
  EXPECT_EQ(scriptOf(1)->getParam(4, "PriceId"), "");
  EXPECT_FALSE(scriptOf(1)->getParam(1, "Energy"));
  EXPECT_TRUE(layer.logged("无效的物品1参数：Energy，物品逻辑填写错误，请联系策划~~~"));
  EXPECT_THROW(scriptOf(1)->getParam(99, "PriceId"), Error);
}

}  // namespace
}  // namespace kx::sc_item
