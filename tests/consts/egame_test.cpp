#include "consts/egame.hpp"

#include "base/convert.hpp"

#include <gtest/gtest.h>

namespace kx::egame {
namespace {

TEST(Egame, PlayersAttributesKeepTheirNamesInFight) {
  boost::mp11::mp_for_each<convert::Members<PlayerAttr>>([](auto member) {
    EXPECT_STREQ(boost::describe::enum_to_string(inFight(member.value), "none"), member.name);
  });
}

}  // namespace
}  // namespace kx::egame
