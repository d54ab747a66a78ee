#pragma once

#include "base/error.hpp"
#include "base/inspect.hpp"
#include "base/random.hpp"
#include "base/state_layout.hpp"
#include "platform/services.hpp"

#include <cstdint>
#include <memory>
#include <typeinfo>
#include <vector>

namespace kx {

namespace platform {
class Channel;
class FightObjects;
class GameServer;
class HttpClient;
class LayoutManager;
class LoginScreen;
class Names;
class NetworkManager;
class OwnPlayer;
class PlayerEvents;
class PseudoRandomManager;
class Screen;
class Sounds;
namespace analytics {
class Package;
}
}  // namespace platform

/// What a host gives the layer; what it doesn't have stays empty.
struct Services {
  platform::Logger* logger = nullptr;
  platform::Catalogue* catalogue = nullptr;
  platform::Serialiser* serialiser = nullptr;
  platform::Compressor* compressor = nullptr;
  platform::Storage* storage = nullptr;
  platform::Clock* clock = nullptr;
  platform::CommandRunner* commandRunner = nullptr;
  platform::Files* files = nullptr;
  platform::NetworkManager* networkManager = nullptr;
  platform::FightObjects* fightObjects = nullptr;
  platform::PlayerEvents* playerEvents = nullptr;
  platform::Names* names = nullptr;
  platform::PseudoRandomManager* pseudoRandomMgr = nullptr;
  // For clients
  platform::GameServer* gameServer = nullptr;
  platform::OwnPlayer* ownPlayer = nullptr;
  platform::Screen* screen = nullptr;
  platform::Sounds* sounds = nullptr;
  platform::LayoutManager* layoutManager = nullptr;
  platform::LoginScreen* loginScreen = nullptr;
  platform::Channel* channel = nullptr;
  platform::analytics::Package* analytics = nullptr;  // on phones
  std::function<std::unique_ptr<platform::HttpClient>()> newHttpClient;  // one for each layer
  std::optional<platform::WebAddress> webAddress;  // the game server's own web service
};

/// One running instance of the layer. A thread that constructs it runs the layer until it is destroyed; whatever the
/// modules change lives in it, so threads share no state and need no lock.
class Layer {
 public:
  /// The random generator is seeded from the system unless a seed is given.
  explicit Layer(const Services& services, std::optional<std::uint64_t> seed = {});
  ~Layer();
  Layer(const Layer&) = delete;
  Layer& operator=(const Layer&) = delete;

  /// The layer of this thread; an error where there is none.
  static Layer& current() {
    if (sCurrent == nullptr) throwNone();
    return *sCurrent;
  }
  static Layer* find() { return sCurrent; }
  /// How many of the process's layers have a command runner, which reaches their threads.
  static std::size_t countCommanded();

  const Services& services() const { return mServices; }
  Random& random() { return mRandom; }
  /// Tells one layer from another, also from one that is gone; never 0.
  std::uint32_t number() const { return mNumber; }

  /// Every state by the name of its type, for inspection.
  Value stateValue() const;
  /// Ends the states that are found out again: new code may find something else, and keep it in another form.
  void forgetFindings();

  /// A module's state of type `T`, made on first use and destroyed with the layer.
  template <class T>
  T& state() {
    const std::size_t slot = slotOf<T>();
    if (slot >= mStates.size() || mStates[slot] == nullptr)
      make({slot, {new T(), &drop<T>}, typeid(T), &inspectState<T>, kIsFoundAgain<T>});
    return *static_cast<T*>(mStates[slot]);
  }

 private:
  struct Made {
    std::size_t slot;
    std::unique_ptr<void, void (*)(void* state)> state;
    std::reference_wrapper<const std::type_info> type;
    Value (*inspect)(const void* state);
    bool isFoundAgain;
  };

  template <class T>
  static constexpr bool kIsFoundAgain = requires { T::kIsFoundAgain; };

  template <class T>
  static void drop(void* state) {
    delete static_cast<T*>(state);
  }
  template <class T>
  static Value inspectState(const void* state) {
    return inspect(*static_cast<const T*>(state));
  }

  template <class T>
  static std::size_t slotOf() {
    static_assert(layout::nameOf<T>().find("{anonymous}") == std::string_view::npos,
                  "state has a type in a named namespace: a reloaded module can't find the state of any other");
    touchLayout<Layer>();
    touchLayout<Services>();
    if constexpr (!kIsFoundAgain<T>) touchLayout<T>();
    static const std::size_t slot = nextSlot();  // one for all versions
    return slot;
  }
  static std::size_t nextSlot();
  [[noreturn]] static void throwNone();
  void make(Made made);

#if defined(__linux__) && !defined(__ANDROID__)  // its loader knows no such variables
  [[gnu::tls_model("initial-exec")]]
#endif
  static thread_local constinit Layer* sCurrent;

  Services mServices;
  Random mRandom;
  std::uint32_t mNumber;
  std::vector<void*> mStates;
  std::vector<Made> mMade;  // in the order of their making
};

/// What a module changes and keeps: `state<Timers>()`. Each thread has its own, and a reload goes on with it as it is;
/// so new code is refused where `T` has another form, or where it would lose a variable that isn't kept here. A state
/// that only remembers what follows from code and tables has a constant `kIsFoundAgain`, and begins anew.
template <class T>
T& state() {
  return Layer::current().state<T>();
}

/// A service that the host must have: `hostService(&Services::screen)`.
template <class T>
T& hostService(T* Services::*wanted) {
  if (T* found = Layer::current().services().*wanted) return *found;
  throw Error("the host doesn't have the service " + boost::core::demangle(typeid(T).name()));
}

}  // namespace kx
