/*
 * Binds a layer to its thread and manages the states in it. Slot numbers come from one counter for
 * the process, while each layer has its own table of pointers by slot, which `make` fills and
 * `state` reads. `mMade` owns the states and `mStates` only points to them, so whatever destroys a
 * state must clear its pointer too.
 */
#include "base/layer.hpp"

#include "base/hot_code.hpp"

#include <atomic>
#include <random>

namespace kx {

thread_local constinit Layer* Layer::sCurrent = nullptr;

namespace {

std::uint64_t systemSeed() {
  std::random_device device;
  return std::uint64_t{device()} << 32 | device();
}

}  // namespace

// Inline, so that reloaded code continues with the same counters.
inline std::atomic<std::uint32_t> gLayersMade = 0;
inline std::atomic<std::size_t> gSlots = 0;
inline std::atomic<std::size_t> gCommanded = 0;
inline std::atomic<std::uint32_t> gFirst = 0;  // the number of the first layer; 0 after its end

Layer::Layer(const Services& services, std::optional<std::uint64_t> seed)
    : mServices(services), mRandom(seed ? *seed : systemSeed()), mNumber(++gLayersMade) {
  hot_code::requireProgramOfThisBuild();
  // A constructor that throws runs no destructor, so this check precedes the claims that the
  // destructor undoes.
  if (sCurrent != nullptr) throw Error("this thread already has a layer");
  sCurrent = this;
  std::uint32_t none = 0;
  gFirst.compare_exchange_strong(none, mNumber);
  if (mServices.commandRunner != nullptr) ++gCommanded;
}

Layer::~Layer() {
  // Newest first, while `current` still works for the states' destructors. A state that such a
  // destructor creates is added to `mMade` and destroyed in a later turn.
  while (!mMade.empty()) {
    const Made last = std::move(mMade.back());
    mMade.pop_back();
    mStates[last.slot] = nullptr;
  }
  if (mServices.commandRunner != nullptr) --gCommanded;
  // Succeeds only if this layer is the first; the next one constructed then takes its place, not
  // one that already runs.
  std::uint32_t own = mNumber;
  gFirst.compare_exchange_strong(own, 0);
  sCurrent = nullptr;
}

bool Layer::isFirst() const { return gFirst == mNumber; }

std::size_t Layer::countCommanded() { return gCommanded; }

void Layer::throwNone() { throw Error("this thread has no layer: construct and start a kx::Layer first"); }

std::size_t Layer::nextSlot() { return gSlots++; }

void Layer::make(Made made) {
  if (made.slot >= mStates.size()) mStates.resize(made.slot + 1);
  mStates[made.slot] = made.state.get();
  mMade.push_back(std::move(made));
}

void Layer::clearCaches() {
  // The null makes the next `state` call construct the cache anew.
  std::erase_if(mMade, [this](const Made& made) {
    if (made.isCache) mStates[made.slot] = nullptr;
    return made.isCache;
  });
}

Value Layer::stateValue() const {
  RecordRef states = record();
  for (const Made& made : mMade)
    states->set(boost::core::demangle(made.type.get().name()), made.inspect(made.state.get()));
  return states;
}

std::set<std::string> Layer::keptStates() const {
  std::set<std::string> names;
  for (const Made& made : mMade)
    if (!made.isCache) names.insert(boost::core::demangle(made.type.get().name()));
  return names;
}

}  // namespace kx
