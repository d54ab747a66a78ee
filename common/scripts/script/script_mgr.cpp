#include "script/script_mgr.hpp"

#include "base/log.hpp"
#include "script/base/sc_skill.hpp"
#include "script/files.hpp"

#include <algorithm>
#include <charconv>

namespace kx::script_mgr {

using Scripts = std::map<std::string, std::map<int, std::shared_ptr<ObjectRef>>, std::less<>>;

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

static const File* findFile(std::string_view path) {
  const auto* found = std::ranges::find(kFiles, path, &File::path);
  return found == std::end(kFiles) ? nullptr : found;
}

static Scripts load(const Table& list, bool serverMode, bool isFirstLoad) {
  Scripts loaded;
  for (const Table::Row& row : list.rows()) {
    const std::string_view type = list.text(row, "Type");
    const std::string_view path = list.text(row, serverMode ? "SvrPath" : "ClPath");
    const int id = list.number(row, "Id");
    if (path.empty()) continue;
    auto& scripts = loaded[std::string(type)];

    const File* file = findFile(path);
    if (file == nullptr) {
      const char* folder = serverMode ? "../common/scripts/script/" : "common/scripts/script/";
      log::warn("载入%s失败，错误信息：%s！", folder + std::string(path), "没有找到文件");
      continue;
    }
    if (isFirstLoad && scripts.contains(id)) log::warn("重复定义类型%s，id %d的脚本！", type, id);
    const ObjectRef made = file->type == type ? file->run(id) : nullptr;
    if (made == nullptr)
      log::warn("类型%s，id %d的脚本里没有返回任何值！！！（缺少return？？？）", type, id);
    else
      scripts[id] = std::make_shared<ObjectRef>(made);
  }
  return loaded;
}

/// Places that somebody may hold stay, and get the new scripts.
static void keepPlaces(const Scripts& before, Scripts& loaded) {
  for (auto& [type, scripts] : loaded) {
    const auto known = before.find(type);
    if (known == before.end()) continue;
    for (auto& [id, place] : scripts) {
      const auto old = known->second.find(id);
      if (old == known->second.end()) continue;
      *old->second = *place;
      place = old->second;
    }
  }
}

void init(bool isServerMode) {
  state<Registry>().serverMode = isServerMode;
  reload();
}

void reload() {
  auto& registry = state<Registry>();
  platform::Files* files = Layer::current().services().files;
  auto rows = files == nullptr ? std::nullopt : files->csv("script/scripts.csv");
  if (!rows) {
    log::warn("找不到scripts.csv，脚本系统将不可用！！！");
    return;
  }
  Scripts loaded = load(Table(std::move(*rows)), registry.serverMode, registry.scLst.empty());
  keepPlaces(registry.scLst, loaded);
  registry.scLst = std::move(loaded);
  sc_skill::forgetLeveled();
  for (const auto& [type, scripts] : registry.scLst)
    if (!scripts.empty()) log::must("总计载入%d个%s脚本", scripts.size(), type);
}

static std::shared_ptr<ObjectRef> find(std::string_view type, int scriptId) {
  const auto& scripts = state<Registry>().scLst;
  const auto ofType = scripts.find(type);
  if (ofType == scripts.end()) {
    log::error("无效类型%s", type);
    return nullptr;
  }
  const auto found = ofType->second.find(scriptId);
  return found == ofType->second.end() ? nullptr : found->second;
}

Script<Object> get(std::string_view type, int scriptId) { return Script<Object>(find(type, scriptId)); }
Script<sc_item::CScItem> getItemSc(int scriptId) { return Script<sc_item::CScItem>(find("ITEM", scriptId)); }
Script<sc_skill::CScSkill> getSkillScServer(int scriptId) {
  return Script<sc_skill::CScSkill>(find("SKILL", scriptId));
}
Script<sc_skill::CScSkill> getSkillScClient() { return getSkillScServer(1000); }

}  // namespace kx::script_mgr
