/*
 * Calls registered routines when their time has come. The timers are in two lists that must change
 * together: `byHolder` finds one by holder and routine for replacing and removing it, and
 * `inDueOrder` lets `process` stop at the first one that isn't due. `process` collects the due
 * timers and runs each, after which it is postponed by its wait time or removed. While
 * `startModule` runs a module, `add` only gathers the new timers; they are inserted afterwards, so
 * that they can take over the schedule of those they replace.
 */
#include "base/tick_mgr.hpp"

#include "base/hot_code.hpp"
#include "base/layer.hpp"
#include "base/log.hpp"

#include <algorithm>
#include <ctime>

namespace kx::tick_mgr {

/// The CPU time of this thread, in seconds.
static double processorTime() {
  std::timespec used{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &used);
  return static_cast<double>(used.tv_sec) + static_cast<double>(used.tv_nsec) / 1e9;
}

/// The main loop's tick, or the thread's CPU time if the host has no main loop.
static double nowTick() {
  platform::Clock* clock = Layer::current().services().clock;
  const std::optional<double> tick = clock ? clock->nowTick() : std::nullopt;
  return tick ? *tick : processorTime() * 1000;
}

/// Removes expired holders whenever the number of holders has doubled.
static void tidy(Timers& timers) {
  if (timers.byHolder.size() < timers.tidyAt) return;
  const std::weak_ptr<const void> nobody;
  std::erase_if(timers.byHolder, [&](const auto& entry) {
    const auto& [holder, routines] = entry;
    // An empty `weak_ptr` also counts as expired, but isn't ordered after `nobody`, so the entry
    // for timers without a holder stays.
    return routines.empty() && holder.expired() && nobody.owner_before(holder);
  });
  timers.tidyAt = std::max<std::size_t>(64, timers.byHolder.size() * 2);
}

// Destroying a timer may run destructors that call these functions again. So each removal updates the lists first and
// releases the timer last.

/// Returns the timer that it replaces, if any.
static TimerRef insert(Timers& timers, const TimerRef& timer) {
  tidy(timers);
  TimerRef replaced = std::exchange(timers.byHolder[timer->holder][timer->routine], timer);
  if (replaced != nullptr) timers.inDueOrder.erase(replaced);
  timers.inDueOrder.insert(timer);
  return replaced;
}

void add(Timer made, bool isNamed) {
  Timers& timers = state<Timers>();
  if (timers.ofModule != nullptr && !isNamed)
    throw Error(formatText("%s:%d: a timer that is registered in kx_module must call a named function, because each "
                           "reload of the module would add a closure again",
                           made.start.place.file_name(), made.start.place.line()));
  made.routine = hot_code::firstOf(made.routine);
  // The start value replaces only the first wait: at tick 1000, with a wait time of 500 and a
  // start value of 200, the timer is due at 1200 and then at 1700.
  made.nextTime = nowTick() + made.start.value.value_or(made.waitTime);
  const auto timer = std::make_shared<Timer>(std::move(made));
  if (timers.ofModule != nullptr)
    timers.ofModule->push_back(timer);
  else
    insert(timers, timer);
}

/// Lets a timer run when the one that it replaces would have, unless its schedule is another one.
static void keepTime(Timers& timers, const TimerRef& timer, const Timer& replaced) {
  if (timer->waitTime != replaced.waitTime || timer->start.calendarTime != replaced.start.calendarTime) return;
  // The set is sorted by due time, so a timer must be out of it while `nextTime` changes.
  auto node = timers.inDueOrder.extract(timer);
  timer->nextTime = replaced.nextTime;
  timers.inDueOrder.insert(std::move(node));
}

void startModule(const void* module, const std::function<Holders()>& run) {
  Timers& timers = state<Timers>();
  std::vector<TimerRef> made, withNewHolder;
  // Restores the previous list even if `run` throws, in which case the gathered timers are dropped
  // and the old ones stay in place. A nested call gets back the list of the outer one.
  const struct Running {
    std::vector<TimerRef>*& now;
    std::vector<TimerRef>* const before;
    ~Running() { now = before; }
  } running{timers.ofModule, std::exchange(timers.ofModule, &made)};
  const Holders obsolete = run();

  for (const TimerRef& timer : made)
    if (const TimerRef replaced = insert(timers, timer))
      keepTime(timers, timer, *replaced);
    else
      withNewHolder.push_back(timer);

  const auto isObsolete = [&](const std::weak_ptr<const void>& holder) {
    // A use count no larger than the number of the holder's timers is taken to mean that nothing
    // else keeps it: with two timers, 2 qualifies and 3 doesn't. An expired holder, with a count
    // of 0, qualifies too. Others must be among the holders that `run` returned.
    const auto isKeptByTimers = static_cast<std::size_t>(holder.use_count()) <= timers.byHolder[holder].size();
    return isKeptByTimers || std::ranges::any_of(obsolete, [&](const auto& other) {
             return !holder.owner_before(other) && !other.owner_before(holder);
           });
  };
  const auto findReplaced = [&] {
    return std::ranges::find_if(timers.inDueOrder, [&](const TimerRef& timer) {
      return timer->module == module && std::ranges::count(withNewHolder, timer->routine, &Timer::routine) != 0 &&
             isObsolete(timer->holder);
    });
  };
  // One holder can keep another, so the search starts again after each.
  for (auto found = findReplaced(); found != timers.inDueOrder.end(); found = findReplaced()) {
    // This copy keeps the timer alive during `remove`, whose arguments refer to its fields.
    const TimerRef replaced = *found;
    for (const TimerRef& timer : withNewHolder)
      if (timer->routine == replaced->routine) keepTime(timers, timer, *replaced);
    remove(replaced->holder, replaced->routine);
  }
  // Set after the search for old timers of this module; the next reload finds these by it.
  for (const TimerRef& timer : made) timer->module = module;
}

bool remove(const std::weak_ptr<const void>& holder, const void* routine) {
  Timers& timers = state<Timers>();
  const auto known = timers.byHolder.find(holder);
  if (known == timers.byHolder.end()) return false;
  // The extracted node owns the timer until the return, after both lists are up to date. The
  // result is true for a known holder, even if the routine has no timer.
  const auto removed = known->second.extract(hot_code::firstOf(routine));
  if (removed) timers.inDueOrder.erase(removed.mapped());
  return true;
}

bool unregister(const std::shared_ptr<const void>& holder) {
  if (holder == nullptr) {
    log::error("unregister error");
    return false;
  }
  Timers& timers = state<Timers>();
  const auto removed = timers.byHolder.extract(holder);
  if (!removed) return false;
  for (const auto& [routine, timer] : removed.mapped()) timers.inDueOrder.erase(timer);
  return true;
}

void unregisterAll() { const Timers removed = std::exchange(state<Timers>(), {}); }

static void postpone(Timers& timers, const TimerRef& timer) {
  auto node = timers.inDueOrder.extract(timer);  // empty if the routine has removed its own timer
  // Counts from the planned time, not the current one, so delays don't add up: a timer due at 1000
  // with a wait time of 100 that runs at 1030 is next due at 1100. If it is several waits late, it
  // catches up by one call per `process`.
  timer->nextTime += timer->waitTime;
  timers.inDueOrder.insert(std::move(node));
}

/// Removes the timer, unless its routine has registered itself again for a later time.
static void end(Timers& timers, const Timer& timer, double tickTime) {
  const auto holder = timers.byHolder.find(timer.holder);
  if (holder == timers.byHolder.end()) return;
  const auto present = holder->second.find(timer.routine);
  // At tick 1000, a timer that was due at 990 is removed, but one registered anew under the same
  // key for 1500 stays.
  if (present != holder->second.end() && present->second->nextTime <= tickTime) remove(timer.holder, timer.routine);
}

static void run(Timers& timers, const TimerRef& timer, double tickTime) {
  const auto waitTime = static_cast<std::int64_t>(timer->waitTime);
  const char* file = timer->start.place.file_name();
  const auto line = timer->start.place.line();
  const auto place = [&] { return log::About(formatText("%s:%d", file, line)); };
  // A routine that calls `process` would find its own timer still due, because it is postponed
  // only after the routine returns.
  if (timer->calling) {
    log::error(place(), "重复调用tick，忽略本次调用：wait_time=%d，routine=%s:%d", waitTime, file, line);
    return;
  }

  timer->calling = true;
  // Remains true if the routine throws, so a failed timer is tried again after its wait time.
  bool stays = true;
  std::optional<std::string> fault;
  const double start = processorTime();
  try {
    stays = timer->run();
  } catch (const std::exception& error) {
    fault = error.what();
  }
  const double taken = processorTime() - start;
  if (taken > 1) log::must("tick调用时间过长：%fs，routine=%s:%d\n", taken, file, line);
  if (fault) log::error(place(), "调用tick失败：wait_time=%d，routine=%s:%d\n%s", waitTime, file, line, *fault);

  if (stays)
    postpone(timers, timer);
  else
    end(timers, *timer, tickTime);
  timer->calling = false;
}

bool process(double, double tickTime) {
  Timers& timers = state<Timers>();
  std::vector<TimerRef> due = std::move(timers.due);  // a routine may call `process` again
  // Collected before the first call, because routines may change the set, which could invalidate
  // the iterator.
  for (const TimerRef& timer : timers.inDueOrder) {
    if (timer->nextTime > tickTime) break;
    due.push_back(timer);
  }
  // An earlier routine may have removed, replaced or postponed this timer since it was collected.
  for (const TimerRef& timer : due)
    if (timer->nextTime <= tickTime && timers.inDueOrder.contains(timer)) run(timers, timer, tickTime);
  due.clear();
  timers.due = std::move(due);
  return true;
}

}  // namespace kx::tick_mgr
