#include "base/loop.hpp"

#include "base/algo.hpp"
#include "base/data_mgr.hpp"
#include "base/import.hpp"
#include "base/stream.hpp"
#include "support/test_folder.hpp"
#include "support/test_layer.hpp"

#include <fmt/core.h>
#include <gtest/gtest.h>

#include <unistd.h>

#include <thread>

/// Classes of a host.
namespace party {
struct Member : kx::Class<Member> {};
}  // namespace party
namespace guild {
struct Member : kx::Class<Member> {};
namespace fight {
struct Duel : kx::Class<Duel> {};
}  // namespace fight
}  // namespace guild

namespace kx::loop_test {

class CAnimal : public Class<CAnimal> {
 public:
  explicit CAnimal(int age = 1) : mAge(age) { order += "animal "; }

  int mAge;
  RecordRef mTags = record({{"wild", true}});
  static inline std::string order;
  KX_FIELDS(CAnimal, mAge, mTags)
};

class CHorse : public Class<CHorse, CAnimal> {
 public:
  explicit CHorse(int age = 2) : Class(age) { order += "horse "; }

  std::shared_ptr<CAnimal> mFriend;
  KX_FIELDS(CHorse, mFriend)

 protected:
  Value missing(std::string_view name) const override { return name == "legs" ? Value(4) : Value(); }
};

class CDay : public Class<CDay> {
 public:
  explicit CDay(int day = 0) : mMeals{day}, mRaces{day} {}

  std::vector<int> mMeals, mRaces;
  KX_FIELDS(CDay, mMeals, mRaces)
};

class CDiary : public Class<CDiary> {
 public:
  std::vector<std::shared_ptr<CDay>> mDays;
  std::array<std::optional<int>, 3> mMarks;
  std::optional<std::string> mTitle = "untitled";
  KX_FIELDS(CDiary, mDays, mMarks, mTitle)
};

/// A class defined by the host.
class Widget {
 public:
  explicit Widget(int) {}
  virtual ~Widget() = default;
  int touched = 0;
};

class CButton : public Class<CButton, Widget> {
 public:
  CButton() : Class(5) {}
  std::string mLabel = "ok";
  KX_FIELDS(CButton, mLabel)
};

TEST(Class, KnowsItsNamesAndBases) {
  test::TestLayer layer;
  CAnimal::order.clear();
  const auto horse = std::make_shared<CHorse>(7);
  EXPECT_EQ(CAnimal::order, "animal horse ");
  EXPECT_EQ(horse->mAge, 7);
  EXPECT_EQ(horse->getClassName(), "CHorse");
  EXPECT_TRUE(horse->isType("CHorse") && horse->isType("CAnimal"));
  EXPECT_FALSE(horse->isType("kx::loop_test::CHorse"));
  EXPECT_EQ(horse->super()->name, "CAnimal");
  EXPECT_EQ(Module("base.loop").classInfo().fullName, "Module");
}

TEST(Class, FieldsAreReachedByName) {
  test::TestLayer layer;
  CHorse horse;
  horse.set("mAge", 9);
  EXPECT_EQ(horse.mAge, 9);
  EXPECT_EQ(horse.get("mAge"), Value(9));
  EXPECT_EQ(horse.get("legs"), Value(4));
  EXPECT_TRUE(horse.get("wings").isAbsent());
  try {
    horse.set("wings", 2);
    ADD_FAILURE();
  } catch (const Error& error) {
    EXPECT_STREQ(error.what(), "Class 'CHorse' has no filed 'wings'.");
  }

  horse.assign(record({{"mTags", "tame"}, {"wings", 2}, {"mFriend", std::make_shared<CDay>()}, {"mAge", 3}}));
  EXPECT_EQ(horse.mAge, 3);
  for (const char* key : {"mTags", "wings", "mFriend"})
    EXPECT_TRUE(layer.logged("assign key `" + std::string(key) + "` is incompatible")) << key;
  EXPECT_TRUE(horse.eq(*record({{"mAge", 3}})));
  EXPECT_FALSE(horse.eq(*record({{"mAge", 4}})));
  EXPECT_TRUE(horse.eq(*record()));
}

TEST(Class, CountsObjectsByTheirOwnClass) {
  test::TestLayer layer;
  const auto kept = std::make_shared<CHorse>();
  for (int at = 0; at < 4; ++at) CAnimal();
  const ObjectRef copy = kept->clone()->clone();
  loop::dump();
  const std::string report = layer.lines.back().text;
  EXPECT_NE(report.find("CHorse"), std::string::npos);
  EXPECT_NE(report.find("       1        1\n"), std::string::npos);
  EXPECT_EQ(report.find("CAnimal"), std::string::npos);
  loop::dump(0);
  EXPECT_NE(layer.lines.back().text.find("       4        0\n"), std::string::npos);
}

TEST(Class, CopiesShareNothing) {
  test::TestLayer layer;
  CHorse horse(5);
  horse.mFriend = std::make_shared<CAnimal>(8);
  horse.mTags->set(horse.mFriend, "friend");
  const auto copy = std::dynamic_pointer_cast<CHorse>(horse.clone());
  ASSERT_NE(copy, nullptr);
  EXPECT_EQ(copy->mTags->get(copy->mFriend), Value("friend"));
  copy->mTags->set("wild", false);
  copy->mFriend->mAge = 1;
  EXPECT_EQ(copy->mAge, 5);
  EXPECT_EQ(horse.mTags->get("wild"), Value(true));
  EXPECT_EQ(horse.mFriend->mAge, 8);
  EXPECT_EQ(horse.toRecord()->boundClass, nullptr) << "a plain record";
}

TEST(Class, CopiesKeepEachObjectsOwnLists) {
  test::TestLayer layer;
  CDiary diary;
  for (int day = 0; day < 9; ++day) diary.mDays.push_back(std::make_shared<CDay>(day));
  const auto copy = std::dynamic_pointer_cast<CDiary>(diary.clone());
  for (int day = 0; day < 9; ++day) {
    EXPECT_EQ(copy->mDays.at(day)->mMeals, std::vector{day});
    EXPECT_EQ(copy->mDays.at(day)->mRaces, std::vector{day});
  }
}

TEST(Class, CopiesKeepEmptyFields) {
  test::TestLayer layer;
  const auto diary = std::make_shared<CDiary>();
  diary->mTitle.reset();
  diary->mMarks[1] = 5;
  diary->mDays = {nullptr, std::make_shared<CDay>(5), nullptr};
  for (const ObjectRef& object : {diary->clone(), loop::unmarshal(loop::marshal(diary)).object()}) {
    const auto copy = std::dynamic_pointer_cast<CDiary>(object);
    ASSERT_NE(copy, nullptr);
    EXPECT_EQ(copy->mTitle, std::nullopt);
    EXPECT_EQ(copy->mMarks, diary->mMarks);
    ASSERT_EQ(copy->mDays.size(), 3u);
    for (const std::size_t day : {0, 1, 2}) EXPECT_EQ(copy->mDays[day] == nullptr, day != 1) << day;
  }
}

TEST(Class, ObjectsAreSerialisedWithTheirClasses) {
  test::TestLayer layer;
  const auto horse = std::make_shared<CHorse>(5);
  const auto other = std::make_shared<CHorse>(6);
  horse->mFriend = other;
  other->mFriend = horse;  // a reference cycle

  platform::References sent;
  const std::string bytes = loop::marshal(horse, &sent);
  EXPECT_EQ(sent.size(), 1u);
  platform::References received;
  const auto read = std::dynamic_pointer_cast<CHorse>(loop::unmarshal(bytes, &received).object());
  ASSERT_NE(read, nullptr);
  const auto readFriend = std::dynamic_pointer_cast<CHorse>(read->mFriend);
  ASSERT_NE(readFriend, nullptr);
  EXPECT_EQ(readFriend->mAge, 6);
  EXPECT_EQ(readFriend->mFriend, read);
  EXPECT_EQ(received, sent);

  for (const auto& end : {horse, read}) std::dynamic_pointer_cast<CHorse>(end->mFriend)->mFriend = nullptr;
  EXPECT_THROW(loop::unmarshal("garbage"), Error);
  platform::Serialiser& serialiser = *layer->services().serialiser;
  const RecordRef foreign = record({{"classes", kx::list({"CStranger"})}, {"marshal", serialiser.encode(record())}});
  EXPECT_THROW(loop::unmarshal(serialiser.encode(foreign)), Error);
}

TEST(Class, ClassesOfAHostWithTheSameNameAreDistinct) {
  test::TestLayer layer;
  platform::Serialiser& serialiser = *layer->services().serialiser;
  const std::pair<ObjectRef, const char*> objects[] = {{std::make_shared<party::Member>(), "Member"},
                                                       {std::make_shared<guild::Member>(), "Member"},
                                                       {std::make_shared<guild::fight::Duel>(), "fight.fight.Duel"}};
  for (const auto& [object, former] : objects) {
    const std::string bytes = loop::marshal(object);
    EXPECT_EQ(&loop::unmarshal(bytes).object()->classInfo(), &object->classInfo());
    const Value envelope = *serialiser.decode(bytes);
    envelope.record()->set("classes", list({former}));
    EXPECT_EQ(loop::unmarshal(serialiser.encode(envelope)).object()->getClassName(), object->getClassName())
        << "written by an earlier version";
  }
  EXPECT_EQ(party::Member().classInfo().fullName, "party.Member");
}

TEST(Class, SharedRecordsAreSerialisedAsReferences) {
  test::TestLayer layer;
  CAnimal animal;
  platform::References sent{animal.mTags}, received = sent;
  const std::string bytes = loop::marshal(std::make_shared<CAnimal>(animal), &sent);
  const auto read = std::dynamic_pointer_cast<CAnimal>(loop::unmarshal(bytes, &received).object());
  EXPECT_EQ(read->mTags, animal.mTags);
  EXPECT_EQ(read->mTags->get("wild"), Value(true));
}

TEST(Class, RecordsAreSerialisedWithTheirObjects) {
  test::TestLayer layer;
  const std::string bytes = loop::marshal(record({{std::make_shared<CHorse>(5), std::make_shared<CAnimal>(6)}}));
  const Value names = layer->services().serialiser->decode(bytes)->record()->get("classes");
  EXPECT_TRUE(algo::isSameTable(names, list({"CHorse", "CAnimal"})));
  const Value read = loop::unmarshal(bytes);
  const auto [horse, animal] = *read.record()->begin();
  EXPECT_EQ(horse.object()->get("mAge"), Value(5));
  EXPECT_EQ(animal.object()->get("mAge"), Value(6));
  EXPECT_THROW(loop::marshal(5), Error);
}

TEST(Class, FailedSerialisationAddsNoReferences) {
  test::TestLayer layer;
  RecordRef deep = record();
  for (int level = 0; level < 600; ++level) deep = list({deep});
  platform::References sent;
  EXPECT_THROW(loop::marshal(list({std::make_shared<CAnimal>(), deep}), &sent), Error);
  EXPECT_TRUE(sent.empty()) << "both ends number the classes alike";
}

#ifdef KX_RELOADS  // the function names are available
TEST(Class, ShowsItsFunctions) {
  test::TestLayer layer;
  testing::internal::CaptureStdout();
  stream::CStringStream("x").dump("^.?can");
  const std::string shown = testing::internal::GetCapturedStdout();
  EXPECT_TRUE(shown.starts_with("class CStringStream\n{\n\tcanRead\t0x")) << shown;
  EXPECT_EQ(std::ranges::count(shown, '\t'), 4) << "each name once";
}
#endif

TEST(Loop, WritesTheStateOfTheThread) {
  test::TestLayer layer;
  state<data_mgr::Stores>().byName->set("player_infor", record({{"horse", std::make_shared<CHorse>(5)}}));
  const auto before = std::filesystem::current_path();
  const test::TestFolder folder;
  std::filesystem::current_path(folder.path());
  EXPECT_THROW(loop::list(), Error) << "there is no folder log";
  std::filesystem::create_directory("log");
  loop::list();
  const std::string fileName = fmt::format("log/DumpG_{:05}.dat", getpid());
  EXPECT_EQ(layer.count("Dump _G to " + fileName), 2);
  std::string another;
  std::thread([&] {
    const test::TestLayer other;
    loop::list();
    another = other.lines.back().text;
  }).join();
  EXPECT_NE(another, "Dump _G to " + fileName) << "all threads can do it at the same time";
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator("log"), {}), 2);
  std::ifstream file(fileName, std::ios::binary);
  const auto read = layer->services().serialiser->decode(std::string(std::istreambuf_iterator(file), {}));
  std::filesystem::current_path(before);
  ASSERT_TRUE(read);
  const Value player = read->record()->get("kx::data_mgr::Stores").record()->get("player_infor");
  EXPECT_EQ(player.record()->get("horse").record()->get("mAge"), Value(5));
}

TEST(Class, CanBeDerivedFromAClassOfTheHost) {
  test::TestLayer layer;
  const auto button = std::make_shared<CButton>();
  Widget& widget = *button;
  widget.touched = 1;
  EXPECT_TRUE(button->isType("CButton"));
  EXPECT_EQ(button->get("mLabel"), Value("ok"));
  EXPECT_EQ(button->super(), nullptr);
}

}  // namespace kx::loop_test
