#include "base/layer.hpp"

#include "base/json.hpp"

#include <gtest/gtest.h>

#include <array>
#include <limits>
#include <set>
#include <thread>

namespace kx::layer_test {

struct Visits {
  int count = 0;
};

struct Diary {
  std::map<std::string, std::unique_ptr<Visits>> byGuest;
  std::function<void()> remind;
};

/// Uses another state in its destructor.
struct Guest {
  ~Guest() { EXPECT_EQ(state<Visits>().count, 1); }
};

TEST(Layer, ContainsTheStateOfItsThread) {
  EXPECT_THROW(state<Visits>(), Error);
  for (int again = 0; again < 2; ++again) {
    const Layer layer{Services{}};
    EXPECT_EQ(++state<Visits>().count, 1);
    state<Guest>();
    EXPECT_THROW(Layer{Services{}}, Error) << "one at a time";
    std::jthread([] {
      EXPECT_EQ(Layer::find(), nullptr);
      const Layer other{Services{}};
      EXPECT_EQ(state<Visits>().count, 0);
    });
  }
}

TEST(Layer, ShowsEveryState) {
  const Layer layer{Services{}};
  state<Visits>().count = 2;
  state<Diary>().byGuest["li"] = std::make_unique<Visits>(3);
  EXPECT_EQ(json::write(layer.stateValue()),
            R"({"kx::layer_test::Visits":[2],"kx::layer_test::Diary":[{"li":[3]},"std::function<void ()>"]})");
}

TEST(Layer, NamesTheMissingService) {
  const Layer layer{Services{}};
  try {
    hostService(&Services::clock);
    ADD_FAILURE();
  } catch (const Error& error) {
    EXPECT_STREQ(error.what(), "the host must provide kx::platform::Clock in kx::Services");
  }
}

TEST(Layer, IsReproducibleWithASeed) {
  const auto draw = [](std::optional<std::uint64_t> seed) { return Layer({}, seed).random().next(); };
  EXPECT_EQ(draw(5), draw(5));
  EXPECT_EQ((std::set{draw(5), draw(6), draw({}), draw({})}.size()), 4u);
}

TEST(Random, IsUniformInARange) {
  Random random(1);
  std::array<int, 6> counts{};
  for (int times = 0; times < 60'000; ++times) ++counts.at(static_cast<std::size_t>(random.between(-3, 2) + 3));
  for (const int count : counts) EXPECT_NEAR(count, 10'000, 400);
  constexpr auto least = std::numeric_limits<std::int64_t>::min(), most = std::numeric_limits<std::int64_t>::max();
  EXPECT_NE(random.between(least, most), random.between(least, most));
  EXPECT_EQ(random.between(most, most), most);
  EXPECT_THROW(random.between(2, 1), Error);
}

}  // namespace kx::layer_test
