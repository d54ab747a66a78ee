#pragma once

#include <benchmark/benchmark.h>

#include <functional>
#include <string>
#include <vector>

/// Measurements that mean something on any machine: a subject against a yardstick of the same run.
namespace kx::bench {

struct Ratio {
  std::string subject;
  std::string yardstick;
  double atMost;  // the project's own bound; 0 for a figure that is only shown
  std::function<void()> runSubject;
  std::function<void()> runYardstick;
};

/// Runs both in turns, compares the medians, prints the ratio and whether it keeps its bound.
void measure(const Ratio& ratio);

/// Prints a figure that no yardstick belongs to, such as battles a second.
void show(const std::string& what, double figure, const std::string& unit);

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
