#include "ratio.hpp"

#include <fmt/core.h>
#include <mimalloc.h>

#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <new>
#include <string_view>
#include <vector>

static thread_local std::int64_t gAllocations = 0;
static thread_local std::int64_t gHeldBytes = 0;

void* operator new(std::size_t size) {
  void* memory = std::malloc(size);
  if (memory == nullptr) throw std::bad_alloc();
  ++gAllocations;
  gHeldBytes += static_cast<std::int64_t>(malloc_usable_size(memory));
  return memory;
}
void operator delete(void* memory) noexcept {
  gHeldBytes -= static_cast<std::int64_t>(malloc_usable_size(memory));
  std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept { operator delete(memory); }

namespace kx::bench {

namespace {

struct Group {
  std::string_view name;
  void (*run)();
  Register::When when;
};
std::vector<Group>& groups() {
  static std::vector<Group> all;
  return all;
}
bool gAllKept = true;

double secondsOf(const std::function<void()>& run, int times, Seconds seconds) {
  const double start = seconds();
  for (int at = 0; at < times; ++at) run();
  return (seconds() - start) / times;
}

/// For somebody who asks for them, or for one that isn't there.
int showNames(std::string_view asked) {
  const bool isHelp = asked == "-h" || asked == "--help";
  std::FILE* const to = isHelp ? stdout : stderr;
  if (!isHelp) fmt::print(to, "There is no measurement \"{}\".\n", asked);
  fmt::print(to, "kx_bench [NAME...]: these measurements, or all but the long ones\n");
  for (const Group& group : groups())
    fmt::print(to, "  {}{}\n", group.name, group.when == Register::OnlyNamed ? " (long)" : "");
  return isHelp ? 0 : 2;
}

/// Memory that goes back to the system has to be asked for again, at a price that depends on what else runs.
void keepMemory() {
  mi_option_disable(mi_option_allow_decommit);
  mi_reserve_os_memory(1 << 30, true, false);
}

/// So many runs that a measurement takes a few milliseconds.
int repetitions(const std::function<void()>& run, Seconds seconds) {
  int times = 1;
  while (secondsOf(run, times, seconds) * times < 0.003 && times < 1 << 24) times *= 2;
  return times;
}

/// Ends the line of a figure.
void judge(double figure, std::optional<double> atMost) {
  const bool isKept = !atMost || figure <= *atMost;
  gAllKept = gAllKept && isKept;
  if (atMost) fmt::print(" (at most {}{})", *atMost, isKept ? "" : ": TOO MUCH");
  fmt::print("\n");
}

}  // namespace

double secondsWorked() {
  timespec worked{};
  clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &worked);
  return static_cast<double>(worked.tv_sec) + static_cast<double>(worked.tv_nsec) * 1e-9;
}

double secondsPassed() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

double median(std::vector<double> values) {
  std::ranges::sort(values);
  return values[values.size() / 2];
}

Register::Register(const char* name, void (*run)(), When when) { groups().push_back({name, run, when}); }

OnOneCore::OnOneCore() {
  sched_getaffinity(0, sizeof mBefore, &mBefore);
  cpu_set_t one;
  CPU_ZERO(&one);
  CPU_SET(sched_getcpu(), &one);
  sched_setaffinity(0, sizeof one, &one);
}
OnOneCore::~OnOneCore() { sched_setaffinity(0, sizeof mBefore, &mBefore); }

static double ratioOf(const Ratio& ratio) {
  const int subjectTimes = repetitions(ratio.runSubject, ratio.seconds);
  const int yardstickTimes = repetitions(ratio.runYardstick, ratio.seconds);
  std::vector<double> ratios;
  for (int round = 0; round < 41; ++round)
    ratios.push_back(secondsOf(ratio.runSubject, subjectTimes, ratio.seconds) /
                     secondsOf(ratio.runYardstick, yardstickTimes, ratio.seconds));
  return median(ratios);
}

void measure(const Ratio& ratio) {
  double found = ratioOf(ratio);
  const auto isTooMuch = [&] { return ratio.atMost && found > *ratio.atMost; };
  // Once it may be the machine's doing, three times it isn't.
  for (int again = 0; again < 2 && isTooMuch(); ++again) found = ratioOf(ratio);
  fmt::print("  {:7.2f} x  {}, against {}", found, ratio.subject, ratio.yardstick);
  judge(found, ratio.atMost);
}

std::int64_t allocations() { return gAllocations; }
std::int64_t heldBytes() { return gHeldBytes; }

void show(const std::string& what, double figure, const std::string& unit, std::optional<double> atMost) {
  fmt::print("  {:>9.6g} {}  {}", figure, unit, what);
  judge(figure, atMost);
}

}  // namespace kx::bench

/// Runs the groups that are named, or all that don't take long.
int main(int argc, char** argv) {
  using namespace kx::bench;
  keepMemory();
  std::ranges::sort(groups(), {}, &Group::name);
  const std::vector<std::string_view> names(argv + 1, argv + argc);
  for (const std::string_view name : names)
    if (std::ranges::count(groups(), name, &Group::name) == 0) return showNames(name);
  for (const Group& group : groups()) {
    const bool isWanted = names.empty() ? group.when == Register::Always : std::ranges::count(names, group.name) > 0;
    if (!isWanted) continue;
    fmt::print("{}\n", group.name);
    group.run();
  }
  return gAllKept ? 0 : 1;
}
