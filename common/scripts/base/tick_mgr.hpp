#pragma once

#include "base/error.hpp"
#include "base/state_layout.hpp"
#include "base/time_mgr.hpp"

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <source_location>
#include <vector>

/// Routines that run after a delay and then periodically, driven by the host's main loop. Times are milliseconds.
///
///   tick_mgr::register_(0, 1000, player, &regenerate, 5);  // regenerate(player, 5) at once, then every second
///   tick_mgr::register_({}, 1000, &saveAll);               // saveAll() after a second, then every second
///   tick_mgr::unregister(player, &regenerate);
///
/// A routine runs again as long as it returns true; one that returns false or nothing ends. There is one timer for each
/// (holder, routine): registering it again replaces it. A holder is any shared object, and its timers keep it alive.
///
/// A host's module registers its timers in `kx_module`, which runs again after each reload of the module. They keep
/// their next time then, unless their period, or their time of the day or week, has changed; one that has run once runs
/// again. They must call named functions. If a holder is new each time, its timer replaces that of the previous holder,
/// unless something else still keeps that one. A timer that the new version no longer registers runs on until it is
/// unregistered.
namespace kx::tick_mgr {

/// Wraps a lambda or a bound function as a routine. All copies are the same routine. After a reload the lambda's own
/// code stays the old one; only the functions that it calls are new.
///
///   const tick_mgr::Routine greet([name] { say(name); });
template <class F>
class Routine {
 public:
  explicit Routine(F function) : mFunction(std::make_shared<F>(std::move(function))) {}

  template <class... Args>
  std::invoke_result_t<F&, Args...> operator()(Args&&... args) const {
    return std::invoke(*mFunction, std::forward<Args>(args)...);
  }
  const void* identity() const { return mFunction.get(); }

 private:
  std::shared_ptr<F> mFunction;
};

template <class Result, class... Args>
const void* identityOf(Result (*function)(Args...)) {
  return reinterpret_cast<const void*>(function);
}
template <class F>
const void* identityOf(const Routine<F>& routine) {
  return routine.identity();
}
template <class T>
concept IsRoutine = requires(const T& routine) { identityOf(routine); };

/// A first argument that also captures the source location of the call.
template <class T>
struct Here {
  template <class U = T>
    requires std::convertible_to<U, T>
  Here(U&& given = {}, std::source_location at = std::source_location::current())
      : value(std::forward<U>(given)), place(at) {}

  T value;
  std::source_location place;
};

/// The delay before the first run; by default, the period.
struct Start : Here<std::optional<double>> {
  using Here::Here;
  Start(std::source_location at = std::source_location::current()) : Here({}, at) {}  // for `{}`, with its place

  std::array<int, 4> calendarTime{};  // of a daily or weekly timer: weekday, hour, minute, second
};

struct Timer {
  std::weak_ptr<const void> holder;  // empty for a routine without one
  const void* routine;
  std::function<bool()> run;
  double waitTime;
  Start start;
  double nextTime = 0;
  bool calling = false;
  const void* module = nullptr;  // the `kx_module` that has registered it
};
using TimerRef = std::shared_ptr<Timer>;

struct Timers {
  struct Earlier {
    bool operator()(const TimerRef& a, const TimerRef& b) const {
      return a->nextTime != b->nextTime ? a->nextTime < b->nextTime : a < b;
    }
  };
  std::set<TimerRef, Earlier> inDueOrder;
  /// By holder and routine. A holder keeps its entry after its timers have ended, until it expires.
  std::map<std::weak_ptr<const void>, std::map<const void*, TimerRef>, std::owner_less<>> byHolder;
  std::size_t tidyAt = 64;                    // number of holders
  std::vector<TimerRef> due;                  // a buffer, reused for each pass
  std::vector<TimerRef>* ofModule = nullptr;  // what the `kx_module` that is running has registered
};

void add(Timer timer, bool isNamed);
using Holders = std::vector<std::shared_ptr<const void>>;
/// Runs a `kx_module`, and then starts the timers that it has registered; if it throws, all timers stay as they are.
/// `run` returns holders of its previous run that are obsolete, although something still keeps them.
void startModule(const void* module, const std::function<Holders()>& run);
bool remove(const std::weak_ptr<const void>& holder, const void* routine);

template <class F, class... Args>
std::function<bool()> call(F routine, Args... args) {
  using Result = std::invoke_result_t<const F&, const Args&...>;
  static_assert(std::is_void_v<Result> || std::same_as<Result, bool>, "a timer's routine returns bool or nothing");
  (touchLayout<Args>(), ...);
  return [routine = std::move(routine), ... args = std::move(args)] {
    if constexpr (std::is_void_v<Result>)
      return routine(args...), false;
    else
      return routine(args...);
  };
}

template <IsRoutine F, class... Args>
void register_(Start start, double waitTime, F routine, Args... args) {
  const void* identity = identityOf(routine);
  add({{}, identity, call(std::move(routine), std::move(args)...), waitTime, start}, std::is_pointer_v<F>);
}
template <class Holder, IsRoutine F, class... Args>
void register_(Start start, double waitTime, std::shared_ptr<Holder> holder, F routine, Args... args) {
  if (holder == nullptr) throw Error("a timer's holder is null");
  const void* identity = identityOf(routine);
  add({holder, identity, call(std::move(routine), holder, std::move(args)...), waitTime, start},
      std::is_pointer_v<F>);
}

/// Runs every day at this time in UTC+8. The other arguments are those of `register_`: a holder, the routine,
/// arguments.
template <class... Args>
void registerDay(Here<int> hour, int minute, int second, Args&&... args) {
  Start start(1000.0 * time_mgr::nextDayTime(hour.value, minute, second).delay, hour.place);
  start.calendarTime = {0, hour.value, minute, second};
  register_(start, 1000.0 * time_mgr::dayToSecond(1), std::forward<Args>(args)...);
}
/// Runs every week on this weekday (1 is Monday) in the machine's time zone; at once if today's time has passed.
template <class... Args>
void registerWeek(Here<int> wday, int hour, int minute, int second, Args&&... args) {
  Start start(1000.0 * time_mgr::nextWeekTime(wday.value, hour, minute, second).delay, wday.place);
  start.calendarTime = {wday.value, hour, minute, second};
  register_(start, 1000.0 * time_mgr::dayToSecond(7), std::forward<Args>(args)...);
}

/// Removes a timer. False if the holder is unknown.
template <IsRoutine F>
bool unregister(const F& routine) {
  return remove({}, identityOf(routine));
}
template <IsRoutine F>
bool unregister(const std::shared_ptr<const void>& holder, const F& routine) {
  return remove(holder, identityOf(routine));
}
/// Removes all timers of a holder.
bool unregister(const std::shared_ptr<const void>& holder);
void unregisterAll();

/// Runs the timers that are due, each at most once per call: a late timer catches up with one run per call.
bool process(double passtime, double tickTime);

}  // namespace kx::tick_mgr
