/*
 * tell() turns the shared Kitchen state into one line of text. Its first call registers two timers
 * through open(); it then runs them by hand, so that serve() and sweep() append to Kitchen::told,
 * and adds an enum name, two constants, the outcome of a caught exception and the name from a
 * virtual call.
 */
#include "base/codes.hpp"
#include "base/layer.hpp"
#include "base/patch.hpp"
#include "base/tick_mgr.hpp"

#include <fmt/core.h>

/// One example of everything that outlives a reload. `make edits` adds this file to a copy of the layer, changes it,
/// and checks the output.
namespace kx::sample {

enum class Taste { Sweet, Sour };
KX_DESCRIBE_CODES(Taste, Sweet, Sour)

struct Dish {
  int price = 10;
};

struct Tool {
  virtual ~Tool() = default;
  virtual std::string_view name() const = 0;
};
namespace {
struct Broom : Tool {
  Broom() { touchLayout<Broom>(); }
  std::string_view name() const override { return "a broom"; }
};
}  // namespace

struct Kitchen {
  bool isOpen = false;
  Taste taste = Taste::Sour;
  std::string told;
  std::unique_ptr<Tool> tool = std::make_unique<Broom>();
};

inline const std::vector<std::string> kDrinks{"tea"};

inline const std::string& lastGuest() {
  static const std::vector<std::string> kGuests{"li"};
  return kGuests.back();
}

struct Burnt : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// Handlers are tried in order, so the broad std::exception one stands last. The returned views
// point at literals and stay valid.
static std::string_view burn() {
  try {
    throw Burnt("it is black");
  } catch (const Error&) {
    return "an error";
  } catch (const std::exception&) {
    return "an exception";
  }
}

static bool serve(Dish dish) {
  state<Kitchen>().told += fmt::format("a dish for {}, ", dish.price);
  return true;
}

static bool sweep() {
  state<Kitchen>().told += "swept, ";
  return true;
}

static void open() {
  constexpr double kDay = 86'400'000;
  tick_mgr::register_({}, kDay, &serve, Dish());
  tick_mgr::register_({}, 2 * kDay, &sweep);
}

std::string tell() {
  Kitchen& kitchen = state<Kitchen>();
  // exchange() sets the flag and yields the old value, so later calls on the same Kitchen don't
  // register the timers again.
  if (!std::exchange(kitchen.isOpen, true)) open();
  kitchen.told.clear();
  // Running the timers directly avoids waiting one and two days; the file name filter skips those
  // registered elsewhere.
  for (const tick_mgr::TimerRef& timer : state<tick_mgr::Timers>().inDueOrder)
    if (std::string_view(timer->start.place.file_name()).ends_with("sample.cpp")) timer->run();
  return fmt::format("{}{}, {} for {}, {}, {}\n", kitchen.told, codeName(kitchen.taste), kDrinks.back(), lastGuest(),
                     burn(), kitchen.tool->name());
}

}  // namespace kx::sample
