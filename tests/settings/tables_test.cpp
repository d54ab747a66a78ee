#include "consts/eopr.hpp"
#include "settings/Host/OpResult.hpp"
#include "settings/Player/MenPai.hpp"
#include "settings/Player/YueliLv.hpp"
#include "support/test_layer.hpp"
#include "support/test_rows.hpp"

#include <gtest/gtest.h>

#include <map>

namespace kx::settings {
namespace {

TEST(Tables, WhatFollowsFromOthersIsMade) {
  test::TestLayer layer;
  loadTables();
  const MenPaiStudyTourRow& women = MenPaiStudyTour[3];
  EXPECT_EQ(women.bossId, 10026);
  EXPECT_EQ(women.maleHead, "");
  EXPECT_EQ(women.femaleHead, "images/icon/renwu/emei_nv_t_hk.png");
  EXPECT_EQ(women.icon, MenPai[3].icon);
  EXPECT_EQ(MenPai[3].femaleHead, "images/icon/renwu/emei_nv_t.png");
  EXPECT_EQ(StudyTourLv[166].name.shown, StudyTourLv[165].name.shown);
  EXPECT_NE(StudyTourLv[16].info.shown, "");
  EXPECT_EQ(StudyTourLv[165].info.shown, "");
}

TEST(Tables, EveryOperationResultHasACode) {
  test::TestLayer layer;
  loadTables();
  std::map<int, std::string> names;
  for (const OpResultRow& row : OpResult) names[row.code] = row.id;
  eopr::init(names);

  using namespace eopr;
  for (const Result& result :
       {Ok, CheckNameTooLess, CheckNameTooLong, CheckNameFilter, LoginPlayerReName, FactionRepeatName,
        FactionNameNoNumber, FactionNameFilter, FactionDescFilter, UseItemLess, UseItemNumLess, UseItemError,
        UseItemEnergyErr, UseItemNoSpace, ItemCanNotUse, TitleHas, HeroMaxNum})
    EXPECT_NO_THROW(result.code()) << result.name;
}

}  // namespace
}  // namespace kx::settings
