/*
 * Carries a hot reload through the script threads and runs the text commands that start one. Each
 * thread enters takeNewCode(), adds what it still uses to gInUse and goes to hot_code::barrier(),
 * which is given putInForce() to call. That function takes the code that prepare() may have left
 * in gNext, or builds it on the spot, activates it and prints the report. After a success,
 * reload() lets the thread's imports follow and then runs its registered followers.
 */
#include "base/patch.hpp"

#include "base/console.hpp"
#include "base/i18n.hpp"
#include "base/import.hpp"
#include "base/log.hpp"
#include "base/text.hpp"
#include "base/tick_mgr.hpp"

#include <boost/algorithm/string/trim.hpp>
#include <fmt/core.h>

#include <algorithm>
#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <utility>

namespace kx::patch {

/// Commands added by hosts.
struct Commands {
  // The transparent std::less<> lets runCommand() look up a string_view without building a
  // std::string.
  std::map<std::string, std::function<void(const std::string&)>, std::less<>> byName;
};

struct OwnCommand {
  std::string_view name;
  void (*run)(const std::string& arg);
};
// runCommand() strips the quotes from an argument, so `rl` has to put them back:
// rl("base.tick_mgr") arrives as base.tick_mgr and is sent on as reload("base.tick_mgr"). `dump`
// falls back to a minimum of 1 if its argument isn't a number.
constexpr OwnCommand kOwnCommands[] = {
    {"reload", [](const std::string& arg) { reload(arg); }},
    {"rl", [](const std::string& arg) { rl(arg.empty() ? arg : '"' + arg + '"'); }},
    {"allThreadDo", [](const std::string& arg) { allThreadDo(arg); }},
    {"list", [](const std::string&) { loop::list(); }},
    {"dump", [](const std::string& arg) { loop::dump(readWholeNumber<std::int64_t>(arg).value_or(1)); }},
};

struct Followers {
  std::map<const void*, void (*)()> byFirstVersion;
};

/// The output of a reload, written as a whole because several threads reload at the same time.
class Report {
 public:
  ~Report() { console::print(mText); }

  template <class... Args>
  void line(fmt::format_string<Args...> format, Args&&... args) {
    mText += fmt::format(format, std::forward<Args>(args)...);
    mText += '\n';
  }
  // Argument 0 is an empty string that the format pads to a rule of 74 dashes.
  void heading(std::string_view text) { line("{0:->74}\n-- {1}\n{0:->74}", "", text); }
  void lines(const char* before, const auto& names) {
    for (const std::string& name : names) line("{}{}", before, name);
  }

 private:
  std::string mText;
};

/// The module of a function: "base.tick_mgr" for kx::tick_mgr::process(double), "script.skill_s.damage" for one in that
/// file; empty if there is none.
static std::string moduleOf(std::string_view name) {
  const std::size_t at = name.find("kx::");
  if (at == std::string_view::npos) return {};
  name.remove_prefix(at + 4);
  const std::string_view space = name.substr(0, name.find("::"));
  // Names in item and skill_ namespaces go on to their second part: kx::skill_s::damage::hit(int)
  // has the space "skill_s" and the file "damage", which gives script.skill_s.damage.
  if (!space.starts_with("item") && !space.starts_with("skill_")) return std::string(import::dottedName(space));
  // The std::min keeps the start in range if nothing follows the namespace, since substr() throws
  // for a start beyond the end.
  const std::string_view file = name.substr(std::min(name.size(), space.size() + 2));
  return fmt::format("script.{}.{}", space, file.substr(0, file.find("::")));
}

static void show(const hot_code::Changes& changes, Report& report) {
  std::set<std::string> modules = changes.modules;
  // A module can be known only through its functions, so their names add to the set, which also
  // removes duplicates.
  for (const auto* names : {&changes.replaced, &changes.added, &changes.removed})
    for (const std::string& name : *names) modules.insert(moduleOf(name));
  modules.erase("");
  report.lines(" >> reload ", modules);
  report.heading("Old module methods");
  report.lines("", changes.replaced);
  report.lines("", changes.removed);
  report.heading("New module methods");
  report.lines("", changes.replaced);
  report.lines("", changes.added);
  report.heading("Generate patch list");
  report.heading("Begin patching");
  report.lines("Patch value ", changes.replaced);
  report.heading("Start add/delete");
  report.lines("Add function ", changes.added);
}

/// New code that is ready to be activated, or the reason why it is refused.
struct Next {
  std::unique_ptr<hot_code::Reload> code;
  // If this isn't empty, the reload is refused. The lines in `missed` are only printed and refuse
  // nothing.
  std::string problem;
  std::vector<std::string> missed;
};
inline std::atomic<Next*> gNext;  // `exchange` transfers ownership
inline std::mutex gPreparing;
inline std::atomic<Missed> gTellMissed;

/// What all threads that take part in the reload refer to.
class InUse {
 public:
  void add(const Layer& layer, const tick_mgr::Timers& timers, const Followers& followers) {
    const std::lock_guard lock(mMutex);
    mAll.states.merge(layer.keptStates());
    for (const tick_mgr::TimerRef& timer : timers.inDueOrder) mAll.functions.insert(timer->routine);
    for (const auto& [first, follow] : followers.byFirstVersion) mAll.functions.insert(first);
  }
  // Leaves the set empty, so that the next reload doesn't inherit entries from this one.
  hot_code::InUse take() {
    const std::lock_guard lock(mMutex);
    return std::exchange(mAll, {});
  }

 private:
  std::mutex mMutex;
  hot_code::InUse mAll;
};
inline InUse gInUse;

/// What has been printed since the new code is in force: all threads can have the same problem.
inline std::set<std::string> gTold;
inline std::mutex gTelling;

static std::unique_ptr<Next> makeNext() {
  auto next = std::make_unique<Next>();
  try {
    next->code = std::make_unique<hot_code::Reload>();
  } catch (const std::exception& error) {
    next->problem = error.what();
  }
  // Read once, so that the null check and the call below use the same function even if
  // tellMissed() runs in between.
  const Missed tell = gTellMissed;
  if (tell != nullptr) try {
    next->missed = tell(next->code != nullptr ? next->code->changes() : hot_code::Changes());
  } catch (const NeedsRestart& error) {
    // This handler must stay before the general one. Only NeedsRestart drops the code and refuses
    // the reload; another exception becomes a line in `missed` and the code remains usable.
    next->code = nullptr;
    next->problem = error.what();
  } catch (const std::exception& error) {
    next->missed = {error.what()};
  }
  return next;
}

void prepare(std::string_view command) {
  command = boost::trim_copy(command);
  if (!command.starts_with("reload(") || !command.ends_with(')')) return;  // no thread would take the new code
  // Held while building, so that two servers that prepare at the same time don't both build and
  // overwrite each other's pointer.
  const std::lock_guard lock(gPreparing);
  if (gNext == nullptr) gNext = makeNext().release();  // otherwise it is there for all servers of the process
}

/// False if the new code is refused.
static bool putInForce(bool areAllHere) {
  Report report;
  std::unique_ptr<Next> next(gNext.exchange(nullptr));  // not kept for later reloads, when there may be a newer build
  // The replacement has a problem but no code, so nothing is built or activated below and the
  // reason reaches the report.
  if (!areAllHere)
    next.reset(new Next{{},
                        "a script thread is busy or wasn't called: use rl(), or with several ScriptThreads "
                        "allThreadDo(\"reload()\") on each",
                        {}});
  // Nobody has prepared this reload, so the code is built now, at the cost of a longer pause.
  if (next == nullptr) next = makeNext();
  // Taken even if the reload is refused, because the threads add their entries again next time.
  const hot_code::InUse inUse = gInUse.take();
  if (next->code != nullptr) try {
    // Unchanged code is no failure: it is reported, and the function still returns true.
    if (next->code->isNew()) next->code->putInForce(inUse);
    next->code->isNew() ? show(next->code->changes(), report) : report.line("No module file has changed.");
  } catch (const std::exception& error) {
    next->problem = error.what();
  }
  if (!next->problem.empty()) report.line("Nothing is reloaded: {}.", next->problem);
  report.lines("", next->missed);
  gTold.clear();
  return next->problem.empty();
}

bool takeNewCode() {
  // Must come before the barrier, because putInForce() takes the collected entries of all threads
  // at once.
  gInUse.add(Layer::current(), state<tick_mgr::Timers>(), state<Followers>());
  Layer::current().clearCaches();  // before the code that created them is replaced
  if (!hot_code::barrier(Layer::countCommanded(), putInForce)) return false;
  i18n::followReload();
  return true;
}

void reload(std::string_view) {
  if (!takeNewCode()) return;
  // With three threads that have the same problem, the first insertion into gTold prints it and
  // the other two find it there.
  for (const std::string& problem : import::followReload()) {
    const std::lock_guard lock(gTelling);
    if (gTold.insert(problem).second) console::print(problem + '\n');
  }
  // A follower may call afterReload() itself, since inserting into a std::map leaves the iterators
  // valid.
  for (const auto& [first, follow] : state<Followers>().byFirstVersion) follow();
}

void afterReload(void (*follow)()) {
  // The key is the address of the function's first version, so registering a newer version
  // replaces the entry and the function doesn't run twice.
  state<Followers>().byFirstVersion[hot_code::firstOf(reinterpret_cast<const void*>(follow))] = follow;
}

// There is one such function for the process, and a later call replaces it.
void tellMissed(Missed tell) { gTellMissed = tell; }

void rl(std::string_view arg) { allThreadDo("reload(" + std::string(arg) + ")"); }

void allThreadDo(std::string_view text) {
  hostService(&Services::commandRunner).allThreadDo(text);
}

bool runCommand(std::string_view text) {
  text = boost::trim_copy(text);
  const std::size_t open = text.find('(');
  const std::string_view name = text.substr(0, open);
  const auto& added = state<Commands>().byName;
  const auto command = added.find(name);
  const auto* const own = std::ranges::find(kOwnCommands, name, &OwnCommand::name);
  // Without a bracket, `open` is npos and the test stops before back(), which an empty text
  // doesn't allow.
  if ((command == added.end() && own == std::end(kOwnCommands)) || open == text.npos || text.back() != ')') {
    log::error("no such command: %s", text);
    return false;
  }
  // For reload("ab"), 12 characters with the bracket at 6, this takes 12 - 6 - 2 = 4 characters,
  // "ab" with its quotes. The last character is known to be a closing bracket, so the subtraction
  // can't wrap around.
  std::string_view arg = text.substr(open + 1, text.size() - open - 2);
  if (arg.size() >= 2 && arg.front() == arg.back() && (arg.front() == '"' || arg.front() == '\''))
    arg = arg.substr(1, arg.size() - 2);
  // A command added by the host wins over a built-in one of the same name.
  command != added.end() ? command->second(std::string(arg)) : own->run(std::string(arg));
  return true;
}

void setCommand(const std::string& name, std::function<void(const std::string&)> command) {
  state<Commands>().byName[name] = std::move(command);
}

}  // namespace kx::patch
