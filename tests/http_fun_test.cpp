/*
 * Checks that URL escaping and the writing and reading of key=value pairs undo each other, on
 * malformed and random input too.
 */
#include "http_fun.hpp"

#include "base/algo.hpp"
#include "base/json.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::http_fun {
namespace {

TEST(HttpFun, EscapesBytes) {
  EXPECT_EQ(escape("aZ09._-* &=/+~é"), "aZ09._-*+%26%3D%2F%2B%7E%C3%A9");
  // Hex digits are read in both cases, a plus is a space, and a percent sign without two hex
  // digits after it stays as it is.
  EXPECT_EQ(unescape("a+b%4a%4A%2B%zz%4%"), "a bJJ+%zz%4%");
  std::string every;
  for (int byte = 0; byte < 256; ++byte) every += static_cast<char>(byte);
  EXPECT_EQ(unescape(escape(every)), every);
}

TEST(HttpFun, WritesPairs) {
  const RecordRef form = record({{"a", 0.5}, {"no", false}, {"b", "x y"}, {"c", true}});
  EXPECT_EQ(getUrlString(*form), "a=0.5&b=x+y&c=true");
  EXPECT_EQ(getCookieString(*form), "a=0.5; b=x+y; c=true;");
  EXPECT_EQ(getGetString("/path", *record()), "/path?");
}

TEST(HttpFun, ReadsPairs) {
  test::TestLayer layer;
  // Values are read as strings, even 1; of a repeated key the last value stays, and an empty key
  // is allowed.
  const std::pair<const char*, const char*> cases[] = {
      {"a=1&b=x%20y+z%26", R"({"a":"1","b":"x y z&"})"}, {"k=a=b&k=c", R"({"k":"c"})"}, {"=v", R"({"":"v"})"}};
  for (const auto& [text, expected] : cases) EXPECT_EQ(json::write(decodeHttpRequest(text)), expected);
  EXPECT_EQ(decodeHttpRequest(""), nullptr);
  EXPECT_TRUE(layer.lines.empty());
  for (const char* text : {"a=1&b", "a=1&", "a=1&&b=2"}) EXPECT_EQ(decodeHttpRequest(text), nullptr) << text;
  EXPECT_EQ(layer.count("解析httpRequest的参数格式错误!"), 3);
}

TEST(HttpFun, RoundTripsWhateverItAccepts) {
  test::TestLayer layer;
  // The length is given because the bytes include a zero, at which a plain C string would end.
  constexpr std::string_view kBytes("a2F%%%+&&===\x00\xE5", 14);
  int read = 0;
  for (int round = 0; round < 20'000; ++round) {
    std::string text(static_cast<std::size_t>(layer->random().between(1, 12)), 0);
    for (char& c : text) c = kBytes[static_cast<std::size_t>(layer->random().between(0, 13))];
    const RecordRef form = decodeHttpRequest(text);
    if (form == nullptr) continue;
    ++read;
    ASSERT_TRUE(algo::isSameTable(decodeHttpRequest(getUrlString(*form)), form)) << text;
  }
  // Rejected texts are skipped above, so this makes sure that enough of them were compared.
  EXPECT_GT(read, 5000);
}

}  // namespace
}  // namespace kx::http_fun
