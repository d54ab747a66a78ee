/*
 * Recomputes what generated rows should contain and compares it with the tables: moves from arts,
 * elite levels from their twins, sign-ins from January, packages from ids. The last two tests
 * follow rewards instead, with Finds, which collects what a package can lead to through boxes and
 * fragments. The expected values are worked out here, so a rule that changes in the tables must be
 * changed here too.
 */
#include "settings/Activity/Gifts.hpp"
#include "settings/Activity/Tower.hpp"
#include "settings/Host/Kongfu.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Item/params.hpp"
#include "settings/Kongfu/Action.hpp"
#include "settings/Kongfu/Art.hpp"
#include "settings/Scene/Event.hpp"
#include "settings/Scene/Monster.hpp"
#include "settings/Scene/Price.hpp"
#include "settings/Scene/Scene.hpp"
#include "settings/Story/Chapter.hpp"
#include "support/test_rows.hpp"

#include <fmt/core.h>
#include <gtest/gtest.h>

#include <set>

/// Checks all generated rows against a second, independent implementation of their rules.
namespace kx::settings {
namespace {

TEST(Derivations, MovesDependOnTheArtAndItsSchedule) {
  for (const ArtRow& art : Art) {
    SCOPED_TRACE(art.id);
    std::vector<ActionRow> moves;
    // A move's id is the art's id and one more digit: move 10012 belongs to art 1001.
    for (const ActionRow& move : Action)
      if (move.id / 10 == art.id) moves.push_back(move);
    const int steps = static_cast<int>(std::ranges::count(MoveSchedule, art.schedule.id, &MoveScheduleRow::id));
    // With 5 steps in the schedule and a count of 3, an art has 3 moves. A wrong number ends the
    // test, because the loop below looks up a step for each move.
    ASSERT_EQ(moves.size(), std::min(steps, art.count.value_or(steps)));
    EXPECT_LE(art.moves.size(), moves.size());
    for (std::size_t at = 0; at < moves.size(); ++at) {
      const MoveScheduleRow& step = MoveSchedule[{art.schedule, static_cast<int>(at) + 1}];
      EXPECT_EQ(moves[at].name.shown, at < art.moves.size() ? art.moves[at].shown : "");
      const Value skill = at < art.skills.size() ? Value(art.skills[at].id) : Value();
      EXPECT_EQ(toValue(moves[at].skills).record()->get(1), skill);
      EXPECT_EQ(moves[at].rate, art.quality < step.rateFrom ? 0 : step.rate);
      // With icon 9, the moves show 9, 10, 6 and 7: picture 11 is in the next set and goes back by
      // 5. One subtraction is enough for five moves.
      int picture = art.icon + static_cast<int>(at);
      if ((picture - 1) / 5 != (art.icon - 1) / 5) picture -= 5;  // they come in sets of five
      EXPECT_EQ(moves[at].icon, fmt::format("images/icon/skill/{:03}.png", picture));
    }
  }
}

TEST(Derivations, ArmedKongfuRaisesTheMasteryOfItsWeapon) {
  const std::map<egame::KongfuAttrType, egame::PlayerAttr> masteries{
      {egame::KongfuAttrType::Hand, egame::PlayerAttr::Hand},
      {egame::KongfuAttrType::Knife, egame::PlayerAttr::Knife},
      {egame::KongfuAttrType::Sword, egame::PlayerAttr::Sword},
      {egame::KongfuAttrType::Qimen, egame::PlayerAttr::Qimen}};
  // The count is compared with a bool, so each level must list the mastery of its own weapon
  // exactly once and the other three not at all. Kung fu of a kind outside the map may list none
  // of the four.
  for (const KongfuRow& kongfu : Kongfu)
    for (const KongfuLv& level : kongfu.lvList)
      for (const auto& [kind, mastery] : masteries)
        EXPECT_EQ(std::ranges::count(level.attrs, mastery, &KongfuAttr::key), kind == kongfu.attrType) << kongfu.id;
}

TEST(Derivations, AnArtInheritsFromTheOneItIsBasedOn) {
  for (const ArtRow& art : Art) {
    const ArtRow* const before = Art.find(art.after);
    if (before == nullptr) continue;
    EXPECT_NE(art.title, "") << art.id;
    EXPECT_EQ(art.icon, before->icon) << art.id;
    EXPECT_GE(art.moves.size(), before->moves.size()) << art.id;
  }
}

TEST(Derivations, TheFragmentsForABookAreWorthTheBook) {
  for (const ItemRow& fragment : Item) {
    const ItemRow* const book = Item.find(fragment.produceId.value_or(0));
    if (book == nullptr || !book->kongfuId) continue;
    // If 20 fragments make a book and each is worth 50 points, the book must be worth 1000.
    EXPECT_EQ(*fragment.needNum * *fragment.point, book->point) << fragment.id;
    EXPECT_GT(fragment.price, 0) << fragment.id;
    EXPECT_GT(book->price, 0) << book->id;
  }
}

TEST(Derivations, AnEliteLevelCostsTwiceItsTwinThreeTimesADay) {
  for (int id = 1; id <= 180; ++id) {
    const ChapterRow &level = Chapter[id], &elite = Chapter[1000 + id];
    EXPECT_EQ(elite.energy, 2 * level.energy) << id;
    EXPECT_EQ(elite.firstEnergy, 2 * level.firstEnergy) << id;
    EXPECT_EQ(elite.times, 3) << id;
    EXPECT_FALSE(level.times) << id;
    for (const ChapterRow* either : {&level, &elite}) EXPECT_EQ(either->diffType == 2, id % 3 == 0) << id;
  }
}

TEST(Derivations, EachChamberOfTheTowerHasItsOwnPackage) {
  int price = 22'000;
  // Needs the chambers in ascending order. After the last one, price is one past its package, so
  // the check below asks for at least 54 chambers.
  for (const DengfengtowerCopiesRow& chamber : DengfengtowerCopies) EXPECT_EQ(chamber.pricesId, price++);
  EXPECT_GE(price, 22'054);
}

/// All months are like January, except for two books.
TEST(Derivations, AMonthHasItsOwnTwoBooks) {
  std::vector<SignRow> rows;  // without the other days that have rows of their own
  for (const SignRow& row : Sign)
    if (row.month == 1 || row.day == 4 || row.day == 7) rows.push_back(row);
  // Only January and days 4 and 7 of the other months are left, 31 + 22 = 53 rows, from which
  // finish must make all 366.
  SignRow::finish(rows);
  const TestRows<SignRow, &SignRow::month, &SignRow::day> calendar(Sign, std::move(rows));
  EXPECT_EQ(Sign.size(), 366u);
  const auto givenOn = [](int month, int day) { return Sign[{month, day}].typeId.value_or(0).id; };
  for (const SignRow& row : Sign) {
    if (row.day == 4 || row.day == 7) continue;
    int expected = givenOn(1, row.day);
    // Where January repeats its item of day 4 or 7, another month must give its own item of that
    // day.
    for (const int own : {4, 7})
      if (givenOn(1, row.day) == givenOn(1, own)) expected = givenOn(row.month, own);
    EXPECT_EQ(row.typeId.value_or(0).id, expected) << row.month << "/" << row.day;
    EXPECT_EQ(row.count, (Sign[{1, row.day}].count)) << row.month << "/" << row.day;
  }
}

/// Blue, purple and gold heroes of the same quality share a package.
TEST(Derivations, OpponentsPayThePackagesOfTheirScene) {
  for (const SceneRow& scene : Scene) {
    if (scene.type != 1) continue;
    for (const auto& [id, hero] : EventNpc[{scene.id, 6}].info) {
      // Hero 1143 has quality 4, so he pays the package of 1141, which is 11141. Hero 1162 has
      // quality 6 and keeps his own, 11162.
      const int quality = id / 10 % 10, first = id / 10 * 10 + 1;
      EXPECT_EQ(hero.priceId, 10'000 + (quality >= 3 && quality <= 5 ? first : id));
    }
    for (const auto& [visitor, ofFirstTier] : {std::pair(24, 502), {25, 548}, {26, 554}})
      EXPECT_EQ((Monster[{scene.id, visitor}].info.begin()->second.priceId), ofFirstTier + scene.lv - 1) << scene.id;
  }
}

/// What a player can find: also in boxes, and made from fragments.
struct Finds {
  std::set<int> packages{}, items{};

  void open(int packageId) {
    // An id is recorded before its contents are followed, so boxes that contain each other don't
    // recurse without end.
    if (!packages.insert(packageId).second) return;
    for (const PriceItem& entry : Price[packageId].itemInfo.rateInfo) take(entry.id);
  }
  void take(int itemId) {
    if (!items.insert(itemId).second) return;
    const ItemRow& item = Item[itemId];
    if (item.produceId && item.produceId->id > 0) take(item.produceId->id);
    // The meaning of params depends on the script, so they are read as a box only when the script
    // takes BoxParams.
    if (!hasParams<BoxParams>(item.scriptId.value_or(0))) return;
    if (const auto box = paramsOf<BoxParams>(item.params); box && box->PriceId) open(*box->PriceId);
  }
};

TEST(Derivations, ALevelPaysTheItemsThatItIsKnownFor) {
  for (const ChapterRow& level : Chapter) {
    Finds finds;
    finds.open(level.firstPrice);
    finds.open(level.price);
    for (const int item : {level.price1.id, level.price2.id})
      EXPECT_TRUE(finds.items.contains(item)) << "level " << level.id << " doesn't pay its item " << item;
  }
}

TEST(Derivations, WhatASceneShowsCanBeFoundThere) {
  for (const SceneRow& scene : Scene) {
    Finds finds;
    // Goes from the kinds of events to their results and the group of opponents that a result
    // meets in this scene. Events with rate 0 don't count, so an item that only they pay is
    // reported.
    for (const EventOneRow& kind : EventOne)
      for (const auto& [eventId, event] : kind.info)
        for (const auto& [resultId, result] : EventTwo[eventId].info)
          if (const MonsterRow* group = Monster.find({scene.id, result.type}); group != nullptr && event.rate > 0)
            for (const auto& [id, opponent] : group->info) finds.open(opponent.priceId);
    std::set<std::string> found;
    for (const int item : finds.items) found.insert(Item[item].name);

    const std::string &drop = scene.drop.shown, open = "《", close = "》";
    // Reads the titles between the brackets. Each search starts behind the last opening bracket,
    // so the loop moves on. Sizes are in bytes, since a bracket has several in UTF-8.
    for (std::size_t at = drop.find(open); at != std::string::npos; at = drop.find(open, at)) {
      at += open.size();
      const std::string title = drop.substr(at, drop.find(close, at) - at);
      EXPECT_TRUE(found.contains(title)) << scene.id << " " << title;
    }
    for (const int item : scene.dropList)
      EXPECT_TRUE(item == 0 || finds.items.contains(item)) << "nobody finds item " << item << " in scene " << scene.id;
  }
}

}  // namespace
}  // namespace kx::settings
