#pragma once

#include <cstdlib>
#include <ctime>
#include <string>

namespace kx::test {

/// Changes the local time zone until the end of the scope: `TimeZone zone("CST-8");` is UTC+8.
class TimeZone {
 public:
  explicit TimeZone(const char* zone) {
    if (const char* before = std::getenv("TZ")) mBefore = before;
    set(zone);
  }
  ~TimeZone() { set(mBefore.c_str()); }
  TimeZone(const TimeZone&) = delete;
  TimeZone& operator=(const TimeZone&) = delete;

 private:
  static void set(const char* zone) {
    setenv("TZ", zone, 1);
    tzset();
  }
  std::string mBefore = ":/etc/localtime";
};

}  // namespace kx::test
