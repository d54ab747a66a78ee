#include "players.hpp"

#include "host/server/store.hpp"
#include "host/services.hpp"
#include "settings/Player/MenPai.hpp"

#include <atomic>
#include <chrono>
#include <thread>

namespace kx::bench {

host::Player beginner(int number) {
  const int sect = number % static_cast<int>(settings::MenPai.size()) + 1;
  const egame::Sex sex = settings::MenPai[sect].sex == egame::Female ? egame::Female : egame::Male;
  return host::Player::create(number + 1, "段青", sect, sex).value();
}

int runInParallel(int end, double seconds, const std::function<void(int number, host::RestingClock&)>& work) {
  const auto last = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
  std::atomic<int> next = 0, begun = 0;
  const auto some = [&] {
    host::HostServices host;
    host::Store store;
    host::RestingClock clock;
    Services services = host.services();
    services.logger = nullptr;
    services.clock = &clock;
    services.names = &store;
    const Layer layer(services, 1);
    host::startLayer(true);
    while (std::chrono::steady_clock::now() < last) {
      const int number = next++;
      if (number >= end) return;
      ++begun;
      Layer::current().random() = Random(number);
      work(number, clock);
    }
  };
  std::vector<std::jthread> threads;
  for (unsigned at = 0; at < std::thread::hardware_concurrency(); ++at) threads.emplace_back(some);
  threads.clear();
  return begun;
}

}  // namespace kx::bench
