#pragma once

/// The ids of the story's levels, and of the opponents and packages that depend on them. The normal levels are 1 to
/// 180, fifteen per stage, with two stages per tier. Each has an elite twin with its own opponent and packages.
namespace kx::settings {

constexpr int kLevels = 180;
constexpr int kLevelsOfStage = 15;
constexpr int kLevelsOfTier = 2 * kLevelsOfStage;
constexpr int kElite = 1000;

constexpr int eliteOf(int level) { return level + kElite; }
constexpr bool isElite(int levelId) { return levelId > kElite; }
/// The number from 1 to 180, also for an elite level.
constexpr int numberOf(int levelId) { return levelId % kElite; }
/// 1 to 12
constexpr int stageOf(int levelId) { return (numberOf(levelId) - 1) / kLevelsOfStage + 1; }
/// 1 to 15
constexpr int placeInStage(int levelId) { return (numberOf(levelId) - 1) % kLevelsOfStage + 1; }
/// 1 to 6
constexpr int tierOf(int levelId) { return (numberOf(levelId) - 1) / kLevelsOfTier + 1; }

// The reward packages of a level.
constexpr int firstClearOf(int levelId) { return (isElite(levelId) ? 100'500 : 100'000) + numberOf(levelId); }
constexpr int clearOf(int levelId) { return (isElite(levelId) ? 102'000 : 101'000) + numberOf(levelId); }

constexpr int eliteOpponentOf(int npcId) { return npcId + 20'000; }

}  // namespace kx::settings
