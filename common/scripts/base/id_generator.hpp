#pragma once

#include <cstdint>

/// Generators of consecutive ids:
///
///   auto nextId = id_generator::create(5);
///   nextId();     // 5
///   nextId(100);  // 100, and the next one is 101
namespace kx::id_generator {

class Counter {
 public:
  explicit Counter(std::int64_t id) : mNext(id) {}
  Counter(const Counter&) = delete;  // a copy would generate the same ids
  Counter& operator=(const Counter&) = delete;

  std::int64_t operator()() { return mNext++; }
  std::int64_t operator()(std::int64_t id) {
    mNext = id + 1;
    return id;
  }

 private:
  std::int64_t mNext;
};

inline Counter create(std::int64_t id = 0) { return Counter(id); }

}  // namespace kx::id_generator
