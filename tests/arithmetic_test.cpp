#include "support/test_folder.hpp"

#include <gtest/gtest.h>

#include <cstdlib>

namespace kx {
namespace {

/// Where a processor can, compilers like to join a * b + c into one step, which rounds once and not twice. A phone's
/// battle would then be another one than the server's.
TEST(Arithmetic, TakesTheSameStepsOnEveryProcessor) {
  const test::TestFolder folder;
  const auto isJoined = [&](const std::string& source, const std::string& flags) {
#ifdef __x86_64__
    const std::string capable = " -mfma";
#else
    const std::string capable;  // as it is
#endif
    const std::string compile = source + " | " KX_CXX " " KX_MODULE_FLAGS " -fno-sanitize=all -x c++ -S - -o ";
    EXPECT_EQ(std::system((compile + folder / "code" + capable + flags).c_str()), 0);
    return std::system(("grep -qE '\\bv?fn?m(add|sub|la|ls)' " + folder / "code").c_str()) == 0;
  };
  EXPECT_TRUE(isJoined("echo 'double f(double a, double b, double c) { return a * b + c; }'", " -ffp-contract=fast"));
  EXPECT_FALSE(isJoined("cd " KX_SOURCE_DIR "/common/scripts; cat fight/*.cpp script/skill_s/*.cpp", ""));
}

}  // namespace
}  // namespace kx
