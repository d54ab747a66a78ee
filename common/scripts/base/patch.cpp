#include "base/patch.hpp"

#include "base/hot_code.hpp"
#include "base/import.hpp"
#include "base/log.hpp"

#include <fmt/core.h>

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <map>
#include <set>
#include <vector>

namespace kx::patch {

struct Commands {
  std::map<std::string, std::function<void(const std::string&)>, std::less<>> byName = {
      {"reload", [](const std::string& arg) { reload(arg); }},
      {"rl", [](const std::string& arg) { rl(arg.empty() ? arg : '"' + arg + '"'); }},
      {"allThreadDo", [](const std::string& arg) { allThreadDo(arg); }},
      {"list", [](const std::string&) { loop::list(); }},
  };
};

struct Followers {
  std::set<void (*)()> all;
};

/// What a reload has to say. Several threads reload at the same time, so each says it in one piece.
class Report {
 public:
  ~Report() {
    std::fwrite(mText.data(), 1, mText.size(), stdout);
    std::fflush(stdout);
  }

  template <class... Args>
  void line(fmt::format_string<Args...> format, Args&&... args) {
    fmt::format_to(std::back_inserter(mText), format, std::forward<Args>(args)...);
    mText += '\n';
  }
  void heading(std::string_view text) { line("{0:->74}\n-- {1}\n{0:->74}", "", text); }
  void lines(const char* before, const std::set<std::string>& names) {
    for (const std::string& name : names) line("{}{}", before, name);
  }

 private:
  std::string mText;
};

static void show(const hot_code::Replacement& replacement, Report& report) {
  report.heading("Old module methods");
  report.lines("", replacement.replaced);
  report.lines("", replacement.removed);
  report.heading("New module methods");
  report.lines("", replacement.replaced);
  report.lines("", replacement.added);
  report.heading("Begin patching");
  report.lines("Patch value ", replacement.replaced);
  report.heading("Start add/delete");
  report.lines("Add function ", replacement.added);
}

struct Changed {
  std::string name;
  std::string fileName;
  std::string problem{};
};

/// False when the version is refused; what is wrong with it is then noted.
static bool putInForce(Changed& module, Report& report) {
  try {
    const auto replacement = hot_code::replace(module.name, module.fileName);
    if (!replacement)
      report.line("{}: this code is in force already", module.name);
    else if (replacement->replaced.empty() && replacement->added.empty())
      report.line("{}模块名填写错误，请检查！", module.name);
    else
      show(*replacement, report);
    return true;
  } catch (const std::exception& error) {
    module.problem = error.what();
    return false;
  }
}

/// The imported modules whose files have changed, and new ones.
static std::vector<Changed> findChanged(platform::Files& files, Report& report) {
  auto& infos = import::loadInfos();
  for (const std::string& name : import::files())
    if (!infos.contains(name))
      if (import::LoadInfo* const info = import::note(name)) info->fa = {};

  std::vector<Changed> changed;
  for (auto& [name, info] : infos) {
    const auto now = files.attributes(info.fileName);
    if (!now || *now == info.fa) continue;  // a file that is gone leaves the running code in force
    report.line(" >> reload {}", name);
    info.fa = *now;
    changed.push_back({name, info.fileName});
  }
  return changed;
}

/// Whether there is new code in force.
static bool reloadFiles(std::string_view moduleName) {
  Report report;
  platform::Files* const files = Layer::current().services().files;
  auto& infos = import::loadInfos();
  if (files == nullptr || infos.empty()) {
    report.line("No module can be reloaded: the host gives no module files.");
    return false;
  }

  const auto named = infos.find(std::string(moduleName));
  std::vector<Changed> waiting;
  if (named != infos.end()) {
    auto& [name, info] = *named;
    info.fa = files->attributes(info.fileName).value_or(info.fa);
    waiting.push_back({name, info.fileName});
  } else {
    waiting = findChanged(*files, report);
  }
  if (waiting.empty()) report.line("No module file has changed.");

  // A version may need what another one brings, so those that are refused get a further try after each success. It may
  // also know of new files.
  bool isNew = false;
  while (std::erase_if(waiting, [&](Changed& module) { return putInForce(module, report); }) != 0) {
    isNew = true;
    if (named == infos.end()) std::ranges::move(findChanged(*files, report), std::back_inserter(waiting));
  }
  for (const Changed& module : waiting) report.line("{}: {}", module.name, module.problem);
  return isNew;
}

void reload(std::string_view moduleName) {
  if (!reloadFiles(moduleName)) return;
  for (void (*const follow)() : state<Followers>().all) follow();
}

void afterReload(void (*follow)()) { state<Followers>().all.insert(follow); }

void rl(std::string_view arg) { allThreadDo("reload(" + std::string(arg) + ")"); }

void allThreadDo(std::string_view text) {
  hostService(&Services::commandRunner).allThreadDo(text);
}

bool runCommand(std::string_view text) {
  const std::size_t open = text.find('(');
  const std::string_view name = text.substr(0, open);
  const auto& commands = state<Commands>().byName;
  const auto command = commands.find(name);
  if (command == commands.end() || open == text.npos || text.back() != ')') {
    log::error("no such command: %s", text);
    return false;
  }
  std::string_view arg = text.substr(open + 1, text.size() - open - 2);
  if (arg.size() >= 2 && arg.front() == arg.back() && (arg.front() == '"' || arg.front() == '\''))
    arg = arg.substr(1, arg.size() - 2);
  command->second(std::string(arg));
  return true;
}

void setCommand(const std::string& name, std::function<void(const std::string&)> command) {
  state<Commands>().byName[name] = std::move(command);
}

}  // namespace kx::patch
