#pragma once

#include <benchmark/benchmark.h>

#include <sched.h>

#include <functional>
#include <optional>
#include <string>
#include <vector>

/// Benchmarks that are comparable between machines, even busy ones: each is the ratio between a subject and a baseline
/// that are measured in the same run.
namespace kx::bench {

/// The CPU time of all threads in this process.
double cpuSeconds();
double wallSeconds();

using Seconds = double (*)();

struct Ratio {
  std::string subject;
  std::string baseline;
  std::optional<double> max;  // this project's limit, if any
  std::function<void()> runSubject;
  std::function<void()> runBaseline;
  Seconds seconds = &cpuSeconds;
};

/// Runs both alternately and prints the median ratio. If it exceeds its limit, it is measured again, up to twice.
void measure(const Ratio& ratio);

/// Prints a figure without a baseline, such as battles per second or lost responses.
void show(const std::string& what, double figure, const std::string& unit, std::optional<double> max = {});

/// In its scope, this thread and the threads that it starts run on a single core, so that results don't depend on the
/// scheduler's choice of cores.
class OnOneCore {
 public:
  OnOneCore();
  ~OnOneCore();

 private:
  cpu_set_t mBefore;
};

double median(std::vector<double> values);

/// The number of memory allocations in this thread.
std::int64_t allocations();
/// The bytes that this thread has allocated and not freed.
std::int64_t heldBytes();

/// Registers a benchmark: `const bench::Register timers{"timers", &run};`
struct Register {
  /// Long benchmarks run only when they are named.
  enum When { Always, OnlyNamed };
  Register(const char* name, void (*run)(), When when = Always);
};

}  // namespace kx::bench
