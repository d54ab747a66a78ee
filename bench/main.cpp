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

#pragma GCC diagnostic ignored "-Wmismatched-new-delete"  // false where g++ 14 inlines these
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
bool gAreLimitsKept = true;

double secondsOf(const std::function<void()>& run, int times, Seconds seconds) {
  const double start = seconds();
  for (int at = 0; at < times; ++at) run();
  return (seconds() - start) / times;
}

/// Prints the help, or an error for an unknown name.
int showNames(std::string_view asked) {
  const bool isHelp = asked == "-h" || asked == "--help";
  std::FILE* const to = isHelp ? stdout : stderr;
  if (!isHelp) fmt::print(to, "Unknown benchmark \"{}\".\n", asked);
  fmt::print(to, "Usage: kx_bench [NAME...]. Without names, all benchmarks except the long ones are run:\n");
  for (const Group& group : groups())
    fmt::print(to, "  {}{}\n", group.name, group.when == Register::OnlyNamed ? " (long)" : "");
  return isHelp ? 0 : 2;
}

/// Makes the allocator keep freed memory. The cost of getting it back from the system would depend on other processes.
void keepMemory() {
#if MI_MALLOC_VERSION < 210
  mi_option_disable(mi_option_allow_decommit);
#else
  mi_option_set(mi_option_purge_delay, -1);
#endif
  mi_reserve_os_memory(1 << 30, true, false);
}

/// The number of runs that takes a few milliseconds.
int repetitions(const std::function<void()>& run, Seconds seconds) {
  int times = 1;
  while (secondsOf(run, times, seconds) * times < 0.003 && times < 1 << 24) times *= 2;
  return times;
}

/// Ends the line of a figure with its limit.
void checkLimit(double figure, std::optional<double> max) {
  const bool isWithin = !max || figure <= *max;
  gAreLimitsKept = gAreLimitsKept && isWithin;
  if (max) fmt::print(" (limit {}{})", *max, isWithin ? "" : ": EXCEEDED");
  fmt::print("\n");
}

}  // namespace

double cpuSeconds() {
  timespec worked{};
  clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &worked);
  return static_cast<double>(worked.tv_sec) + static_cast<double>(worked.tv_nsec) * 1e-9;
}

double wallSeconds() {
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
  const int baselineTimes = repetitions(ratio.runBaseline, ratio.seconds);
  std::vector<double> ratios;
  for (int round = 0; round < 41; ++round)
    ratios.push_back(secondsOf(ratio.runSubject, subjectTimes, ratio.seconds) /
                     secondsOf(ratio.runBaseline, baselineTimes, ratio.seconds));
  return median(ratios);
}

void measure(const Ratio& ratio) {
  double found = ratioOf(ratio);
  const auto isTooMuch = [&] { return ratio.max && found > *ratio.max; };
  // A busy machine can cause an outlier, but hardly three.
  for (int again = 0; again < 2 && isTooMuch(); ++again) found = ratioOf(ratio);
  fmt::print("  {:7.2f} x  {}, compared with {}", found, ratio.subject, ratio.baseline);
  checkLimit(found, ratio.max);
}

std::int64_t allocations() { return gAllocations; }
std::int64_t heldBytes() { return gHeldBytes; }

void show(const std::string& what, double figure, const std::string& unit, std::optional<double> max) {
  fmt::print("  {:>9.6g} {}  {}", figure, unit, what);
  checkLimit(figure, max);
}

}  // namespace kx::bench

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
  return gAreLimitsKept ? 0 : 1;
}
