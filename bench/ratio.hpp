#pragma once

#include <benchmark/benchmark.h>

#include <sched.h>

#include <functional>
#include <optional>
#include <string>
#include <vector>

/// Measurements that mean something on any machine, also on a busy one: the work of a subject against that of a
/// yardstick in the same run.
namespace kx::bench {

/// What all threads of this program have worked. What else the machine does isn't in it.
double secondsWorked();
double secondsPassed();

using Seconds = double (*)();

struct Ratio {
  std::string subject;
  std::string yardstick;
  std::optional<double> atMost;  // the project's own bound, if it has one
  std::function<void()> runSubject;
  std::function<void()> runYardstick;
  Seconds seconds = &secondsWorked;
};

/// Runs both in turns, and prints the median of their ratios and whether it keeps its bound. One that doesn't is
/// measured again.
void measure(const Ratio& ratio);

/// Prints a figure that no yardstick belongs to, such as battles a second or lost answers.
void show(const std::string& what, double figure, const std::string& unit, std::optional<double> atMost = {});

/// For as long as this lives, the thread and those that it starts take turns on one core. So a figure doesn't depend on
/// which cores they happen to get.
class OnOneCore {
 public:
  OnOneCore();
  ~OnOneCore();

 private:
  cpu_set_t mBefore;
};

double median(std::vector<double> values);

/// How often this thread has allocated memory.
std::int64_t allocations();
/// What it has allocated and not given back.
std::int64_t heldBytes();

/// A file of measurements registers its function once: `const bench::Register timers{"timers", &run};`
struct Register {
  /// What takes long runs only when it is asked for by its name.
  enum When { Always, OnlyNamed };
  Register(const char* name, void (*run)(), When when = Always);
};

}  // namespace kx::bench
