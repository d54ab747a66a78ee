#pragma once

#include "host/server/story.hpp"
#include "platform/services.hpp"
#include "settings/Story/Chapter.hpp"

namespace kx::host {

/// Time passes at once while a player rests.
struct RestingClock : platform::Clock {
  explicit RestingClock(double begin = 1'600'000'000) : time(begin) {}
  double time;

  std::optional<double> nowTick() override { return time * 1000; }
  double machineTime() override { return time; }
  double serverTime() override { return time; }
};

/// How somebody with sense plays: he fights on while he can, then goes back to where he wins, and spends what he has
/// where it makes him stronger.
class Career {
 public:
  /// The clock is that of his layer.
  Career(Player& player, RestingClock& clock) : mPlayer(player), mClock(clock) {}

  /// Fights on through the story and its elite levels, up to this one.
  void climb(int before);
  static constexpr int kEnd = 2000;  // of all levels
  /// Until his energy has come back. What is left of it goes to what he can win, and the next goes first to the copies
  /// of the day.
  void rest();
  /// Clears one level after the other, each as soon as he has a fair chance there, until he has one at this level. Who
  /// walks on has the same way behind him. Gives how many of `kTrials` battles he would win.
  int walkTo(const settings::ChapterRow& level);
  static constexpr int kTrials = 20;

  /// The first level that he hasn't cleared, from this one on; 0 when there is none.
  int nextLevel(int from = 1) const;
  /// How often he has tried each level until he cleared it.
  const std::map<int, int>& attempts() const { return mAttempts; }

 private:
  void useItems();
  void tryOn(int slot, egame::EquipPoint point);
  void forgeSpares();
  /// As many of an item as are missing, or as he can pay for.
  void buy(int itemId, int count);
  void study();
  void learnMoves(int slot);
  void openAcupoints();
  void buyNeedles();
  void placeNeedles();
  void raiseRealms();
  void meetPeople();
  void takeGifts();
  void grow();

  int prepareFor(const settings::ChapterRow& level);
  void runCopies();
  void climb(int from, int before);
  void seekBreakItems();
  void repeat();
  bool wins(const StartChapter& request);

  Player& mPlayer;
  RestingClock& mClock;
  std::map<int, int> mAttempts;
};

/// Walks with the player to a level, and gives what `walkTo` gives. It takes place in his own time, which has nothing
/// to do with the server's: the next call goes on where this one ends.
int comeTo(Player& player, const settings::ChapterRow& level, RestingClock& clock);

}  // namespace kx::host
