#pragma once

#include "base/error.hpp"
#include "base/inspect.hpp"
#include "base/random.hpp"
#include "base/state_layout.hpp"
#include "platform/services.hpp"

#include <cstdint>
#include <memory>
#include <set>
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

/// The services that a host provides. Those that it doesn't have stay null.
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
  std::function<std::unique_ptr<platform::HttpClient>()> newHttpClient;  // each layer has its own
  std::optional<platform::WebAddress> webAddress;  // the game server's own web service
};

/// An instance of the layer, bound to the thread that constructs it. It owns all mutable state of the modules, so
/// threads share no state and need no locks.
class Layer {
 public:
  /// The random generator is seeded from the system unless a seed is given.
  explicit Layer(const Services& services, std::optional<std::uint64_t> seed = {});
  ~Layer();
  Layer(const Layer&) = delete;
  Layer& operator=(const Layer&) = delete;

  /// This thread's layer; throws if there is none.
  static Layer& current() {
    if (sCurrent == nullptr) throwNone();
    return *sCurrent;
  }
  static Layer* find() { return sCurrent; }
  /// The number of layers in the process that have a command runner.
  static std::size_t countCommanded();

  const Services& services() const { return mServices; }
  Random& random() { return mRandom; }
  /// A unique id, which is never reused and never 0.
  std::uint32_t number() const { return mNumber; }
  /// Whether it is the first layer of the process, or the first one since that ended.
  bool isFirst() const;

  /// All states by type name, for inspection.
  Value stateValue() const;
  /// The type names of the states that a reload keeps.
  std::set<std::string> keptStates() const;
  /// Clears the states that are only caches, which have the member `kIsCache`: new code may compute other values, and
  /// store them in another layout.
  void clearCaches();

  /// A module's state of type `T`, created on first use and destroyed with the layer.
  template <class T>
  T& state() {
    const std::size_t slot = slotOf<T>();
    if (slot >= mStates.size() || mStates[slot] == nullptr)
      make({slot,
            {new T(), [](void* made) { delete static_cast<T*>(made); }},  // closures keep code that knows the layout
            typeid(T),
            [](const void* made) { return inspect(*static_cast<const T*>(made)); },
            kIsCache<T>});
    return *static_cast<T*>(mStates[slot]);
  }

 private:
  struct Made {
    std::size_t slot;
    std::unique_ptr<void, void (*)(void* state)> state;
    std::reference_wrapper<const std::type_info> type;
    Value (*inspect)(const void* state);
    bool isCache;
  };

  template <class T>
  static constexpr bool kIsCache = requires { T::kIsCache; };

  template <class T>
  static std::size_t slotOf() {
    static_assert(layout::nameOf<T>().find("{anonymous}") == std::string_view::npos,
                  "state has a type in a named namespace: a reloaded module can't find the state of any other");
    touchLayout<Layer>();
    touchLayout<Services>();
    if constexpr (kIsCache<T>) {  // each version has its own, as its layout can differ
      static const std::size_t kSlot = nextSlot();
      return kSlot;
    } else {
      touchLayout<T>();
      static const std::size_t slot = nextSlot();  // one for all versions
      return slot;
    }
  }
  static std::size_t nextSlot();
  [[noreturn]] static void throwNone();
  void make(Made made);

#if defined(__linux__) && !defined(__ANDROID__)  // Android's loader doesn't support this model
  [[gnu::tls_model("initial-exec")]]
#endif
  static thread_local constinit Layer* sCurrent;

  Services mServices;
  Random mRandom;
  std::uint32_t mNumber;
  std::vector<void*> mStates;
  std::vector<Made> mMade;  // in order of construction
};

/// A module's mutable state, such as `state<Timers>()`, one instance per thread. A reload keeps it. So new code is
/// rejected if the layout of `T` differs, or if it would reset a variable that isn't kept in a state. A state that only
/// caches what follows from code and tables has a constant `kIsCache`, and is dropped by a reload.
template <class T>
T& state() {
  return Layer::current().state<T>();
}

/// A service that the host must provide: `hostService(&Services::screen)`. Throws if it is missing.
template <class T>
T& hostService(T* Services::*wanted) {
  if (T* found = Layer::current().services().*wanted) return *found;
  throw Error("the host must provide " + boost::core::demangle(typeid(T).name()) + " in kx::Services");
}

}  // namespace kx
