#include "script/script_mgr.hpp"

#include "base/log.hpp"
#include "base/patch.hpp"
#include "base/text.hpp"
#include "script/base/sc_skill.hpp"
#include "settings/Item/Item.hpp"
#include "settings/Kongfu/Skill.hpp"
#include "settings/script_list.hpp"

#include <boost/algorithm/string/predicate.hpp>
#include <boost/algorithm/string/replace.hpp>
#include <fmt/core.h>

#include <algorithm>

namespace kx::script_mgr {

using settings::ScriptList;

/// Shared by all `Script` handles of a script, so that a reload can replace the object.
using Slot = std::shared_ptr<ObjectRef>;
using Scripts = std::map<std::string, std::map<int, Slot>, std::less<>>;

struct Registry {
  Scripts scLst;  // by type and id
  bool serverMode = false;
  bool isComplete = false;
};

/// "skill_s::at_once" for "skill_s/at_once.cpp"
static std::string spaceOf(std::string_view path) {
  return boost::replace_all_copy(std::string(path.substr(0, path.rfind('.'))), "/", "::");
}

/// Finds a class in a script file by its name, in which case doesn't matter, or any class if there is no name.
static const ClassInfo* findClass(std::string_view path, std::string_view name = {}) {
  const std::string space = "kx::" + spaceOf(path) + "::";
  const auto isWanted = [&](const ClassInfo& info) {
    return name.empty() ? info.qualifiedName.starts_with(space)
                        : info.qualifiedName == space + info.name && boost::iequals(info.name, name);
  };
  const ClassInfo* info = loop::newestClass();
  while (info != nullptr && !isWanted(*info)) info = info->previous;
  return info;
}

/// False if a script file can't be loaded, which is logged as a warning.
static bool load(std::string_view path, bool serverMode) {
  if (findClass(path) != nullptr) return true;
  const std::string fullPath =
      (serverMode ? "../common/scripts/script/" : "common/scripts/script/") + std::string(path);
  log::warn("载入%s失败，错误信息：%s！", fullPath, serverMode ? "没有找到文件" : "读不到文件" + fullPath);
  return false;
}

/// Creates a script, such as the class `CScSkill013` for "SKILL" and 13; null if the script file has none.
static ObjectRef run(std::string_view path, std::string_view type, int id) {
  const ClassInfo* const script = findClass(path, fmt::format("CSc{}{:03}", type, id));
  return script == nullptr ? nullptr : script->make();
}

static Slot slotOf(const Scripts& scripts, std::string_view type, int id) {
  const auto ofType = scripts.find(type);
  if (ofType == scripts.end()) return nullptr;
  const auto found = ofType->second.find(id);
  return found == ofType->second.end() ? nullptr : found->second;
}

/// Whether rows name this script. The start would refuse a list without it.
static bool isNeeded(std::string_view type, int id) {
  const auto names = [id](const auto& row) { return row.scriptId == id; };
  if (type == "ITEM") return std::ranges::any_of(settings::Item, names);
  return type == "SKILL" && std::ranges::any_of(settings::Skill, names);
}

/// How many of the known scripts a new list lacks, although rows name them.
static std::size_t countMissing(const Scripts& known, const Scripts& loaded) {
  std::size_t missing = 0;
  for (const auto& [type, scripts] : known)
    for (const auto& [id, slot] : scripts)
      if (slotOf(loaded, type, id) == nullptr && isNeeded(type, id)) {
        log::warn("script/scripts.csv: the file of %s %d is missing, but rows name this script", type, id);
        ++missing;
      }
  return missing;
}

static void loadAll() {
  auto& [known, serverMode, isComplete] = state<Registry>();
  platform::Files* files = Layer::current().services().files;
  auto rows = files == nullptr ? std::nullopt : files->csv("script/scripts.csv");
  if (!rows) {
    log::warn("找不到scripts.csv，脚本系统将不可用！！！");
    return;
  }
  const ScriptList list(std::move(*rows));
  const auto pathIn = [&, column = serverMode ? "SvrPath" : "ClPath"](const ScriptList::Row& row) {
    return list.text(row, column);
  };
  const bool isFirstLoad = known.empty();

  // The slots are updated only after all scripts have been created: if one of them throws, nothing has changed.
  Scripts loaded;
  std::vector<std::pair<Slot, ObjectRef>> made;
  std::size_t wanted = 0;
  for (const ScriptList::Row& row : list.rows()) {
    const std::string type(list.text(row, "Type"));
    const std::string_view path = pathIn(row);
    const int id = list.number(row, "Id");
    const std::string mistake = list.mistakeIn(row);
    if (path.empty() && mistake.empty()) continue;
    ++wanted;
    if (!mistake.empty()) {
      log::warn("%s", mistake);
      continue;
    }
    auto& scripts = loaded[type];
    Slot slot = slotOf(scripts.contains(id) ? loaded : known, type, id);
    if (load(path, serverMode)) {
      if (isFirstLoad && slot != nullptr) log::warn("重复定义类型%s，id %d的脚本！", type, id);
      if (ObjectRef script = run(path, type, id)) {
        if (slot == nullptr) slot = std::make_shared<ObjectRef>();
        made.emplace_back(slot, std::move(script));
      } else {
        log::warn("类型%s，id %d的脚本里没有返回任何值！！！（缺少return？？？）", type, id);
      }
    }
    if (slot != nullptr) scripts[id] = slot;  // a script that can't be loaded now keeps its old version
  }
  if (made.size() == wanted + countMissing(known, loaded))
    isComplete = true;
  else  // a list with a mistake removes nothing
    for (const auto& [type, scripts] : known) loaded[type].insert(scripts.begin(), scripts.end());
  sc_skill::clearLeveled();
  for (auto& [slot, script] : made) std::swap(*slot, script);
  known = std::move(loaded);
  for (const auto& [type, scripts] : known)
    if (!scripts.empty()) log::must("总计载入%d个%s脚本", scripts.size(), type);
}

void init(bool isServerMode) {
  state<Registry>().serverMode = isServerMode;
  patch::afterReload(&loadAll);
  loadAll();
}

bool isComplete() { return state<Registry>().isComplete; }

void reload() {
  if (hot_code::hasNewBuild()) patch::takeNewCode();
  loadAll();
}

static Slot find(std::string_view type, int scriptId) {
  const Scripts& scripts = state<Registry>().scLst;
  if (!scripts.contains(type)) log::error("无效类型%s", type);
  return slotOf(scripts, type, scriptId);
}

Script<Object> get(std::string_view type, int scriptId) { return Script<Object>(find(type, scriptId)); }
Script<sc_item::CScItem> getItemSc(int scriptId) { return Script<sc_item::CScItem>(find("ITEM", scriptId)); }
Script<sc_skill::CScSkill> getSkillScServer(int scriptId) {
  return Script<sc_skill::CScSkill>(find("SKILL", scriptId));
}
Script<sc_skill::CScSkill> getSkillScClient() { return getSkillScServer(1000); }

}  // namespace kx::script_mgr
