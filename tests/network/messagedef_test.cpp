/*
 * Checks which messages are accepted, and what is logged about the others, by comparing payloads
 * with the templates of their ids. `message` builds the record of id and payload that `checkMsg`
 * expects. The cases run in a new layer each, so that the number of log lines belongs to one case,
 * and definitions made in a layer must end with it.
 */
#include "network/messagedef.hpp"

#include "base/json.hpp"
#include "global/global.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::messagedef {
namespace {

using test::TestLayer;

// A null `problem` means that the message is accepted. An empty one means that it is refused
// without a log line, and any other text is the end of the single line expected.
struct Case {
  const char* id;
  const char* payload;  // JSON; null for a message without payload
  const char* problem = nullptr;
};
constexpr const char* kSilent = "";

// Without a payload "msg" is an absent value, which is not the same as an empty record:
// "CS_ExpandBag" accepts the first and refuses the second.
Value message(const char* id, const char* payload) {
  return record({{"id", id}, {"msg", payload ? json::parse(payload) : Value()}});
}

TEST(CheckMsg, ComparesThePayloadWithItsTemplate) {
  const Case cases[] = {
      {"CS_ExpandBag", nullptr},
      {"CS_ExpandBag", "{}", kSilent},
      {"NoSuchMessage", nullptr},
      {"NoSuchMessage", "1", kSilent},
      {"SC_RecvServerTime", "12.5"},
      {"SC_RecvServerTime", "\"12\"", kSilent},
      {"CS_GetFactionRunBusinessTeamList", "{}"},
      {"CS_GetFactionRunBusinessTeamList", nullptr, "Check msg[CS_GetFactionRunBusinessTeamList]: "},
      {"OpResult", "{}"},
      {"OpResult", R"({"result": 1, "info": {"any": [1, "x", {}]}})"},
      {"OpResult", R"({"result": "1"})", "Check msg[OpResult]: Type of [result] is not consistent."},
      {"OpResult", R"({"more": 1})", "Check msg[OpResult]: Have no key[more] in []"},
      {"OpResult", R"({"result": {}})", "Check msg[OpResult]: "},
      {"CS_SetUseKongfu", R"({"1": 5, "2": 5, "10": 5})"},
      {"CS_SetUseKongfu", R"({"one": 5})", "Have no key[one] in []"},
      {"SC_SyncPlayerInfo", R"({"vipPayGive": {"vipMonthGiveDate": 3, "7": 1}})"},
      {"SC_SyncPlayerInfo", R"({"vipPayGive": {"vipDate": 3}})", "Have no key[vipDate] in [vipPayGive]"},
      {"SC_StartChapterRet", R"({"fightInfo": [{"fightInfo": [{}, {}, {"action": {"attk": [{"damage": ""}]}}]}]})",
       "Type of [fightInfo.1.fightInfo.3.action.attk.1.damage] is not consistent."},
  };
  for (const Case& it : cases) {
    TestLayer layer;
    EXPECT_EQ(checkMsg(message(it.id, it.payload)), it.problem == nullptr) << it.id << " " << it.payload;
    const bool silent = it.problem == nullptr || *it.problem == '\0';
    EXPECT_EQ(layer.lines.size(), silent ? 0u : 1u) << it.id;
    if (!silent) {
      EXPECT_TRUE(layer.lines.at(0).text.ends_with(it.problem)) << layer.lines.at(0).text;
    }
  }
}

TEST(CheckMsg, RejectsValuesThatAreNoMessages) {
  TestLayer layer;
  // The debug flag decides only about payloads that don't fit their template: {"more": 1} passes
  // while it is off. Values without a textual id are refused either way.
  for (const bool debug : {false, true}) {
    global::Debug = debug;
    for (const Value& bytes : {Value(), Value(3), Value("OpResult"), Value(record()), Value(record({{"id", 3}}))})
      EXPECT_FALSE(checkMsg(bytes));
    EXPECT_EQ(checkMsg(message("OpResult", "{\"more\": 1}")), !debug);
  }
}

TEST(CheckMsg, SanitisesKeysInTheLog) {
  TestLayer layer;
  EXPECT_FALSE(checkMsg(record({{"id", "OpResult"}, {"msg", record({{std::string(1000, 'x') + "\n", 1}})}})));
  EXPECT_FALSE(checkMsg(record({{"id", "OpResult"}, {"msg", record({{"a\nb", 1}})}})));
  // The first key alone has 1001 characters, so little room is left for the rest of the line.
  EXPECT_LT(layer.lines.at(0).text.size(), 1100u);
  EXPECT_TRUE(layer.logged("Have no key[a?b]"));
}

TEST(Define, AppliesToItsOwnLayerOnly) {
  {
    TestLayer layer;
    define("CheckName", 1);
    // Replaces the usual template by one without payload, so "{}" is refused here and accepted in
    // the next layer.
    define("OpResult");
    EXPECT_TRUE(checkMsg(message("CheckName", "5")));
    EXPECT_TRUE(checkMsg(message("OpResult", nullptr)));
    EXPECT_FALSE(checkMsg(message("OpResult", "{}")));
  }
  TestLayer layer;
  EXPECT_FALSE(checkMsg(message("CheckName", "5")));
  EXPECT_TRUE(checkMsg(message("OpResult", "{}")));
}

}  // namespace
}  // namespace kx::messagedef
