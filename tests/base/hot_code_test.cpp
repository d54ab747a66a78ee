/*
 * Replaces running code with new versions of shared libraries and checks that whatever refers to
 * the old code reaches the new one: function pointers, closures, objects with virtual functions,
 * timers and other modules. The sources stand in the constants below; SetUpTestSuite() compiles
 * them into a temporary folder, and the tests load the results through Reload, replace() or
 * open(). Loaded code outlasts a test, so a test that reuses a module first loads the version it
 * starts from. A version that doesn't fit must be refused with an exception and leave the running
 * one as it was.
 */
#include "base/hot_code.hpp"

#include "base/data_mgr.hpp"
#include "base/error.hpp"
#include "base/import.hpp"
#include "base/tick_mgr.hpp"
#include "host/client/client.hpp"
#include "host/server/server.hpp"
#include "pseudo_random.hpp"
#include "support/test_folder.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

#include <dlfcn.h>
#include <sys/prctl.h>

#include <atomic>
#include <functional>
#include <thread>

namespace kx::hot_code {
namespace {

namespace fs = std::filesystem;
using Names = std::set<std::string>;

// Built twice, as `first` with STEP 1 and as `second` with STEP 10 and MORE, in a namespace that
// is new for each run. `chosen` is volatile, so step() has to read the table at run time and can't
// be folded into a number. That way add() keeps the same code in both versions although its result
// changes.
constexpr const char* kProbe = R"(
#include "base/codes.hpp"
#include "base/layer.hpp"
#include <array>
#include <functional>

namespace kx::PROBE {

struct Entry {
  int value;
};
struct Counter {
  int count = 0;
  std::vector<Entry> entries;
};

struct Shape {
  virtual ~Shape() = default;
  virtual int corners() { return 0; }
  virtual int sides() { return 0; }
};
struct Square : Shape {
  int corners() override { return 4 * STEP; }
#ifdef MORE
  int sides() override { return 5; }
#endif
};

namespace {
struct Circle {
  virtual ~Circle() = default;
  virtual int radius() { return 1; }
  virtual int corners() { return 0; }
};
struct Ring : Circle {
#ifndef MORE
  int corners() override { return 0; }
#endif
};
}  // namespace
std::array<std::shared_ptr<void>, 2> circles() { return {std::make_shared<Circle>(), std::make_shared<Ring>()}; }

struct Settings {
  static constexpr int steps[] = {0, STEP};
};
static volatile int chosen = 1;
int step() { return Settings::steps[chosen]; }
int add() {
  auto& counter = state<Counter>();
  counter.entries.push_back({step()});
  return counter.count += counter.entries.back().value;
}
std::function<int()> later() { return [] { return add(); }; }
std::shared_ptr<void> square() { return std::shared_ptr<Shape>(std::make_shared<Square>()); }
int measure(void* shape) { return 100 * static_cast<Shape*>(shape)->corners() + static_cast<Shape*>(shape)->sides(); }

enum class Taste { Sweet, Sour };
KX_DESCRIBE_CODES(Taste, Sweet, Sour)
void keep() { touchLayout<Taste>(); }

#ifdef MORE
struct Burnt : Error {
  using Error::Error;
};
#else
struct Burnt : std::runtime_error {
  using std::runtime_error::runtime_error;
};
#endif
bool isError() {
  try {
    if (chosen == 2) throw Error("it is raw");
    throw Burnt("it is black");
  } catch (const Error&) {
    return true;
  } catch (const std::exception&) {
    return false;
  }
}

double share(double whole) { return STEP * 0.25 * whole; }

static const int kStepAtStart = step();
int startedWith() { return kStepAtStart; }

/// They have internal linkage, but pointers to them are stored elsewhere.
static int half() { return step() / 2; }
namespace {
int third() { return step() / 3; }
}  // namespace
using Function = int (*)();
std::array<Function, 2> held() { return {&half, &third}; }
int halfByName() { return half(); }

#ifdef MORE
int twice() { return 2 * step(); }
#else
int once() { return step(); }
#endif

}  // namespace kx::PROBE
)";

/// Versions that must be refused, and why.
struct Fault {
  std::string name;
  const char* source;
  const char* problem;
};
// They are compared with the running `first`. Where step() returns 7, a version that got through
// would show at once, as the running one returns 1. In `wider` only Entry grows, but Counter is
// reported because its vector holds entries. In `codes` the new Hot comes first and moves Sweet
// from 0 to 1. `order` swaps two virtual functions, so existing objects would answer corners()
// with sides().
const Fault kFaults[] = {
    {"wider", R"(
#include "base/layer.hpp"
namespace kx::PROBE {
struct Entry { int value, more; };
struct Counter { int count = 0; std::vector<Entry> entries; };
int step() { return state<Counter>().count; }
})",
     "::Counter differs in layout"},
    {"order", R"(
namespace kx::PROBE {
struct Shape { virtual ~Shape() = default; virtual int sides() { return 7; } virtual int corners() { return 7; } };
struct Square : Shape { int sides() override { return 7; } };
void* square() { return new Square; }
int step() { return 7; }
})",
     "differs in order from the running one"},
    {"function", R"(
namespace kx::PROBE {
struct Shape {
  virtual ~Shape() = default;
  virtual int corners() { return 7; }
  virtual int sides() { return 7; }
  virtual int angle() { return 7; }
};
struct Square : Shape { int corners() override { return 7; } };
void* square() { return new Square; }
int step() { return 7; }
})",
     "::Shape::angle() is a new virtual function"},
    {"unnamed", R"(
#include <memory>
namespace kx::PROBE {
namespace {
struct Circle {
  virtual ~Circle() = default;
  virtual int radius() { return 7; }
  virtual int corners() { return 7; }
  virtual int area() { return 7; }
};
struct Ring : Circle {};
}  // namespace
std::shared_ptr<void> circle() { return std::make_shared<Ring>(); }
int step() { return 7; }
})",
     "::(anonymous namespace)::Circle::area() is a new virtual function"},
    {"unnamedOrder", R"(
#include <memory>
namespace kx::PROBE {
namespace {
struct Circle {
  virtual ~Circle() = default;
  virtual int corners() { return 7; }
  virtual int radius() { return 7; }
};
struct Ring : Circle {};
}  // namespace
std::shared_ptr<void> circle() { return std::make_shared<Ring>(); }
int step() { return 7; }
})",
     "differs in order from the running one"},
    {"codes", R"(
#include "base/state_layout.hpp"
namespace kx::PROBE {
enum class Taste { Hot, Sweet, Sour };
KX_DESCRIBE_CODES(Taste, Hot, Sweet, Sour)
void keep() { touchLayout<Taste>(); }
int step() { return 7; }
})",
     "::Taste::Sweet has a new code"},
    {"unknown", R"(
namespace kx::PROBE {
int unknown();
int step() { return unknown(); }
})",
     "::unknown()"},
    {"failing", R"(
#include <stdexcept>
namespace kx::PROBE {
static const int number = [] () -> int { throw std::runtime_error("it can't start"); }();
int step() { return number; }
})",
     "it can't start"},
};

/// A host's module.
constexpr const char* kNumber = R"(
namespace kx::MODULE {
int number() { return NUMBER; }
int most = NUMBER;
int limit() { return most; }
}
extern "C" int kx_module() { return NUMBER; }
)";

/// A module that can call another one.
constexpr const char* kVisitor = R"(
namespace kx::HOME { int number(); }
int visit() { return VISIT; }
extern "C" int kx_module() { return visit(); }
)";

/// A module that makes new holders for its timers at each start, one for a state and one to return.
constexpr const char* kInn = R"(
#include "base/loop.hpp"
#include "base/tick_mgr.hpp"

struct Guest : kx::Class<Guest> {};
struct Inn {
  int starts = 0;
  std::shared_ptr<Guest> guest;
};
static bool eat(const std::shared_ptr<Guest>&) { return true; }
static bool drink(const std::shared_ptr<Guest>&) { return true; }

extern "C" kx::Value kx_module() {
  Inn& inn = kx::state<Inn>();
  inn.guest = std::make_shared<Guest>();
  const auto other = std::make_shared<Guest>();
  kx::tick_mgr::register_({}, 1000, inn.guest, &eat);
  kx::tick_mgr::register_({}, 1000, other, &drink);
  if (++inn.starts == 5) throw kx::Error("the inn is full");
  return RETURNED;
}
)";

/// A new version resets variables with internal linkage, which is harmless unless they have been modified.
constexpr const char* kCounter = R"(
#include <map>
namespace kx::COUNTER {
static int calls = 0;
int count(int more) { return calls += more; }
int countInClosure(int more) {
  return [more] {
    static int inside = 0;
    return inside += more;
  }();
}
int price(int at) {
  static const std::map<int, int> kPrices{{1, PRICE}};
  return kPrices.at(at);
}
})";

/// A constant that becomes a variable needs a new address, which is writable.
constexpr const char* kRule = R"(
namespace kx::RULE {
struct Rule { static KIND int most = MOST; };
const int* most() { return &Rule::most; }
})";

// A single function of the library. Once it is in force, callers inside the library, such as
// textOf(), must reach it too.
constexpr const char* kValue = R"(
#include "base/value.hpp"
std::string kx::numberText(double) { return "many"; }
)";

/// Activates a file and returns the changes.
static Changes replace(const std::string& name, const std::string& file) {
  // Creating the Reload and activating it are separate steps, and some tests take them one by one
  // to see what happens in between. A refusal leaves this function as an exception.
  Reload reload(name, file);
  reload.putInForce();
  return reload.changes();
}

// The tests share the compiled libraries and whatever the process has already loaded. The layer is
// new for each test, so a state such as Counter starts from zero again, even though the code that
// uses it is the same.
class HotCode : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    folder.emplace();
    const std::string run = std::to_string(++runs);
    probe = "probe" + run;
    guest = "guest" + run;
    counter = "counter" + run;
    std::string command = "cd " + folder->path();
    // Only stores the source and adds a compiler call to the command. Each call ends with &, so
    // the compilers run side by side until the shell's final `wait`.
    const auto build = [&](const std::string& name, const char* source, const std::string& flags = "") {
      const std::string file = name + "/module.cpp";  // the same in all versions, as in a build
      folder->write(file, source);
      command += "\n" KX_CXX " " KX_MODULE_FLAGS " -shared -DPROBE=" + probe + " " + flags + " -o " + name + ".so " +
                 file + " &";
    };
    build("first", kProbe, "-DSTEP=1");
    build("second", kProbe, "-DSTEP=10 -DMORE");
    // The faults get the same PROBE as `first`, so their functions and types have the names of the
    // running ones.
    for (const Fault& fault : kFaults) build(fault.name, fault.source);
    build("one", kNumber, "-DMODULE=busy -DNUMBER=1");
    build("two", kNumber, "-DMODULE=busy -DNUMBER=2");
    build("guest", kNumber, "-DNUMBER=1 -DMODULE=" + guest);
    build("newGuest", kNumber, "-DNUMBER=2 -DMODULE=" + guest);
    build("home", kNumber, "-DNUMBER=3 -DMODULE=home" + run);
    // `visitor` returns its own number, while `newVisitor` calls number() of the home module,
    // which is 3. The inner quotes keep the shell from reading the parentheses.
    for (const auto& [visitor, visit] :
         {std::pair("visitor", "1"), {"newVisitor", "'kx::HOME::number()'"}, {"late", "2"}})
      build(visitor, kVisitor, "-DHOME=home" + run + " -DVISIT=" + visit);
    // These names contain the number of the run because import_() finds the files through the
    // search path ?.so, by the name of the module. The three differ in what kx_module returns: the
    // holder itself, nothing, or a record that contains the holder.
    build("inn" + run, kInn, "-DRETURNED=other");
    build("camp" + run, kInn, "'-DRETURNED={}'");
    build("tavern" + run, kInn, "'-DRETURNED=kx::record({{\"guest\", other}})'");
    build("calls", kCounter, "-DPRICE=5 -DCOUNTER=" + counter);
    build("newCalls", kCounter, "-DPRICE=6 -DCOUNTER=" + counter);
    // The same member is first a constant 5 and then a modifiable variable 6.
    build("fixed", kRule, "-DKIND=constexpr -DMOST=5 -DRULE=rule" + run);
    build("free", kRule, "-DKIND=inline -DMOST=6 -DRULE=rule" + run);
    build("value", kValue);
    ASSERT_EQ(std::system((command + "\nwait").c_str()), 0);
  }
  static void TearDownTestSuite() { folder.reset(); }

  static Changes load(const std::string& version) { return replace("test." + probe, *folder / (version + ".so")); }
  static std::string inProbe(const std::string& name) { return "kx::" + probe + "::" + name; }

  template <class Signature>
  static Signature* find(const std::string& name) {
    // Functions are looked up by their readable names including the parameters, such as
    // measure(void*). A name that isn't there makes at() throw. The caller must state the right
    // signature, since the address alone carries no type.
    return reinterpret_cast<Signature*>(const_cast<void*>(functions(name).at(name)));
  }

  // It is optional so that its lifetime is that of the suite: emplace() creates it before the
  // first test and reset() removes it after the last one.
  static inline std::optional<test::TestFolder> folder;
  /// Loaded modules are never unloaded, so repeated tests need new names.
  static inline int runs = 0;
  static inline std::string probe, guest, counter;
  Layer layer{Services{}};
};

TEST_F(HotCode, PointersReachTheNewFunctions) {
  load("first");
  // This pointer, the closure and the object below are obtained from the first version and used
  // unchanged after the reloads. That is the point of the test: nobody has to fetch them again.
  int (*const add)() = find<int()>(inProbe("add()"));
  const std::function<int()> later = find<std::function<int()>()>(inProbe("later()"))();
  const std::shared_ptr<void> square = find<std::shared_ptr<void>()>(inProbe("square()"))();
  EXPECT_FALSE(find<bool()>(inProbe("isError()"))());
  int (*const measure)(void*) = find<int(void*)>(inProbe("measure(void*)"));
  EXPECT_EQ(add(), 1);
  EXPECT_EQ(later(), 2);
  // 100 * 4 corners with STEP 1, plus 0 sides. The second version gives 100 * 40 + 5 = 4005 for
  // the same object.
  EXPECT_EQ(measure(square.get()), 400);
  const auto held = find<std::array<int (*)(), 2>()>(inProbe("held()"));
  const auto [half, third] = held();

  const Changes changes = load("second");

  // The count of 2 survives the reload, and the new step adds 10. The closure then makes it 22.
  EXPECT_EQ(add(), 12);
  EXPECT_EQ(later(), 22);
  EXPECT_EQ(measure(square.get()), 4005);
  // The new version runs its own initialisers, so the constant is computed again from the new
  // table.
  EXPECT_EQ(find<int()>(inProbe("startedWith()"))(), 10);
  EXPECT_EQ(half(), 5);
  EXPECT_EQ(third(), 3);
  EXPECT_TRUE(find<bool()>(inProbe("isError()"))()) << "a class can get another base";
  // Versions of a function have different addresses, and firstOf() maps them to a common one. Code
  // that compares functions by address needs it to recognise the same function after a reload.
  const auto first = [](int (*function)()) { return firstOf(reinterpret_cast<void*>(function)); };
  EXPECT_NE(held()[0], half);
  EXPECT_EQ(first(held()[0]), first(half));
  EXPECT_EQ(first(held()[1]), first(third));
  // Adds a timer for the old and for the new address of half(). Since they are one function, a
  // single timer must remain.
  for (int (*const routine)() : {half, held()[0]})
    tick_mgr::add({{}, reinterpret_cast<const void*>(routine), [] { return true; }, 1000, 0}, true);
  EXPECT_EQ(state<tick_mgr::Timers>().inDueOrder.size(), 1u) << "the new version replaces the old one";
  EXPECT_EQ(find<int()>(inProbe("twice()"))(), 20);
  // The second version no longer has once(), but old code may still call it, and it calls the new
  // step().
  EXPECT_EQ(find<int()>(inProbe("once()"))(), 10);
  // An override of sides() can be added because Shape already has that virtual function, so the
  // order of the virtual functions stays the same.
  EXPECT_EQ(changes.added, Names({inProbe("Square::sides()"), inProbe("twice()")}));
  EXPECT_EQ(changes.removed, Names({inProbe("once()")}));
  EXPECT_TRUE(changes.replaced.contains(inProbe("Square::corners()")));
  EXPECT_TRUE(changes.replaced.contains(inProbe("Settings::steps")));
  EXPECT_TRUE(changes.replaced.contains(inProbe("share(double)"))) << "an unnamed constant has changed";
  EXPECT_FALSE(changes.replaced.contains(inProbe("add()"))) << "its code is the same";

  // Going back is a reload like any other: half() is 1 / 2 = 0 again, and the count goes on from
  // 22 to 23.
  load("first");
  EXPECT_EQ(half(), 0);
  EXPECT_EQ(add(), 23);
  EXPECT_EQ(measure(square.get()), 400);
}

TEST_F(HotCode, ThreadsCallAFunctionWhileItIsReplaced) {
  replace("busy", *folder / "one.so");
  int (*const number)() = find<int()>("kx::busy::number()");
  std::atomic<bool> done = false;
  std::atomic<int> wrong = 0;
  std::vector<std::thread> threads;
  for (int count = 0; count < 4; ++count)
    threads.emplace_back([&] {
      // A call may meet either version, but it must never see a half-written one, which would
      // return something else or crash.
      while (!done)
        if (const int got = number(); got != 1 && got != 2) ++wrong;
    });
  for (int round = 0; round < 100; ++round) {
    replace("busy", *folder / "two.so");
    EXPECT_EQ(number(), 2);
    replace("busy", *folder / "one.so");
    EXPECT_EQ(number(), 1);
  }
  // The loops end only through this flag, so it has to be set before the threads are joined.
  done = true;
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(wrong, 0);
}

TEST_F(HotCode, AnIncompatibleVersionChangesNothing) {
  load("first");
  int (*const step)() = find<int()>(inProbe("step()"));
  const auto expectRefusal = [&](const std::string& version, const std::string& problem) {
    try {
      load(version);
      ADD_FAILURE() << version << " was loaded";
    } catch (const std::exception& error) {
      EXPECT_NE(std::string(error.what()).find(problem), std::string::npos) << error.what();
    }
    // After each refusal the first version must still answer, with its STEP of 1.
    EXPECT_EQ(step(), 1);
  };
  for (const Fault& fault : kFaults) expectRefusal(fault.name, fault.problem);

  // Half of a library imitates a file that is still being copied. It must be recognised before any
  // of it is used.
  fs::copy_file(*folder / "second.so", *folder / "half.so");
  fs::resize_file(*folder / "half.so", fs::file_size(*folder / "half.so") / 2);
  expectRefusal("half", "/half.so is missing or incomplete");
  expectRefusal("missing", "/missing.so is missing or incomplete");
}

TEST_F(HotCode, AModuleWhoseStateHasTheNameOfAnotherOneIsRefused) {
  load("first");
  // This is no new version but a module with another name, yet its Counter has the name of the
  // existing state and another layout. The number of the run is needed because a loaded module
  // stays loaded.
  EXPECT_THROW(open("wider" + std::to_string(runs), *folder / "wider.so"), Error) << "it would break the other's state";
}

TEST_F(HotCode, KeepsOldValuesIfTheSystemForbidsNewCode) {
  replace("busy", *folder / "one.so");
  int (*const limit)() = find<int()>("kx::busy::limit()");
  // Tries the replacement after the process has given up the right to new executable code. Exit
  // code 1 is the old value of limit(), so neither code nor variable may have changed; 2 would
  // mean that the new value is already there, and 3 that the replacement succeeded. If the kernel
  // doesn't know the option, it also exits with 1.
  const auto attempt = [&] {
    constexpr int kSetRights = 65, kNoNewCode = 1;  // PR_SET_MDWE, which some headers lack
    if (prctl(kSetRights, kNoNewCode, 0, 0, 0) != 0) std::_Exit(1);
    try {
      replace("busy", *folder / "two.so");
    } catch (const Error&) {
      std::_Exit(limit());
    }
    std::_Exit(3);
  };
  // The restriction can't be lifted again, so the attempt runs in the child process of
  // EXPECT_EXIT. The parent can still replace the module below.
  EXPECT_EXIT(attempt(), testing::ExitedWithCode(1), "");
  replace("busy", *folder / "two.so");
  EXPECT_EQ(limit(), 2);
}

/// A version was compared only with the one before, so functions of a third one, activated meanwhile, would remain.
TEST_F(HotCode, AVersionIsActivatedOnlyAfterTheOneItWasComparedWith) {
  load("first");
  // Both are compared with the running first version, before either of them is activated.
  Reload second("test." + probe, *folder / "second.so"), again("test." + probe, *folder / "first.so");
  second.putInForce();
  const auto [half, third] = find<std::array<int (*)(), 2>()>(inProbe("held()"))();
  // The second version runs by now, so the comparison made for `again` no longer applies. The
  // pointers to half() and third() came from the second version and would be missed.
  EXPECT_THROW(again.putInForce(), Error);
  EXPECT_EQ(half(), 5);
  // A Reload created now is compared with the second version, so the pointer obtained from that
  // one follows too.
  load("first");
  EXPECT_EQ(half(), 0);
}

TEST_F(HotCode, AVersionWithoutAFunctionInUseIsRefused) {
  load("first");
  Reload second("test." + probe, *folder / "second.so");
  // The argument names functions that are in use. once() is missing in the second version, which
  // is therefore refused, while add() exists in both. The refusal leaves the Reload usable, as the
  // next call shows.
  EXPECT_THROW(second.putInForce({{functions(inProbe("once()")).at(inProbe("once()"))}, {}}), Error);
  second.putInForce({{functions(inProbe("add()")).at(inProbe("add()"))}, {}});
  load("first");
}

TEST_F(HotCode, AVersionThatWouldResetAVariableIsRefused) {
  const auto load = [](const std::string& version) { replace("test." + counter, *folder / (version + ".so")); };
  load("calls");
  int (*const price)(int) = find<int(int)>("kx::" + counter + "::price(int)");
  EXPECT_EQ(price(1), 5);
  // `calls` and `inside` still have their initial value 0, so nothing would be lost and the
  // version is accepted. The price comes from a new map, although the old one had already been
  // filled.
  load("newCalls");
  EXPECT_EQ(price(1), 6);
  for (const auto& [function, variable] : {std::pair("count", "calls"), {"countInClosure", "inside"}}) {
    int (*const count)(int) = find<int(int)>("kx::" + counter + "::" + function + "(int)");
    // Now the variable is 1, and a new version would start it at 0 again.
    EXPECT_EQ(count(1), 1);
    try {
      load("calls");
      ADD_FAILURE() << "it was loaded";
    } catch (const Error& error) {
      const std::string problem = "::" + std::string(variable) + " would be reset";
      EXPECT_NE(std::string(error.what()).find(problem), std::string::npos) << error.what();
    }
    // The result 1 - 1 = 0 shows that the variable kept its value. It also restores the initial
    // value, so that in the second round `inside` alone is the reason for the refusal.
    EXPECT_EQ(count(-1), 0);
  }

  // The script examines the compiled file and must print the full name of the variable at the end
  // of a line.
  const std::string look = "'" KX_SOURCE_DIR "/common/scripts/base/mark' " + *folder / "calls.so" + " " +
                           *folder / "mark.ld" + " 2>&1 | grep -q 'kx::" + counter + "::calls$'";
  EXPECT_EQ(std::system(look.c_str()), 0) << "the build finds it first";
}

TEST_F(HotCode, AConstantCanBecomeAVariable) {
  const std::string rule = "rule" + std::to_string(runs);
  open(rule, *folder / "fixed.so");
  // Returns the address of the variable and not its value, so the new code has to refer to the new
  // place.
  const int* (*const most)() = find<const int*()>("kx::" + rule + "::most()");
  EXPECT_EQ(*most(), 5);
  replace(rule, *folder / "free.so");
  EXPECT_EQ(*most(), 6);
}

TEST_F(HotCode, AHostsModuleIsReplaced) {
  void* const module = open(guest, *folder / "guest.so");
  // A second open() under the same name ignores the other file and returns the module that is
  // already there.
  EXPECT_EQ(open(guest, *folder / "newGuest.so"), module) << "once for all threads";
  // dlsym() needs the mangled name, in which each part follows its length: for guest1 it is
  // _ZN2kx6guest16numberEv, that is kx::guest1::number().
  const std::string name = "_ZN2kx" + std::to_string(guest.size()) + guest + "6numberEv";
  int (*const number)() = reinterpret_cast<int (*)()>(dlsym(module, name.c_str()));
  int (*const start)() = reinterpret_cast<int (*)()>(dlsym(module, "kx_module"));
  EXPECT_EQ(number(), 1);
  EXPECT_EQ(start(), 1);
  // The new file takes the path of the old one, as when a program is updated on disk. Pointers
  // from dlsym() must follow as well.
  fs::rename(*folder / "newGuest.so", *folder / "guest.so");
  EXPECT_EQ(replace(guest, *folder / "guest.so").modules, Names({guest}));
  EXPECT_EQ(number(), 2);
  EXPECT_EQ(start(), 2) << "every module has one";
}

TEST_F(HotCode, ModulesCallEachOtherOnlyIfTheyWantTo) {
  const std::string run = std::to_string(runs);
  open("home" + run, *folder / "home.so");
  const auto start = [](void* module) { return reinterpret_cast<int (*)()>(dlsym(module, "kx_module"))(); };
  void* const visitor = open("visitor" + run, *folder / "visitor.so");
  EXPECT_EQ(start(visitor), 1);
  replace("visitor" + run, *folder / "newVisitor.so");
  // The module handle is the old one, but its kx_module now calls visit() of the new version,
  // which gets 3 from the home module.
  EXPECT_EQ(start(visitor), 3);
  // Both visitors define a global visit() and a kx_module. Each must use its own, so the late one
  // returns 2 and not the number of the other.
  EXPECT_EQ(start(open("late" + run, *folder / "late.so")), 2) << "it has a function of the same name";
}

/// Their players would be paid twice.
TEST_F(HotCode, AModuleThatMakesNewHoldersKeepsItsNumberOfTimers) {
  // The module runs under a layer of its own on another thread, apart from that of the fixture.
  // The jthread is joined at the end of the test, so failures inside still count for it.
  const std::jthread withOwnLayer([] {
    for (const char* name : {"inn", "tavern"}) {
      const test::TestLayer own;
      const std::string module = name + std::to_string(runs);
      state<import::Registry>().searchPath = *folder / "?.so";
      import_(module);
      // Loads the code again and lets followReload() run the start of the module once more. It
      // returns the problems, so an empty list means success.
      const auto reload = [&] {
        replace(module, *folder / (module + ".so"));  // the time of the file stays the same
        return import::followReload();
      };
      // The import was start 1, so these reloads are starts 2 to 4. Each registers one timer for
      // eat() and one for drink() with new holders; if the earlier ones stayed, there would be 4
      // after the first reload.
      for (int reloads = 1; reloads <= 3; ++reloads) {
        EXPECT_TRUE(reload().empty());
        EXPECT_EQ(state<tick_mgr::Timers>().inDueOrder.size(), 2u) << module << " after " << reloads;
      }
      // The fifth start throws, but only after it has registered its timers. The number must still
      // be 2 afterwards.
      EXPECT_EQ(reload(), std::vector{"The new code runs, but kx_module of " + module +
                                      " has failed, as it would at a restart: the inn is full"});
      EXPECT_EQ(state<tick_mgr::Timers>().inDueOrder.size(), 2u);
    }
  });
}

TEST_F(HotCode, AModuleThatReturnsNothingIsImportedOnce) {
  const std::jthread withOwnLayer([] {
    const test::TestLayer own;
    const std::string module = "camp" + std::to_string(runs);
    state<import::Registry>().searchPath = *folder / "?.so";
    EXPECT_EQ(import_(module), Value(true));
    // The first import yields true in place of the missing result, and a repeated one yields
    // nothing.
    EXPECT_TRUE(import_(module).isAbsent());
    replace(module, *folder / (module + ".so"));
    // The reload reports that the module returned nothing, once: the next call has nothing left to
    // follow.
    EXPECT_EQ(import::followReload(), std::vector{module + "模块名填写错误，请检查！"});
    EXPECT_TRUE(import::followReload().empty());
  });
}

TEST_F(HotCode, TheProgramUsesTheNewLibrary) {
  EXPECT_EQ(textOf(20), "20");
  replace("base.value", *folder / "value.so");
  EXPECT_EQ(numberText(20), "many");
  EXPECT_EQ(textOf(20), "many");
  // Loading the whole library again brings its own numberText() back, which later tests depend on.
  replace("libkx.so", libraryPath());
  EXPECT_EQ(textOf(20), "20");
}

/// Battles and requests in progress are completed.
TEST(Library, IsReloadedWhileClientsFight) {
  // Turns a warning or an error from the server or a client into a failure of the test.
  class NoProblems : public platform::Logger {
    void log(Level level, std::string_view, std::string_view text) override {
      if (level == Level::Warning || level == Level::Error) ADD_FAILURE() << text;
    }
    std::string callStack() override { return {}; }
  } log;
  const auto channel = std::make_shared<host::ChannelService>();
  host::Server server(*channel, log, {.threads = 3, .seed = 1});
  std::atomic<int> answers = 0;
  std::atomic<bool> isOver = false;
  std::vector<std::jthread> clients;
  for (const char* name : {"li", "wang", "zhao", "qian"})
    clients.emplace_back([&, name] {
      host::Client client(server.port(), channel, log, [](const std::string&) {});
      client.logIn(name);
      const Value id = data_mgr::get("player_infor")->get("id");
      server.store().character(fromValue<std::int64_t>(id))->player.addEnergy(1e9, elog::LogValue::UseItem);
      for (; !isOver; ++answers) {
        const auto played = client.play(1);
        ASSERT_TRUE(played);
        ASSERT_EQ(toValue(played->report.attkInfo.id), id);
      }
    });
  for (int rounds = 0; rounds < 5; ++rounds) {
    const Changes changes = replace("libkx.so", libraryPath());
    // It is the same library, so no function counts as replaced, although the whole exchange takes
    // place.
    EXPECT_EQ(changes.replaced, Names());
    // Waits until the four clients together have finished 8 more battles, so that work started
    // before the reload is completed and new work runs after it. A failed client may stop
    // counting, so the loop also ends at a failure.
    const int wanted = answers + 2 * static_cast<int>(clients.size());
    while (answers < wanted && !testing::Test::HasFailure()) std::this_thread::yield();
  }
  isOver = true;
  // Destroying the threads joins them, so the server stops only after the last client has its
  // answer.
  clients.clear();
  server.threads().stop();

  test::TestLayer layer;
  const auto random = std::make_shared<pseudo_random::CPseudoRandom>();
  // Objects must still find their class by name after the reloads: the copy is built from
  // marshalled data and has to equal the original.
  const Value copy = loop::unmarshal(loop::marshal(ObjectRef(random)));
  ASSERT_TRUE(copy.object());
  EXPECT_EQ(copy.object()->getClassName(), "CPseudoRandom");
  EXPECT_TRUE(copy.object()->eq(*random->toRecord()));
  loop::dump();
  EXPECT_TRUE(layer.logged("pseudo_random.CPseudoRandom"));
}

}  // namespace
}  // namespace kx::hot_code
