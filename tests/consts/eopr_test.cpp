/*
 * Checks how named results get their codes from the OpResult table, and which tables a start
 * refuses. The first test calls init directly; the second changes a copy of the shipped rows and
 * compares the error of a host's start with that of the build.
 */
#include "consts/eopr.hpp"

#include "host/commands/texts.hpp"
#include "settings/Host/OpResult.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

namespace kx::eopr {
namespace {

TEST(Eopr, ResultsGetTheirCodesFromTheTable) {
  test::TestLayer layer;
  EXPECT_THROW(Ok.code(), Error);
  // An empty table is refused, while one without TitleHas passes; that gap shows when its code is
  // asked for.
  EXPECT_THROW(init({}), Error);
  init({{0, "Ok"}, {5, "UseItemLess"}});
  EXPECT_EQ(Ok.code(), 0);
  EXPECT_EQ(UseItemLess.toValue(), Value(5));
  EXPECT_THROW(TitleHas.code(), Error);
  init({{0, "Ok"}, {7, "UseItemLess"}});
  EXPECT_EQ(UseItemLess.code(), 7);
}

/// What the start of any host says of the table, and what the build says, which starts the small server.
std::pair<std::string, std::string> problemsOf(const std::vector<settings::OpResultRow>& rows) {
  const settings::TestRows results(settings::OpResult, rows);
  const auto problemOf = [](auto start) -> std::string {
    try {
      start();
      return "";
    } catch (const Error& error) {
      return error.what();
    }
  };
  // Whatever printTexts writes is captured and dropped, to keep it out of the output of the tests.
  testing::internal::CaptureStdout();
  const std::string problemOfBuild = problemOf(&host::printTexts);
  testing::internal::GetCapturedStdout();
  return {problemOf([] {
            test::TestLayer layer;
            host::startLayer(true);
          }),
          problemOfBuild};
}

TEST(Eopr, AHostAddsResultsOfItsOwn) {
  using Problems = std::pair<std::string, std::string>;
  const std::vector<settings::OpResultRow> rows(settings::OpResult.begin(), settings::OpResult.end());
  EXPECT_EQ(problemsOf(rows), Problems());

  const std::string missing = "OpResult has no row \"CheckNameTooLess\"";
  auto changed = rows;
  // This relies on CheckNameTooLess being the second shipped row.
  changed[1].id = "CheckNameToLess";
  EXPECT_EQ(problemsOf(changed), Problems(missing, missing));

  const std::string twice = "OpResult 5000: \"Ok\" has a row already";
  changed = rows;
  changed.push_back({.code = 5000, .id = "Ok"});
  EXPECT_EQ(problemsOf(changed), Problems(twice, twice));

  changed.back().id = "GuildWarOver";
  // A name that nobody lists stops the build, but a host starts with it.
  EXPECT_EQ(problemsOf(changed),
            Problems("", "OpResult 5000: neither eopr::kAll nor results::kAll lists \"GuildWarOver\""));
  EXPECT_EQ(problemsOf({rows.begin(), rows.end() - 1}).first, "") << "the small server's own";
}

}  // namespace
}  // namespace kx::eopr
