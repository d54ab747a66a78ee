#include "base/patch.hpp"

#include "base/hot_code.hpp"
#include "base/import.hpp"
#include "base/log.hpp"

#include <fmt/core.h>

#include <map>
#include <vector>

namespace kx::patch {

struct Commands {
  std::map<std::string, std::function<void(const std::string&)>, std::less<>> byName = {
      {"reload", [](const std::string& arg) { reload(arg); }},
      {"rl", [](const std::string& arg) { rl(arg.empty() ? arg : '"' + arg + '"'); }},
      {"allThreadDo", [](const std::string& arg) { allThreadDo(arg); }},
  };
};

static void printHeading(std::string_view heading) {
  const std::string line(74, '-');
  fmt::print("{}\n-- {}\n{}\n", line, heading, line);
}

static void print(const hot_code::Replacement& replacement) {
  printHeading("Old module methods");
  for (const auto* functions : {&replacement.replaced, &replacement.removed})
    for (const std::string& name : *functions) fmt::print("{}\n", name);
  printHeading("New module methods");
  for (const auto* functions : {&replacement.replaced, &replacement.added})
    for (const std::string& name : *functions) fmt::print("{}\n", name);
  printHeading("Begin patching");
  for (const std::string& name : replacement.replaced) fmt::print("Patch value {}\n", name);
  printHeading("Start add/delete");
  for (const std::string& name : replacement.added) fmt::print("Add function {}\n", name);
}

struct Changed {
  std::string name;
  std::string fileName;
  std::string problem;
};

/// False when the version is refused; what is wrong with it is then noted.
static bool putInForce(Changed& module) {
  try {
    const hot_code::Replacement replacement = hot_code::replace(module.name, module.fileName);
    if (replacement.replaced.empty() && replacement.added.empty()) fmt::print("{}模块名填写错误，请检查！\n", module.name);
    print(replacement);
    return true;
  } catch (const std::exception& error) {
    module.problem = error.what();
    return false;
  }
}

/// A version may need what another one brings, so those that are refused get a further try after each success.
static void reloadModules(std::vector<Changed> modules) {
  while (std::erase_if(modules, putInForce) != 0) {
  }
  for (const Changed& module : modules) fmt::print("{}: {}\n", module.name, module.problem);
  std::fflush(stdout);
}

void reload(std::string_view moduleName) {
  platform::Files* files = Layer::current().services().files;
  if (files == nullptr) return;
  auto& infos = import::loadInfos();
  const auto named = infos.find(std::string(moduleName));
  if (named != infos.end()) return reloadModules({{named->first, named->second.fileName, {}}});

  std::vector<Changed> changed;
  for (auto& [name, info] : infos) {
    const auto now = files->attributes(info.fileName);
    if (!now || *now == info.fa) continue;  // a file that is gone leaves the running code in force
    fmt::print(" >> reload {}\n", name);
    changed.push_back({name, info.fileName, {}});
    info.fa = *now;
  }
  reloadModules(std::move(changed));
}

void rl(std::string_view arg) { allThreadDo("reload(" + std::string(arg) + ")"); }

void allThreadDo(std::string_view text) {
  if (auto* runner = Layer::current().services().commandRunner) runner->allThreadDo(text);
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
