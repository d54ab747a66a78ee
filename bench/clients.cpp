#include "base/data_mgr.hpp"
#include "base/hot_code.hpp"
#include "host/client/client.hpp"
#include "host/server/server.hpp"
#include "host/server/story.hpp"
#include "ratio.hpp"

#include <atomic>
#include <barrier>
#include <chrono>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <latch>
#include <mutex>
#include <unistd.h>

namespace kx::bench {

namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

/// Counts warnings and errors, and prints the first five.
class Problems : public platform::Logger {
 public:
  void log(Level level, std::string_view, std::string_view text) override {
    if ((level == Level::Warning || level == Level::Error) && mCount++ < 5) fmt::print("  {}\n", text);
  }
  std::string callStack() override { return {}; }
  int count() const { return mCount; }

 private:
  std::atomic<int> mCount = 0;
};

struct Game {
  Problems problems;
  std::shared_ptr<host::ChannelService> channel = std::make_shared<host::ChannelService>();
  host::Server server{*channel, problems, {}};
  std::mutex loginMutex;  // clients log in one by one, because the server limits the number of strangers
};

/// A client whose player has unlimited energy.
class Runner {
 public:
  Runner(Game& game, const std::string& name)
      : mLoginLock(game.loginMutex),
        mClient(game.server.port(), game.channel, game.problems, [](const std::string&) {}) {
    mClient.logIn(name);
    mLoginLock.unlock();
    mId = fromValue<std::int64_t>(data_mgr::get("player_infor")->get("id"));
    mCharacter = game.server.store().character(mId);
    const std::lock_guard lock(mCharacter->mutex);
    mCharacter->player.addEnergy(1e9, elog::LogValue::UseItem);
  }

  /// Returns false if the response is missing, or belongs to another client or level.
  bool play(int levelId) {
    const auto played = mClient.play(levelId);
    if (!played || played->report.attkInfo.id != mId) return false;
    mLevel += played->isWin && levelId == mLevel && mLevel < kLevels;
    return played->report.defInfo.id == settings::Chapter[levelId].npc.front();
  }
  /// The newest level that he can play.
  int level() const { return mLevel; }

  const host::Player& player() const { return mCharacter->player; }

 private:
  static constexpr int kLevels = 15;

  std::unique_lock<std::mutex> mLoginLock;
  host::Client mClient;
  std::int64_t mId = 0;
  std::shared_ptr<host::Character> mCharacter;
  int mLevel = 1;
};

/// The resident memory of the process.
double bytesInMemory() {
  std::size_t whole = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> whole >> resident;
  return static_cast<double>(resident) * static_cast<double>(sysconf(_SC_PAGESIZE));
}

/// Each client plays `battles` battles.
void runClients(int clients, int battles) {
  struct Moment {
    Clock::time_point time;
    double memory;
  };
  std::vector<Moment> moments;  // at the start, half-way and at the end
  std::barrier barrier(clients, [&]() noexcept { moments.push_back({Clock::now(), bytesInMemory()}); });
  Game game;
  std::atomic<int> wrong = 0;
  std::vector<std::jthread> threads;
  for (int at = 0; at < clients; ++at)
    threads.emplace_back([&, at] {
      Runner runner(game, std::to_string(at));
      barrier.arrive_and_wait();
      for (int half = 0; half < 2; ++half) {
        for (int battle = 0; battle < battles / 2; ++battle) wrong += !runner.play(runner.level());
        barrier.arrive_and_wait();
      }
    });
  threads.clear();
  const double seconds = std::chrono::duration<double>(moments[2].time - moments[0].time).count();
  show("with " + std::to_string(clients) + " clients", clients * battles / seconds, "battles per second");
  show("lost or mixed up", wrong, "responses", 0);
  show("in the log", game.problems.count(), "warnings and errors", 0);
  const double growth = (moments[2].memory - moments[1].memory) / (clients * battles / 2);
  show("memory growth per battle, in the second half", growth, "bytes", 500);
}

/// Suppresses the output of a reload.
class Silence {
 public:
  Silence() {
    std::fflush(stdout);
    dup2(open("/dev/null", O_WRONLY), STDOUT_FILENO);
  }
  ~Silence() {
    std::fflush(stdout);
    dup2(mOutput, STDOUT_FILENO);
  }

 private:
  int mOutput = dup(STDOUT_FILENO);
};

/// Reloads the threads with copies of the same library.
class LibraryReload {
 public:
  explicit LibraryReload(host::ScriptThreads& threads) : mThreads(threads) { hot_code::expectLibrary(mNext); }
  ~LibraryReload() {
    hot_code::expectLibrary(mLibrary);
    std::filesystem::remove(mNext);
  }

  void operator()() {
    std::filesystem::remove(mNext);
    std::filesystem::copy_file(mLibrary, mNext);
    mThreads.run("rl()");
    if (hot_code::hasNewBuild()) throw Error("the reload was refused");
  }

 private:
  host::ScriptThreads& mThreads;
  const std::string mLibrary = hot_code::libraryPath();
  const std::string mNext = std::filesystem::temp_directory_path() / fmt::format("kx_bench.{}.so", getpid());
};

/// Compares the longest response time with and without a reload.
void runReload(int clients) {
  Game game;
  std::atomic<double> longest = 0;
  std::atomic<int> wrong = 0;
  std::atomic<bool> isOver = false;
  std::latch started(clients + 1);
  std::vector<std::jthread> threads;
  for (int at = 0; at < clients; ++at)
    threads.emplace_back([&, at] {
      Runner runner(game, std::to_string(at));
      started.arrive_and_wait();
      while (!isOver) {
        const auto asked = Clock::now();
        wrong += !runner.play(1);
        const double waited = std::chrono::duration<double, std::milli>(Clock::now() - asked).count();
        for (double known = longest; known < waited && !longest.compare_exchange_weak(known, waited);) {
        }
      }
    });
  started.arrive_and_wait();
  LibraryReload reload(game.server.threads());
  std::vector<double> with, without;
  for (int round = 0; round < 41; ++round) {
    const Silence silence;
    if (round % 2 == 1) reload();
    std::this_thread::sleep_for(50ms);
    (round % 2 == 1 ? with : without).push_back(longest.exchange(0));
  }
  isOver = true;
  threads.clear();
  show("the longest response time during a reload", median(with), "ms");
  show("compared with that without a reload", median(with) / median(without), "x");
  show("lost or mixed up meanwhile", wrong, "responses", 0);
}

void runBattles() {
  Game game;
  Runner runner(game, "li");
  const settings::ChapterRow& level = settings::Chapter[1];
  constexpr int kBattles = 100;
  measure({"battles of story level 1", "a client's requests for them", {},
           [&] {
             std::promise<void> fought;
             game.server.threads()[0].post([&] {
               for (int times = 0; times < kBattles; ++times) host::fightLevel(runner.player(), level);
               fought.set_value();
             });
             fought.get_future().get();
           },
           [&] {
             for (int times = 0; times < kBattles; ++times) runner.play(level.id);
           }});
}

/// One server at a time, because a reload needs all script threads of the process.
void run() {
  runBattles();
  runClients(50, 400);
  runReload(500);
}

const Register clients{"clients", &run};
const Register manyClients{"many_clients", [] { runClients(500, 1000); }, Register::OnlyNamed};

}  // namespace

}  // namespace kx::bench
