/*
 * Checks animations, mask bars, screen margins, sounds and purchase prompts through the lines they
 * write. The Client fixture is also the game server, and its screen, sounds and sent messages all
 * append to one list, so a test sees them in the order they happened. A test acts, for example by
 * pressing a button, and then compares the new lines. Tests that need another screen size or
 * system build their own layer.
 */
#include "common_fun/screen.hpp"

#include "common_fun/purchase_prompt.hpp"
#include "common_fun/sound.hpp"
#include "host/services/screen.hpp"
#include "platform/network.hpp"
#include "platform/player.hpp"
#include "support/test_layer.hpp"
#include "support/written_sounds.hpp"

#include <gtest/gtest.h>

namespace kx::common_fun {
namespace {

using Lines = std::vector<std::string>;

// Has used 2 energy purchases and no trade run today. The prompts work out from this what can
// still be bought.
class Player : public platform::OwnPlayer {
 public:
  double paid = 3000;
  double rmb = 1000;
  double getVipPayRmb() override { return paid; }
  bool cheakRmb(double amount) override { return rmb >= amount; }
  int getBuyEnergyCount() override { return 2; }
  int getBuyEnergyValue() override { return 120; }
  int getBuyRunBusinessCount() override { return 0; }
};

class Client : public testing::Test, protected platform::GameServer {
 protected:
  Lines lines;
  // The screen and the sounds are built from write, so lines and write have to be declared before
  // them, and the layer that points to them comes last.
  const host::Write write = [this](const std::string& line) { lines.push_back(line); };
  host::Screen screen{write};
  test::WrittenSounds sounds{write};
  Player player;
  test::TestLayer layer{1, nullptr, [this](Services& services) {
                          services.screen = &screen;
                          services.sounds = &sounds;
                          services.ownPlayer = &player;
                          services.gameServer = this;
                        }};

  void send(std::string_view name, const Value&) override { lines.push_back("sent " + std::string(name)); }
  /// What has been shown since the last call.
  Lines shown() { return std::exchange(lines, {}); }
};

TEST_F(Client, AnimationsRepeatOrDisappear) {
  // Sections don't end by themselves here. The cast reaches the host's class, which lets a test
  // end one by hand.
  const auto end = [](const std::shared_ptr<FlashAnim>& anim) { dynamic_cast<host::FlashAnim&>(*anim).endSection(); };
  const auto loop = getFlashAnim("a.sam", true, platform::AnimCallback{});
  setAnimVisible(loop.get(), true);
  EXPECT_EQ(shown(), (Lines{"a.sam appears", "a.sam plays effect"}));
  end(loop);
  EXPECT_EQ(shown(), Lines{"a.sam plays effect"});

  const auto once = getFlashAnim("b.sam", false, platform::AnimCallback{});
  once->playSection("intro");
  // The end of another section than "effect" changes nothing. After "effect" an animation that
  // doesn't repeat is hidden and paused.
  end(once);
  EXPECT_EQ(shown(), Lines{"b.sam plays intro"});
  once->playSection("effect");
  end(once);
  EXPECT_EQ(shown(), (Lines{"b.sam plays effect", "b.sam disappears", "b.sam pauses"}));

  bool isTold = false;
  // A callback of one's own takes the place of the repetition: although repeating is asked for,
  // "effect" is played once.
  const auto own = getFlashAnim("c.sam", true, platform::AnimCallback{[&](auto&&...) { isTold = true; }});
  own->playSection("effect");
  end(own);
  EXPECT_TRUE(isTold);
  EXPECT_EQ(shown(), Lines{"c.sam plays effect"});
}

TEST_F(Client, MaskBarsSlideTheirContent) {
  const auto parent = screen.newClipper();
  const auto place = [&](MaskBar& bar, double schedule) {
    // Dropping earlier lines makes sure that back() reads one written by setSchedule. It must
    // write at least one, as back() on an empty vector is undefined.
    shown();
    bar.setSchedule(schedule);
    return lines.back();
  };
  MaskBar flat = getMaskBar(Size{200, 10}, {screen.newSprite("hp.png")}, true, *parent);
  // A new bar starts at half. The content is shifted by size * (schedule - 100) / 100, so a width
  // of 200 at 50 gives -100.
  EXPECT_EQ(flat.getSchedule(), 50);
  EXPECT_EQ(lines.back(), "hp.png stands at -100, 0");
  // The schedule is limited to 0 to 100: 150 gives the full bar at 0, and -5 the empty one at
  // -200.
  EXPECT_EQ(place(flat, 150), "hp.png stands at 0, 0");
  EXPECT_EQ(flat.getSchedule(), 100);
  EXPECT_EQ(place(flat, -5), "hp.png stands at -200, 0");

  MaskBar upright = getMaskBar("bar.png", {screen.newSprite("mp.png")}, false, *parent);
  EXPECT_EQ(upright.size, (Size{100, 100}));
  EXPECT_EQ(place(upright, 75), "mp.png stands at 0, -25");
}

TEST(Screen, IsCentredBetweenMargins) {
  const struct {
    Size size;
    double x, y;
  } cases[] = {{{640, 960}, 0, 0}, {{640, 1136}, 0, 88}, {{1280, 960}, 320, 0}, {{1280, 1920}, 0, 0}};
  // The cases fit a design of 640 by 960, scaled to fit and centred. A height of 1136 leaves (1136
  // - 960) / 2 = 88 above, while 1280 by 1920 is exactly twice the design and has no margins.
  for (const auto& [size, x, y] : cases) {
    host::Screen screen({}, size);
    const test::TestLayer layer(1, nullptr, [&](Services& services) { services.screen = &screen; });
    const AbsPosInfo info = getAbsPosInfo();
    EXPECT_EQ(info.x, x);
    EXPECT_EQ(info.y, y);
    EXPECT_EQ(getAbsPos(400, 100).x, 400 - x);
    EXPECT_EQ(getAbsPos(400, 100).y, 100 - y);
  }
}

TEST_F(Client, SoundsFollowThePlayersSettings) {
  const std::string path = sounds.fullPath("hit.wav");
  playEffect("hit.wav", false);
  playEffectPlaying("hit.wav", true, false);
  // An empty name writes no line, so it is missing from the list below.
  playEffect("", false);
  playBackSound("bg.mp3");
  EXPECT_EQ(shown(), (Lines{"sound: " + path, "sound: " + path + " again and again, not yet", "music: bg.mp3"}));

  // With the settings off, a request to play stops what is running instead of being ignored.
  sounds.setup = {.isSound = false, .isBgMusic = false};
  playEffect("hit.wav", false);
  playBackSound("bg.mp3");
  EXPECT_EQ(shown(), (Lines{"all sounds stop", "the music stops"}));
}

TEST(Sounds, CompressedFilesUseThePlayerOfTheSystem) {
  const std::pair<const char*, std::string> cases[] = {
      {"android", "sound: "}, {"ios", "compressed sound: "}, {"win32", "compressed sound: "}, {"linux", ""}};
  for (const auto& [system, start] : cases) {
    std::string line;
    test::WrittenSounds sounds([&](const std::string& written) { line = written; }, system);
    const test::TestLayer layer(1, nullptr, [&](Services& services) { services.sounds = &sounds; });
    playOggEffect("hit.ogg", false);
    // On an unknown system nothing is written and the line stays empty.
    EXPECT_EQ(line, start.empty() ? "" : start + sounds.fullPath("hit.ogg")) << system;
  }
}

TEST_F(Client, EnergyIsBoughtAfterTwoPrompts) {
  showBuyEnergyNotice();
  screen.press("cancel");
  EXPECT_EQ(shown(), Lines{"msg_two [cancel+sure]: 您的体力不足，是否购买体力？"});

  showBuyEnergyNotice();
  screen.press("sure");
  // 2 of the 8 daily purchases are used, which leaves 6. Nothing is sent to the server before this
  // second prompt is confirmed.
  EXPECT_EQ(lines.back(), "message [cancel+sure]: 是否花费100元宝购买120点体力？\n今日还可购买6次，每日最多8次");
  screen.press("sure");
  EXPECT_EQ(lines.back(), "sent CS_BuyEnergy");
}

TEST_F(Client, TradeRunsAreBoughtAtTheirPrice) {
  showBuyRunBusinessNotice();
  EXPECT_EQ(lines.back(), "message [cancel+sure]: 是否花费50元宝购买1次跑商？\n今日还可购买1次，每日最多1次");
  screen.press("sure");
  EXPECT_EQ(lines.back(), "sent CS_BuyRunBusiness");
}

TEST_F(Client, PlayersWithoutMoneyAreOfferedTheShops) {
  // One less than the price of 50. The offer to recharge then comes in place of the price prompt,
  // so a single press leads to the shop.
  player.rmb = 49;
  showBuyRunBusinessNotice();
  screen.press("sure");
  EXPECT_EQ(shown(), (Lines{"msg_two [cancel+sure]: 您的元宝不足，是否前往充值？", "screen vip"}));
  showBuyMoneyNotice();
  screen.press("sure");
  EXPECT_EQ(shown(), (Lines{"msg_two [cancel+sure]: 您的银两不足，是否前往购买？", "screen buy_money: true"}));
}

}  // namespace
}  // namespace kx::common_fun
