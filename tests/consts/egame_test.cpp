/*
 * Checks that each described player attribute maps to a fight attribute of the same name.
 */
#include "consts/egame.hpp"

#include <gtest/gtest.h>

namespace kx::egame {
namespace {

TEST(Egame, PlayersAttributesKeepTheirNamesInFight) {
  for (const PlayerAttr attr : describedCodes(PlayerAttr()).members) EXPECT_EQ(codeName(inFight(attr)), codeName(attr));
}

}  // namespace
}  // namespace kx::egame
