/*
 * Plays many clients against the request handler in one thread, over loopback sockets. The fixture
 * gives each guest a client and a server end, applies the sync messages to the client's copies and
 * ends each batch of responses with a marker. One test sends random requests while the clock jumps
 * and items turn up, then compares the copies and the logged changes with the players. The other
 * calls the rule behind each request on a copy of the player and expects the request to have the
 * same effect.
 */
#include "base/algo.hpp"
#include "base/json.hpp"
#include "base/tick_mgr.hpp"
#include "global/Plaster.hpp"
#include "host/client/sync.hpp"
#include "host/network/connection.hpp"
#include "host/network/messages.hpp"
#include "host/player/equipment.hpp"
#include "host/player/results.hpp"
#include "host/server/gifts.hpp"
#include "host/server/kongfu.hpp"
#include "host/server/routines.hpp"
#include "host/server/study_tour.hpp"
#include "host/server/trade.hpp"
#include "network/messagedef.hpp"
#include "network/msgdefine.hpp"
#include "settings/Activity/Copies.hpp"
#include "settings/Host/OpResult.hpp"
#include "settings/Host/Shop.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Story/Chapter.hpp"
#include "support/full_bags.hpp"
#include "support/plain_sects.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

#include <boost/asio/io_context.hpp>

#include <cstdlib>

/// Sends random requests with random payloads, for players with full, nearly full and half empty bags. The environment
/// variable KX_REQUESTS sets their number, which also raises the number of players.
namespace kx::host {
namespace {

using boost::asio::ip::tcp;

int requests() {
  const char* wanted = std::getenv("KX_REQUESTS");
  return wanted == nullptr ? 20'000 : std::atoi(wanted);
}

struct Requests : testing::Test {
  static constexpr int kEnd = -1;  // the server time that marks the end of the responses to a request

  struct Guest {
    std::shared_ptr<Connection> connection;  // the client's end
    std::shared_ptr<Session> session;
    std::vector<std::string> answers;  // the names of the responses to the last request
    bool hasAll = false;               // of these
    bool isRefused = false;
    bool isDisconnected = false;
    RecordRef player, bags, meridians, acupoints;  // the client's copies
    std::map<std::string, Value> shops;            // by message
  };
  /// Amounts of currencies and items, under their names in the game log.
  using Holdings = std::map<std::string, double>;

  Store store;
  ChannelService channel;
  test::TestLayer layer{1, nullptr, [this](Services& services) { services.names = &store; }};
  msghandler::CMsgHandler handler{{}, true};
  // Declared before the acceptor and the guests, because sockets must be destroyed before their
  // io_context.
  boost::asio::io_context io;
  tcp::acceptor acceptor{io, tcp::endpoint(boost::asio::ip::address_v4::loopback(), 0)};
  std::vector<std::pair<std::string, Value>> supported;  // requests with their templates
  // One guest per 400 requests within the bounds: 20'000 requests give 50 guests, 100'000 give
  // 250. The vector must not grow later, as the callbacks hold references to its elements.
  std::vector<Guest> guests{static_cast<std::size_t>(std::clamp(requests() / 400, 50, 1000))};
  Random choices{1};  // separate from the layer's random numbers, which the test checks
  Holdings gained;    // by all players, according to the log

  void SetUp() override {
    layer.time = 1'800'000'000;
    startLayer(true);
    addRoutines(handler);
    for (const auto& [name, content] : msgdefine::templates())
      if (name.starts_with("CS_") && handler.getRoutine(name) != nullptr) supported.emplace_back(name, content);
    // Sorted so that a given random number picks the same request whatever the order of the
    // templates.
    std::ranges::sort(supported, {}, [](const auto& message) { return message.first; });
    for (int number = 0; number < std::ssize(guests); ++number) welcome(number);
  }

  void welcome(int number) {
    Guest& guest = guests[number];
    // The old connection is about to be replaced, and its closing must not mark the guest as
    // disconnected again.
    if (guest.connection != nullptr) guest.connection->onClosed = {};
    tcp::socket socket(io);
    // The connection waits in the acceptor's queue until accept() takes it below, so one thread
    // can do both ends.
    socket.connect(acceptor.local_endpoint());
    guest.connection = std::make_shared<Connection>(std::move(socket));
    guest.connection->onFrame = [&guest](std::string_view frame) {
      algo::unpackMessage(guest.connection, frame, [&](const Value& envelope) -> Value {
        EXPECT_TRUE(messagedef::checkMsg(envelope));
        const std::string& name = *envelope.record()->get("id").text();
        const Value& msg = envelope.record()->get("msg");
        if (name == "SC_SyncPlayerInfo") syncPlayer(*guest.player, msg);
        if (name == "SC_SyncItemInfo") syncItems(*guest.bags, msg);
        if (name == "SC_SyncMeridian") syncMeridian(*guest.meridians, msg);
        if (name == "SC_UpdateAcupointInfo") syncMeridian(*guest.acupoints, msg);
        if (name.ends_with("ShopItemRet")) guest.shops[name] = msg.record()->get("items");
        // A true server time differs from kEnd, so the answer to CS_GetServerTime doesn't end the
        // batch.
        guest.hasAll = name == "SC_RecvServerTime" && msg == Value(kEnd);
        if (!guest.hasAll) guest.answers.push_back(name);
        if (msg.record() != nullptr && msg.record()->get("result").number()) checkResult(guest, *msg.record());
        return true;
      });
    };
    guest.connection->onClosed = [&guest] { guest.isDisconnected = true; };
    guest.isDisconnected = false;
    guest.connection->start();
    const auto connection = std::make_shared<Connection>(acceptor.accept());
    connection->start();
    guest.session = std::make_shared<Session>(connection, store, channel);
    // The number is the login name, so a returning guest finds his account and its character
    // again.
    guest.session->login = store.logIn(std::to_string(number));
    const std::int64_t id = guest.session->login->accountId;
    if (store.character(id) == nullptr) store.addCharacter(newcomer(id, number % 10 + 1));
    const bool isBackAtOnce = guest.player != nullptr && any(0, 9) > 0;  // the client keeps its data
    if (isBackAtOnce) return guest.session->take(store.character(id));
    // No handler runs until ask() polls, so these records exist before a sync message dereferences
    // them. Fresh ones stand for a restarted client, which needs the whole player again.
    guest.player = record();
    guest.bags = record();
    guest.meridians = record();
    guest.acupoints = record();
    ask(guest, "CS_RequestPlayer", record());
  }

  /// A refusal must have a value for each placeholder in its text.
  static void checkResult(Guest& guest, const Record& answer) {
    const settings::OpResultRow& result = settings::OpResult[fromValue<int>(answer.get("result"))];
    if (result.id == eopr::Ok.name) return;
    guest.isRefused = true;
    const Record* values = answer.get("info").record();
    EXPECT_EQ(values == nullptr ? 0 : values->length(), result.values) << result.id;
  }

  /// Refers to rows that have been deleted since he was saved.
  static void outlive(PlayerData& data) {
    constexpr int kDeleted = 7777;
    for (auto& [point, piece] : data.equips) piece.typeId = kDeleted;
    for (const int slot : {1, 3, 5}) data.items[slot] = {.typeId = kDeleted, .count = 5};
    // Copied first, because inserting slot 3 can move the elements of the container.
    const LearnedKongfu known = data.kongfu.at(1);
    data.kongfu[3] = known;
    // Slots 1 and 3 stay valid, so the list below mixes a usable kongfu with deleted ones.
    for (const int slot : {2, 4}) data.kongfu[slot].typeId = kDeleted;
    data.info.useKongfuList = {2, 1, 4};
    data.meridianInfo = {{1, {{101, {.typeId = kDeleted, .value = {}}}, {199, {}}}}, {kDeleted, {{kDeleted, {}}}}};
    data.opening.acupointId = data.info.sceneId = kDeleted;
    data.info.heroInfo[1] = {1, kDeleted, data.eventTime + 1e5};
    data.info.titleInfo.activation[kDeleted] = {data.eventTime};
    data.info.titleInfo.useId = kDeleted;
    data.info.chapter[kDeleted].isPass = data.info.drama[kDeleted] = true;
    data.info.despairInfo = {data.eventTime, {{kDeleted, 1}}};
    data.info.buyDespairCountInfo.countInfo[kDeleted] = 1;
    data.info.studyTour.yueli[kDeleted].lv = 1;
    data.info.studyTour.class_ = kDeleted;
    data.info.summonInfo[kDeleted].times = data.purchases.count[kDeleted] = data.waits[kDeleted] = 1;
    data.tower.next = data.tower.best = kDeleted;
  }

  /// Every other player is a veteran with plenty of everything.
  Player newcomer(std::int64_t id, int sect) {
    const std::string name = "段青" + std::to_string(id);
    std::optional<Player> joined = Player::create(id, name, sect, egame::Male);
    // A sect may refuse a gender, so the other is tried before the next sect. After sect 10 comes
    // sect 1, and the recursion ends as soon as one accepts.
    if (!joined) joined = Player::create(id, name, sect, egame::Female);
    if (!joined) return newcomer(id, sect % 10 + 1);  // the sect is closed
    PlayerData data = joined->data();
    // This comes before the split into beginners and veterans so that both kinds include outdated
    // players: 10 is an outdated beginner, 15 an outdated veteran and 7 a plain veteran.
    if (id % 5 == 0) outlive(data);
    if (id % 2 == 0) return Player(std::move(data));
    data.info.money = data.info.rmb = data.info.point = data.info.prestige = 1e8;
    for (const settings::ChapterRow& level : settings::Chapter) data.info.chapter[level.id].isPass = level.id % 9 != 0;
    Player veteran(std::move(data));
    veteran.addYueliExp(1e6);
    return veteran;
  }
  /// Gives the player a random item, so that over time all items are used.
  void find(const Guest& guest) {
    const auto character = store.character(guest.session->login->accountId);
    const settings::ItemRow& item = settings::Item[anyId(settings::Item)];
    const bool isUnfinished = item.scriptId == 3 && item.params[0].empty();  // boxes that nobody pays
    if (!isUnfinished) character->player.addItem(item.id, any(1, 30), elog::LogItem::UseItemGet);
  }

  int any(int min, int max) { return static_cast<int>(choices.between(min, max)); }

  template <class Row, auto... keys>
  int anyId(const settings::Table<Row, keys...>& table) {
    // Picks by position, so gaps between the ids don't matter. The table must not be empty.
    return table.begin()[any(0, static_cast<int>(table.size()) - 1)].id;
  }

  int anyNumber() {
    // Two thirds of the draws end in the default, small numbers that suit slots and counts.
    // Chapters get 2 in 30, the range from 1 to 200 gets 4 in 30, and the other four cases get 1
    // each.
    switch (any(0, 29)) {
      case 0: return -1;
      case 1: return 1'000'000'000;
      case 2: return anyId(settings::Copies);
      case 3: return anyId(settings::Item);
      case 4:
      case 5: return anyId(settings::Chapter);
      case 6:
      case 7:
      case 8:
      case 9: return any(1, 200);
      default: return any(1, 5);
    }
  }

  /// A random payload that the template allows.
  Value anything(const Value& like) {
    if (like.number()) return anyNumber();
    if (like.text()) return *like.text() == "ALL" ? Value(record({{1, anyNumber()}})) : Value("段青");
    if (like.record() == nullptr) return like.isAbsent() ? Value() : Value(any(0, 1) == 1);
    const RecordRef made = record();
    // Fields are left out one time in ten, to test incomplete requests. A list gets up to three
    // entries, under their position or under a number such as 3 * 2.5 = 7.5, so it may have gaps
    // and fractional keys.
    for (const auto& [key, field] : *like.record()) {
      if (key == Value(1))  // a list, whose entries may have any numbers
        for (int entry = any(0, 3); entry > 0; --entry)
          made->set(any(0, 1) == 1 ? entry : anyNumber() * 2.5, anything(field));
      else if (any(0, 9) > 0)
        made->set(key, anything(field));
    }
    return made;
  }

  // Called with -1 before the requests and 1 after them, so the sum is the net change: 100 held at
  // first and 130 at last leave 30. The keys must match those that readLog() builds.
  static void addHoldings(const Player& player, int sign, Holdings& sum) {
    const PlayerInfo& info = player.info();
    const std::string id = "plrId=" + std::to_string(info.id);
    for (const auto& [currency, held] : {std::pair("money ", info.money), {"rmb ", info.rmb}, {"point ", info.point}})
      sum[currency + id] += sign * held;
    for (const auto* bag : {&player.data().items, &player.data().equips})
      for (const auto& [slot, item] : *bag)
        sum["item " + id + " typeId=" + std::to_string(item.typeId)] += sign * item.count;
    // An item placed in an acupoint has left the bag but is still held, so it counts as one.
    for (const auto& [meridian, acupoints] : player.data().meridianInfo)
      for (const auto& [acupoint, open] : acupoints)
        if (open.typeId != 0) sum["item " + id + " typeId=" + std::to_string(open.typeId)] += sign;
  }
  void readLog() {
    // The text before " change=" is the key, and the eight characters of that mark are skipped:
    // "plrId=3 change=-20" on the channel "money" adds -20 to "money plrId=3".
    for (const auto& line : layer.lines)
      if (const auto end = line.text.find(" change="); end != std::string::npos)
        gained[line.channel + " " + line.text.substr(0, end)] += std::stod(line.text.substr(end + 8));
    // Without this, the next call would count the same lines again.
    layer.lines.clear();
  }

  /// Choosing something that a box doesn't offer is the only error that can be logged.
  static bool isFine(const test::TestLayer::Line& line) {
    const bool isWrongChoice = line.text.starts_with("道具脚本8") || line.text.starts_with("无效的物品");
    return isWrongChoice || line.level == platform::Logger::Level::Info || line.level == platform::Logger::Level::Must;
  }

  static void expectSame(const Value& onServer, const RecordRef& onClient, const char* except = "") {
    // Writes the server's value into the client's copy, so that the excepted field compares equal.
    onClient->set(except, onServer.record()->get(except));
    // Walks the fields of both sides, since one that a single side has would otherwise go
    // unnoticed.
    for (const Value& either : {onServer, Value(onClient)})
      for (const auto& [field, unused] : *either.record()) {
        const Value &server = onServer.record()->get(field), &client = onClient->get(field);
        EXPECT_TRUE(server == client || algo::isSameTable(server, client))
            << kx::textOf(field) << ": " << json::write(record({{"server", server}, {"client", client}}));
      }
  }

  void ask(Guest& guest, const std::string& name, const Value& msg) {
    // Delivers what earlier steps have sent, such as passTime(), so that it isn't taken for a
    // response to this request.
    io.poll();
    guest.answers.clear();
    guest.hasAll = guest.isRefused = false;
    const Random dice = layer->random();
    // The marker is sent in the same call after the handler's own responses, and the handler's
    // verdict is passed on unchanged.
    guest.session->handle([&] {
      const bool isDone = handleMessage(handler, *guest.session, name, msg);
      guest.session->send("SC_RecvServerTime", kEnd);
      return isDone;
    });
    // Each turn runs at most one handler, for either end, and waits up to a millisecond for it. If
    // the marker doesn't come, the loop gives up after 1000 turns.
    for (int tries = 1000; !guest.hasAll && !guest.isDisconnected && tries > 0; --tries)
      io.run_one_for(std::chrono::milliseconds(1));
    EXPECT_TRUE(!guest.isRefused || layer->random() == dice) << name << " was refused after drawing random numbers";
  }
};

/// Invalid requests close the connection, all others get a response. A refusal has drawn no random numbers. In the end,
/// the clients' copies equal the players on the server, and the game log explains every change.
TEST_F(Requests, GetResponsesAndKeepClientAndLogConsistent) {
  const auto playerOf = [&](const Guest& guest) -> Player& {
    return store.character(guest.session->login->accountId)->player;
  };
  Holdings changed;
  for (const Guest& guest : guests) addHoldings(playerOf(guest), -1, changed);
  layer.lines.clear();
  int answered = 0;
  for (int left = requests(); left > 0; --left) {
    const int number = any(0, static_cast<int>(guests.size()) - 1);
    Guest& guest = guests[number];
    const auto& [name, content] = supported[any(0, static_cast<int>(supported.size()) - 1)];
    Value msg = anything(content);
    const int chamber = playerOf(guest).data().tower.next;  // random ids hardly ever name it
    if (name == "CS_StartChapter" && chamber != 0 && any(0, 1) == 1)
      msg = record({{"id", chamber}, {"type", StartChapter::kTower}});
    // Random shop types and items would seldom match, so half of the purchases name a real
    // article.
    if (name == "CS_ShopBuy" && any(0, 1) == 1) {
      const settings::ShopRow& article = settings::Shop.begin()[any(0, static_cast<int>(settings::Shop.size()) - 1)];
      msg = record({{"shopType", code(article.shopType)}, {"itemId", article.itemId.id}, {"count", 1}});
    }
    const std::string asked = name + (msg.record() == nullptr ? "" : json::write(msg));
    // One step in ten jumps by up to 20'000 forwards or 2'000 back, so the rules also meet a clock
    // that goes backwards.
    layer.time += any(0, 9) == 0 ? any(-2'000, 20'000) : 1;
    if (left % 5000 == 0) tick_mgr::process(1000, *layer.tick += 1000);  // more often takes much longer
    find(guest);
    Player& player = playerOf(guest);
    if (any(0, 19) == 0) leaveSpace(player, kSpaces[any(0, 4)], [&] { find(guest); });
    if (any(0, 19) == 0) guest.session->passTime();
    ask(guest, name, msg);
    if (guest.isDisconnected) {
      // Omitted fields can make a record invalid, which justifies closing the connection. A list
      // is valid with any entries, so for it a disconnection is an error.
      EXPECT_TRUE(content.record()->get(1).isAbsent()) << asked << " is a valid list";
      welcome(number);
    } else {
      ASSERT_FALSE(guest.answers.empty()) << asked;
      ++answered;
      for (const auto& line : layer.lines) ASSERT_TRUE(isFine(line)) << asked << ": " << line.text;
    }
    readLog();
  }
  EXPECT_GT(answered, requests() / 2);

  for (Guest& guest : guests) {
    // Brings what depends on the time up to date and lets the last messages arrive, until nothing
    // happens for 10 ms.
    guest.session->passTime();
    while (io.run_one_for(std::chrono::milliseconds(10)) != 0) continue;
    const Player& player = playerOf(guest);
    addHoldings(player, 1, changed);
    expectSame(player.playerInfo(), guest.player, "timeEnergy");  // it changes without a message
    expectSame(player.itemInfo(), guest.bags);
    expectSame(toValue(player.data().meridianInfo), guest.meridians);
    expectSame(player.acupointInfo(), guest.acupoints);
    for (const auto& [shop, items] : stockFor(player)) expectSame(items, guest.shops[stockMessageOf(shop)].record());
  }
  readLog();
  // A change without a log line fails, because gained[what] is then 0.
  for (const auto& [what, amount] : changed) EXPECT_EQ(gained[what], amount) << what;
}

/// Each request must map its name and fields to the right rule. Without money, the rules that cost some must refuse.
TEST_F(Requests, RunTheRulesOfTheirNames) {
  using egame::BagType;
  constexpr EquipPlace coat{BagType::Item, 1}, nextCoat{BagType::Item, 2}, ring{BagType::Item, 3};
  Guest& guest = guests[0];
  Player& player = store.character(guest.session->login->accountId)->player;
  PlayerData data = player.data();
  data.items.clear();
  data.kongfu.erase(data.kongfu.begin() + 1, data.kongfu.end());
  data.info.useKongfuList = {1};
  const int breakItem = breakItemsOf(data.kongfu[1])[1], shards = global::Plaster::PlasterId;
  // Slots are numbered from 1 in this order, and the payloads rely on it: 7 holds the shards that
  // are sold and 8 the break item.
  for (const int typeId : {9512140, 9512240, 9518110, 9512140, 9520110, 95321100, shards, breakItem}) {
    BagItem item = newItem(typeId);
    item.count = settings::Item[typeId].equipPoint ? 1 : 50;
    data.items[static_cast<int>(data.items.size()) + 1] = item;
  }
  // Assigns to the player in the store, so that the session works with the new data too.
  player = Player(std::move(data));

  // The purchase among the cases needs this article, so it has to stay in scope while they run.
  const settings::TestRows<settings::ShopRow> articles(
      settings::Shop, {{.id = 1, .shopType = egame::ShopType::Mysterious, .itemId = 9541542, .num = 2, .price = 10}});
  const settings::HostSects sects;
  const auto nothing = [](Player&) { return Outcome(); };
  // The cases share one player and build on each other: fuseBack undoes the fusion before it, and
  // the study tour must begin before it can be changed, broken or ended. Keep the order.
  const struct {
    const char* request;
    const char* payload;
    const char* answer;
    // The expected call shows how a payload is read. Forging takes the keys whose value is true,
    // so {"3": false, "4": true} becomes {4}. The kongfu list is ordered by numeric key, so {"10":
    // 1, "2": 2} becomes {2, 1}.
    std::function<Outcome(Player&)> rule;
  } cases[] = {
      {"CheckName", "\"李青\"", "CheckNameRet", nothing},
      {"CS_GetServerTime", "null", "SC_RecvServerTime", nothing},
      {"CS_SyncMeridian", "null", "SC_SyncMeridian", nothing},
      {"CS_ForgeEquip", R"({"bagType": 2, "idx": 1, "equips": {"3": false, "4": true}})", "SC_ForgeEquipRet",
       [&](Player& p) { return forge(p, coat, {4}); }},
      {"CS_InheritEquip", R"({"srcBagType": 2, "srcIdx": 1, "descBagType": 2, "descIdx": 2})", "SC_InheritEquipRet",
       [&](Player& p) { return inherit(p, coat, nextCoat); }},
      {"CS_FusionEquip", R"({"srcBagType": 2, "srcIdx": 1, "descBagType": 2, "descIdx": 3, "attrIdx": 2})",
       "SC_FusionEquipRet", [&](Player& p) { return fuse(p, coat, ring, 2); }},
      {"CS_FusionEquipBack", R"({"bagType": 2, "idx": 3})", "SC_FusionEquipBackRet",
       [&](Player& p) { return fuseBack(p, ring); }},
      {"CS_SellItems", R"({"-1": {"idx": 7, "count": 2}})", "SC_SellItemsRet",
       [](Player& p) { return sellItems(p, {{7, 2}}); }},
      {"CS_ResolveItem", "[5]", "SC_ResolveItemRet", [](Player& p) { return resolveItems(p, {5}); }},
      {"CS_Compose", "[6]", "SC_ComposeRet", [](Player& p) { return compose(p, {6}); }},
      {"CS_Casting", R"({"classId": 5, "count": 2})", "SC_CastingRet",
       [](Player& p) { return cast(p, {egame::ItemType::Plaster, 2}); }},
      {"CS_ShopBuy", R"({"shopType": 1, "itemId": 9541542, "count": 2})", "SC_ShopBuyRet",
       [](Player& p) { return buy(p, {egame::ShopType::Mysterious, 9541542, 2}); }},
      {"CS_GetFightGift", R"({"idx": 2})", "SC_GetFightGiftRet", [](Player& p) { return takeFightGift(p, {2}); }},
      {"CS_KongfuPowerLv", R"({"idx": 1})", "SC_KongfuPowerLvRet", [](Player& p) { return raiseRealm(p, {1}); }},
      {"CS_WuXueBreachItem", R"({"kongfuIdx": 1, "slotIdx": 2})", "SC_WuXueBreachItemRet",
       [](Player& p) { return addBreachItem(p, {1, 2}); }},
      {"CS_UseMenPaiKongfu", R"({"class": 1, "index": 3})", "SC_UseMenPaiKongfuRet",
       [](Player& p) { return learnFromSect(p, {1, 3}); }},
      {"CS_SetUseKongfu", R"({"10": 1, "2": 2})", "SC_SetUseKongfuRet",
       [](Player& p) { return setUseKongfu(p, {2, 1}); }},
      {"CS_StudyTourIn", R"({"class": 2})", "SC_StudyTourInRet", [](Player& p) { return beginTour(p, {2}); }},
      {"CS_StudyTourChangeRole", "{}", "OpResult", [](Player& p) { return changeRole(p, {}); }},
      {"CS_StudyTourChangeExp", "{}", "SC_StudyTourChangeExpRet", [](Player& p) { return changeExp(p, {}); }},
      {"CS_StudyTourBreak", "{}", "SC_StudyTourBreakRet", [](Player& p) { return breakTour(p, {}); }},
      {"CS_StudyTourOut", "{}", "SC_StudyTourOutRet", [](Player& p) { return endTour(p, {}); }},
  };
  for (const auto& [request, payload, answer, rule] : cases) {
    Player expected = player;
    // The rule runs twice, here and in the session, and has to draw the same random numbers both
    // times. Restoring them below ensures that.
    const Random dice = layer->random();
    // Success is required, since two refusals would also leave equal players.
    EXPECT_EQ(expected.attempt(rule).result.name, eopr::Ok.name) << request;
    layer->random() = dice;
    // A rule that spent money or rmb on the copy has a price, so with an empty purse it must
    // refuse.
    if (expected.info().money < player.info().money || expected.info().rmb < player.info().rmb) {
      PlayerData purse = player.data();
      purse.info.money = purse.info.rmb = 0;
      EXPECT_EQ(Player(std::move(purse)).attempt(rule).result.name, results::CostLess.name) << request;
    }
    ask(guest, request, json::parse(payload));
    ASSERT_FALSE(guest.answers.empty()) << request;
    // Sync messages may come before the answer, so the last one counts.
    EXPECT_EQ(guest.answers.back(), answer);
    EXPECT_EQ(json::write(toValue(player.data())), json::write(toValue(expected.data()))) << request;
  }
}

}  // namespace
}  // namespace kx::host
