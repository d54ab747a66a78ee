#pragma once

#include "host/server/story.hpp"
#include "platform/services.hpp"
#include "settings/Story/Chapter.hpp"

namespace kx::host {

/// A clock that is set forward while a player rests.
struct RestingClock : platform::Clock {
  explicit RestingClock(double begin = 1'600'000'000) : time(begin) {}
  double time;

  std::optional<double> nowTick() override { return time * 1000; }
  double machineTime() override { return time; }
  double serverTime() override { return time; }
};

/// Simulates a sensible player: he fights on while he can, then repeats levels that he wins, and spends everything on
/// getting stronger.
class Career {
 public:
  /// `clock` must be the layer's clock.
  Career(Player& player, RestingClock& clock) : mPlayer(player), mClock(clock) {}

  /// Fights on through the story and its elite levels, up to the level `before`, exclusive.
  void climb(int before);
  static constexpr int kEnd = 2000;  // above all levels
  /// Spends the remaining energy on cleared levels, rests until it is full again, and runs the daily copies.
  void rest();
  /// Clears all levels before `level`, each once he wins most of the trial battles there, and gets ready for it.
  /// Returns how many of `kTrials` trial battles he wins.
  int walkTo(const settings::ChapterRow& level);
  static constexpr int kTrials = 20;
  static int trialsWon(const Player& player, const settings::ChapterRow& level);

  /// The first level from `from` that he hasn't cleared; 0 if there is none.
  int nextLevel(int from = 1) const;
  /// The number of attempts, by level.
  const std::map<int, int>& attempts() const { return mAttempts; }

 private:
  void useItems();
  void tryOn(int slot, egame::EquipPoint point);
  void forgeSpares();
  /// Buys an item until he has `count` of them, or can't afford more.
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

/// Runs `Career::walkTo` for a player of a server. `clock` is his own time, independent of the server's, and continues
/// with the next call.
int comeTo(Player& player, const settings::ChapterRow& level, RestingClock& clock);

}  // namespace kx::host
