#include "support/test_folder.hpp"

#include <gtest/gtest.h>

#include <cstdlib>

namespace kx {
namespace {

/// If the processor supports it, compilers may contract a * b + c into a fused multiply-add, which rounds only once. A
/// battle on a phone would then differ from the server's.
TEST(Arithmetic, HasNoFusedMultiplyAdd) {
  const test::TestFolder folder;
  const auto isFused = [&](const std::string& source, const std::string& flags) {
#ifdef __x86_64__
    const std::string capable = " -mfma";
#else
    const std::string capable;  // by default
#endif
    const std::string compile = source + " | " KX_CXX " " KX_MODULE_FLAGS " -fno-sanitize=all -x c++ -S - -o ";
    EXPECT_EQ(std::system((compile + folder / "code" + capable + flags).c_str()), 0);
    return std::system(("grep -qE '\\bv?fn?m(add|sub|la|ls)' " + folder / "code").c_str()) == 0;
  };
  EXPECT_TRUE(isFused("echo 'double f(double a, double b, double c) { return a * b + c; }'", " -ffp-contract=fast"));
  EXPECT_FALSE(isFused("cd '" KX_SOURCE_DIR "/common/scripts'; cat fight/*.cpp script/skill_s/*.cpp", ""));
}

}  // namespace
}  // namespace kx
