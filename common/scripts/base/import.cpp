/*
 * Turns import names into modules and registers their values in a tree of records. `import_`
 * splits the name, finds or creates the record, notes the module's file and then loads the module.
 * The layer's own modules come from the library, while a host's module is opened from the search
 * path and its `kx_module` makes the value. Loaded values are also kept by module name, so
 * importing one under a second path gives the same value. After a reload, `followReload` updates
 * the file attributes and runs `kx_module` again for replaced host modules.
 */
#include "base/import.hpp"

#include "base/hot_code.hpp"
#include "base/log.hpp"
#include "base/tick_mgr.hpp"

#include <dlfcn.h>

#include <algorithm>

namespace kx::import {

// `importAll` loads in this order. The last parts of the names must differ, because modules are
// registered and looked up by them. A name listed here is never searched for on the search path.
constexpr std::string_view kModules[] = {
    "base.log",
    "base.i18n",
    "base.loop",
    "base.algo",
    "base.data_mgr",
    "base.dumper",
    "base.id_generator",
    "base.patch",
    "base.stream",
    "base.time_mgr",
    "base.tick_mgr",
    "base.util",
    "consts.egame",
    "consts.elog",
    "consts.eopr",
    "keyword_mgr",
    "pseudo_random",
    "global",
    "common_fun",
    "http_fun",
    "network.messagedef",
    "network.msgdefine",
    "network.gmmsgdef",
    "network.msghandler",
    "network.httpclient",
    "fight.fight",
    "script.base.sc_item",
    "script.base.sc_skill",
    "script.script_mgr",
    "sdk.sdk_mgr",
    "analytics.analytics_client",
    "analytics.analytics_server",
};

std::span<const std::string_view> modules() { return kModules; }

static std::string_view keyOf(std::string_view dottedName) {
  return dottedName.substr(dottedName.rfind('.') + 1);  // npos + 1 is 0
}

// "log" gives "base.log". The result is empty if no module has this key.
std::string_view dottedName(std::string_view key) {
  const auto* found = std::ranges::find(kModules, key, keyOf);
  return found == std::end(kModules) ? std::string_view() : *found;
}

static bool isNameCharacter(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == '.';
}

// Both are views into the parsed text, so they mustn't outlive it.
struct ImportName {
  std::string_view path;  // the namespace
  std::string_view module;
};

// Keeps the last two words, as each new word moves the previous one to `path`: "kx base.log" gives
// "kx" and "base.log". A single word leaves the path empty.
static ImportName parse(std::string_view text) {
  ImportName name;
  for (auto at = text.begin(); at != text.end();) {
    at = std::find_if(at, text.end(), isNameCharacter);
    const auto end = std::find_if_not(at, text.end(), isNameCharacter);
    if (at != end) name = {name.module, std::string_view(at, end)};
    at = end;
  }
  return name;
}

/// The record at a dotted path. Missing records are created.
static RecordRef descend(RecordRef from, std::string_view path) {
  while (!path.empty()) {
    const std::string_view name = path.substr(0, path.find('.'));
    // No dot follows the last name, so the minimum keeps this within the path.
    path.remove_prefix(std::min(path.size(), name.size() + 1));
    // Leading and doubled dots give empty names, which are skipped.
    if (name.empty()) continue;
    if (from->get(name).isAbsent()) from->set(name, record());
    from = fromValue<RecordRef>(from->get(name));
  }
  return from;
}

static bool isOwn(std::string_view module) { return std::ranges::find(kModules, module) != std::end(kModules); }

/// The library for the layer's own modules; for a host's module, the first existing file on the search path.
static std::string findFile(const Registry& registry, std::string_view module, platform::Files& files) {
  if (isOwn(module)) return hot_code::libraryPath();
  std::string name(module);
  std::ranges::replace(name, '.', '/');
  std::string_view path = registry.searchPath;
  while (!path.empty()) {
    std::string file(path.substr(0, path.find(';')));
    // This must come before the replacement, which changes the length of `file`.
    path.remove_prefix(std::min(path.size(), file.size() + 1));
    // With the module "a.b", the entry "mods/?.so" becomes "mods/a/b.so". The search goes on
    // behind the inserted name.
    for (std::size_t at = file.find('?'); at != std::string::npos; at = file.find('?', at + name.size()))
      file.replace(at, 1, name);
    if (files.attributes(file)) return file;
  }
  return {};
}

/// Records the file of a module and its current attributes; null if there is no file.
static const LoadInfo* note(Registry& registry, std::string_view module) {
  platform::Files* const files = Layer::current().services().files;
  if (files == nullptr) return nullptr;
  const std::string file = findFile(registry, module, *files);
  if (file.empty()) return nullptr;
  // An earlier entry is overwritten. If the file vanishes after it was found, the default
  // attributes are stored.
  return &(registry.loadInfos[std::string(module)] = {files->attributes(file).value_or(LoadInfo().fa), file});
}

/// The objects that a module gives to others: its value, or the fields of it.
static tick_mgr::Holders objectsIn(const Value& value) {
  // Only one level deep: the fields of nested records aren't examined.
  tick_mgr::Holders found{value.object()};
  if (const Record* const fields = value.record())
    for (const auto& [key, field] : *fields) found.push_back(field.object());
  return found;
}

/// Calls the function `kx_module` of a host's module, which returns the value to register; true if it returns nothing.
static Value loadHostModule(const std::string& module, const std::string& file) {
  if (file.empty()) throw Error("module '" + module + "' not found");
  const auto kxModule = reinterpret_cast<Value (*)()>(dlsym(hot_code::open(module, file), "kx_module"));
  if (kxModule == nullptr) return true;
  Value made;
  // The callback returns the objects that the registered value has but the new one lacks: if A and
  // B were registered and the new code gives B and C, it returns A. On the first load nothing is
  // registered yet, so the list is empty.
  tick_mgr::startModule(reinterpret_cast<const void*>(kxModule), [&] {
    made = kxModule();
    const auto& loaded = state<Registry>().loaded;
    const auto first = loaded.find(module);
    if (first == loaded.end()) return tick_mgr::Holders();
    tick_mgr::Holders obsolete = objectsIn(first->second.value);
    std::erase_if(obsolete,
                  [now = objectsIn(made)](const auto& object) { return std::ranges::count(now, object) != 0; });
    return obsolete;
  });
  // An absent value would make `import_` treat the name as not yet imported.
  return made.isAbsent() ? true : made;
}

static bool isModule(const Value& value) { return value.record() != nullptr || value.object() != nullptr; }

// The value is registered only after loading succeeds, so a module that throws can be imported
// again. The braces evaluate from left to right, so the number of reloads is read once the module
// is open.
static Value load(Registry& registry, const std::string& module, const std::string& file) {
  if (const auto known = registry.loaded.find(module); known != registry.loaded.end()) return known->second.value;
  const Loaded loaded = isOwn(module) ? Loaded{std::make_shared<Module>(module)}
                                      : Loaded{loadHostModule(module, file), hot_code::reloadsOf(module)};
  return (registry.loaded[module] = loaded).value;
}

std::vector<std::string> followReload() {
  std::vector<std::string> problems;
  platform::Files* const files = Layer::current().services().files;
  if (files == nullptr) return problems;
  // A file whose attributes can't be read keeps the old ones.
  for (auto& [module, info] : loadInfos()) info.fa = files->attributes(info.fileName).value_or(info.fa);
  for (auto& [module, loaded] : state<Registry>().loaded) {
    if (isOwn(module)) continue;  // for these, `hot_code` would first read the whole library
    const std::size_t reloads = hot_code::reloadsOf(module);
    // The new number is stored before `kx_module` runs, so a failing module isn't tried again
    // until its next reload.
    if (std::exchange(loaded.reloads, reloads) == reloads) continue;
    try {
      // The new value is only checked. The registry and the names keep the one from the first
      // load.
      if (!isModule(loadHostModule(module, loadInfos().at(module).fileName)))
        problems.push_back(formatText("%s模块名填写错误，请检查！", module));
    } catch (const std::exception& error) {
      log::error(log::About(module), "kx_module of '%s' has failed in its new version: %s", module, error.what());
      problems.push_back(formatText("The new code runs, but kx_module of %s has failed, as it would at a restart: %s",
                                    module, error.what()));
    }
  }
  return problems;
}

}  // namespace kx::import

namespace kx {

Value import_(std::string_view importName) {
  auto& registry = state<import::Registry>();
  const auto [path, module] = import::parse(importName);
  const RecordRef target = import::descend(registry.names, path);
  const std::string key(import::keyOf(module));
  // Only the last part of the name counts here, so "kx a.log" collides with "kx base.log".
  if (!target->get(key).isAbsent()) {
    log::error(tr("duplicate import module '%s'!", importName));
    return {};
  }

  const import::LoadInfo* const info = import::note(registry, module);
  const Value& root = registry.names->get("kx");
  // Nothing is logged until both modules are registered under "kx". In `importAll`, the first
  // message is therefore for "base.loop".
  if (root.record() && root.record()->get("log").isTrue() && root.record()->get("i18n").isTrue())
    log::must(tr("Loading module: %s ...", module));
  Value made = import::load(registry, std::string(module), info == nullptr ? std::string() : info->fileName);
  target->set(key, made);
  if (!import::isModule(made)) log::warn(tr("module name '%s' is incorrect.", importName));
  return made;
}

void importAll() {
  // "kx " is the path, so "base.log" is registered as `log` in the record "kx".
  for (const std::string_view module : import::modules()) import_("kx " + std::string(module));
}

}  // namespace kx
