#include "script/script_mgr.hpp"

#include "base/hot_code.hpp"
#include "base/import.hpp"
#include "base/log.hpp"
#include "script/base/sc_skill.hpp"
#include "script/files.hpp"

#include <algorithm>
#include <charconv>

namespace kx::script_mgr {

using Place = std::shared_ptr<ObjectRef>;
using Scripts = std::map<std::string, std::map<int, Place>, std::less<>>;

struct Registry {
  Scripts scLst;  // by type and id
  bool serverMode = false;
};

/// The rows of the list by the names of its columns.
class Table {
 public:
  using Row = std::vector<std::string>;

  explicit Table(std::vector<Row> rows) : mRows(std::move(rows)) {}

  std::span<const Row> rows() const { return std::span(mRows).subspan(std::min<std::size_t>(1, mRows.size())); }
  std::string_view text(const Row& row, std::string_view column) const {
    const std::size_t at = std::ranges::find(mRows.front(), column) - mRows.front().begin();
    return at < row.size() ? std::string_view(row[at]) : std::string_view();
  }
  int number(const Row& row, std::string_view column) const {
    const std::string_view digits = text(row, column);
    int found = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), found);
    return found;
  }

 private:
  std::vector<Row> mRows;
};

/// Puts changed module files in force. Gives what is wrong with them, by the type of the scripts in them.
static std::map<std::string, std::string> loadChangedCode(platform::Files& files) {
  std::map<std::string, std::string> problems;
  for (const auto& [type, module] : {std::pair("ITEM", "script.base.sc_item"), {"SKILL", "script.base.sc_skill"}}) {
    const auto info = import::loadInfos().find(module);
    if (info == import::loadInfos().end()) continue;
    auto& [attributes, fileName] = info->second;
    const auto now = files.attributes(fileName);
    if (!now || *now == attributes) continue;
    try {
      hot_code::replace(module, fileName);
      attributes = *now;
    } catch (const std::exception& error) {
      problems[type] = error.what();
    }
  }
  return problems;
}

/// A script file that can be run; nothing, with a warning, for one that can't be loaded.
static const File* load(std::string_view path, bool serverMode, const std::string& problem) {
  const auto* file = std::ranges::find(kFiles, path, &File::path);
  if (file != std::end(kFiles) && problem.empty()) return file;
  const std::string fullPath = (serverMode ? "../common/scripts/script/" : "common/scripts/script/") + std::string(path);
  log::warn("载入%s失败，错误信息：%s！", fullPath,
            !problem.empty() ? problem : serverMode ? "没有找到文件" : "读不到文件" + fullPath);
  return nullptr;
}

static Place placeOf(const Scripts& scripts, std::string_view type, int id) {
  const auto ofType = scripts.find(type);
  if (ofType == scripts.end()) return nullptr;
  const auto found = ofType->second.find(id);
  return found == ofType->second.end() ? nullptr : found->second;
}

void init(bool isServerMode) {
  state<Registry>().serverMode = isServerMode;
  reload();
}

void reload() {
  auto& [known, serverMode] = state<Registry>();
  platform::Files* files = Layer::current().services().files;
  auto rows = files == nullptr ? std::nullopt : files->csv("script/scripts.csv");
  if (!rows) {
    log::warn("找不到scripts.csv，脚本系统将不可用！！！");
    return;
  }
  const Table list(std::move(*rows));
  const bool isFirstLoad = known.empty();
  auto problems = isFirstLoad ? std::map<std::string, std::string>() : loadChangedCode(*files);

  // Whoever holds a script holds its place. Nothing is put there before all scripts are made, so an error that one of
  // them raises leaves everything as it was.
  Scripts loaded;
  std::vector<std::pair<Place, ObjectRef>> made;
  for (const Table::Row& row : list.rows()) {
    const std::string type(list.text(row, "Type"));
    const std::string_view path = list.text(row, serverMode ? "SvrPath" : "ClPath");
    const int id = list.number(row, "Id");
    if (path.empty()) continue;
    auto& scripts = loaded[type];
    Place place = placeOf(scripts.contains(id) ? loaded : known, type, id);
    if (const File* file = load(path, serverMode, problems[type])) {
      if (isFirstLoad && place != nullptr) log::warn("重复定义类型%s，id %d的脚本！", type, id);
      if (ObjectRef script = file->type == type ? file->run(id) : nullptr) {
        if (place == nullptr) place = std::make_shared<ObjectRef>();
        made.emplace_back(place, std::move(script));
      } else {
        log::warn("类型%s，id %d的脚本里没有返回任何值！！！（缺少return？？？）", type, id);
      }
    }
    if (place != nullptr) scripts[id] = place;  // what can't be loaded now stays what it was
  }
  sc_skill::forgetLeveled();
  for (auto& [place, script] : made) std::swap(*place, script);
  known = std::move(loaded);
  for (const auto& [type, scripts] : known)
    if (!scripts.empty()) log::must("总计载入%d个%s脚本", scripts.size(), type);
}

static Place find(std::string_view type, int scriptId) {
  const Scripts& scripts = state<Registry>().scLst;
  if (!scripts.contains(type)) log::error("无效类型%s", type);
  return placeOf(scripts, type, scriptId);
}

Script<Object> get(std::string_view type, int scriptId) { return Script<Object>(find(type, scriptId)); }
Script<sc_item::CScItem> getItemSc(int scriptId) { return Script<sc_item::CScItem>(find("ITEM", scriptId)); }
Script<sc_skill::CScSkill> getSkillScServer(int scriptId) {
  return Script<sc_skill::CScSkill>(find("SKILL", scriptId));
}
Script<sc_skill::CScSkill> getSkillScClient() { return getSkillScServer(1000); }

}  // namespace kx::script_mgr
