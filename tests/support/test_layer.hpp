#pragma once

#include "base/layer.hpp"
#include "host/services.hpp"

#include <algorithm>
#include <string>
#include <vector>

namespace kx::test {

/// A layer with the real services of the small hosts, but with a recorded log and a clock that the test sets:
///
///   TestLayer layer;
///   EXPECT_TRUE(layer.logged("duplicate import module"));
class TestLayer : private platform::Logger, private platform::Clock {
 public:
  struct Line {
    Level level;
    std::string channel;
    std::string text;
  };

  /// Without a catalogue, texts are untranslated. `bring` can add or replace other services.
  explicit TestLayer(std::uint64_t seed = 1, platform::Catalogue* texts = nullptr,
                     const std::function<void(Services&)>& bring = {})
      : catalogue(texts), mLayer(services(bring), seed) {}

  platform::Catalogue* catalogue;
  std::vector<Line> lines;
  std::optional<double> tick = 0;
  double now = 0;
  double time = 0;  // the server's

  Layer* operator->() { return &mLayer; }

  /// Whether a log line contains the text.
  bool logged(std::string_view text) const { return count(text) != 0; }
  std::ptrdiff_t count(std::string_view text) const {
    return std::ranges::count_if(lines, [&](const Line& line) { return line.text.find(text) != std::string::npos; });
  }

 private:
  Services services(const std::function<void(Services&)>& bring) {
    Services made = mHost.services();
    made.logger = this;
    made.clock = this;
    made.catalogue = catalogue;
    if (bring) bring(made);
    return made;
  }
  void log(Level level, std::string_view channel, std::string_view text) override {
    lines.push_back({level, std::string(channel), std::string(text)});
  }
  std::string callStack() override { return "(call stack)"; }
  std::optional<double> nowTick() override { return tick; }
  double machineTime() override { return now; }
  double serverTime() override { return time; }

  host::HostServices mHost;
  Layer mLayer;
};

}  // namespace kx::test
