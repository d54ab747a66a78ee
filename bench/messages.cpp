#include "base/algo.hpp"
#include "host/services.hpp"
#include "players.hpp"
#include "ratio.hpp"

#include <fmt/core.h>

namespace kx::bench {

namespace {

struct Battle {
  Random random{1};

  double roll(int low, int high) { return static_cast<double>(random.between(low, high)); }

  RecordRef effect() {
    const double typeId = roll(1000, 1300);
    const RecordRef made = record({{"idx", roll(1, 2)}, {"id", roll(1, 400)}, {"typeId", typeId}, {"lv", roll(1, 12)}});
    if (roll(1, 2) == 1) made->set("rounds", roll(1, 5));
    made->set("changeAttr", record({{typeId / 20, roll(-4000, 4000)}}));
    return made;
  }

  RecordRef effects(int most) {
    const RecordRef made = record();
    for (double left = roll(1, most); left > 0; --left) made->append(effect());
    return made;
  }

  RecordRef hit() {
    const RecordRef made = record({{"damage", roll(-30000, -100)}});
    if (roll(1, 3) == 1) made->set("sign", record({{roll(1, 5), true}}));
    if (roll(1, 2) == 1) made->set("onceSkill", effects(2));
    if (roll(1, 4) == 1) made->set("doSkill", effects(2));
    return made;
  }

  RecordRef side() {
    return record({{"speed", roll(100, 900) / 1000}, {"value", roll(0, 100000) / 7}, {"hp", roll(1, 900000)},
                   {"hpSpeed", roll(0, 100) / 7}, {"mp", roll(1, 9000)}, {"mpSpeed", roll(0, 9) / 10}});
  }

  RecordRef round(int time) {
    const RecordRef hits = list({hit()});
    if (roll(1, 3) == 1) hits->append(hit());
    const RecordRef ready = record({{"idx", roll(1, 2)}, {"time", time}, {"objs", list({side(), side()})}});
    const RecordRef action = record({{"mp", roll(-400, -10)}, {"kongfuId", roll(10000, 12000)}, {"attk", hits}});
    action->set("actionId", roll(1, 900));
    const RecordRef made = record({{"ready", ready}, {"action", action}});
    if (roll(1, 2) == 1) made->set("beforeSkill", effects(2));
    if (roll(1, 2) == 1) made->set("continueSkill", effects(4));
    return made;
  }
};

/// The mean size of reports at a story level, encoded and compressed.
void showReports(int levelId) {
  constexpr int kBattles = 100;
  std::size_t encoded = 0, compressed = 0;
  const auto compressor = host::makeCompressor();
  const auto serialiser = host::makeSerialiser();
  runInParallel(1, 60, [&](int number, host::RestingClock& clock) {
    const settings::ChapterRow& level = settings::Chapter[levelId];
    host::Player player = beginner(number);
    host::Career(player, clock).walkTo(level);
    for (int times = 0; times < kBattles; ++times) {
      std::string bytes;
      serialiser->encodeMessage(toValue(host::fightLevel(player, level).report), bytes);
      encoded += bytes.size();
      compressed += compressor->compress(bytes).size();
    }
  });
  show(fmt::format("a battle report at story level {}, encoded", levelId), double(encoded) / kBattles, "bytes");
  show("the same, compressed", double(compressed) / kBattles, "bytes");
}

/// An invented message like the response to a very long battle, with an encoding of about 200 KB.
RecordRef hugeReport(platform::Serialiser& serialiser, std::string& encoded) {
  Battle battle;
  const RecordRef rounds = record();
  const RecordRef answer = record({{"isWin", true}, {"fightInfo", rounds}});
  const RecordRef envelope = record({{"id", "SC_StartChapterRet"}, {"msg", answer}});
  do {
    for (int more = 0; more < 20; ++more) rounds->append(battle.round(static_cast<int>(rounds->length()) * 400));
    serialiser.encodeMessage(envelope, encoded);
  } while (encoded.size() < 200'000);
  return envelope;
}

/// Several runs in a row, because the first one is affected by the state in which others left the heap.
auto inARow(auto run) {
  return [run] {
    for (int times = 0; times < 10; ++times) run();
  };
}

void run() {
  showReports(100);
  const host::HostServices host;
  Services services = host.services();
  services.logger = nullptr;
  const Layer layer(services, 1);

  std::string encoded;
  const RecordRef report = hugeReport(*host.serialiser, encoded);
  const std::string compressed = host.compressor->compress(encoded);
  std::vector<std::string> frames;
  const auto keep = [&](std::string_view frame) {
    frames.emplace_back(frame);
    return Value();
  };
  algo::packMessage(report, keep);
  show("an invented huge report, encoded", static_cast<double>(encoded.size()), "bytes");
  show("the same, compressed", static_cast<double>(compressed.size()), "bytes");

  std::string space;
  measure({"packMessage of the huge report", "encoding it and compressing the bytes", 1.5,
           inARow([&] { algo::packMessage(report, [](std::string_view) { return Value(); }); }),
           inARow([&] {
             host.serialiser->encodeMessage(report, space);
             benchmark::DoNotOptimize(host.compressor->compress(space));
           })});
  const std::shared_ptr<void> holder = std::make_shared<int>();
  measure({"unpackMessage of the huge report", "decompressing and decoding the bytes", 1.5,
           inARow([&] {
             for (const std::string& frame : frames)
               algo::unpackMessage(holder, frame, [](const Value&) { return Value(); });
           }),
           inARow([&] {
             space.clear();
             host.compressor->decompress(compressed, encoded.size(), space);
             benchmark::DoNotOptimize(host.serialiser->decodeMessage(space));
           })});
}

const Register messages{"messages", &run};

}  // namespace

}  // namespace kx::bench
