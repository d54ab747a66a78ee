#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <set>

namespace kx {
namespace {

namespace fs = std::filesystem;

const std::string kLayer = KX_SOURCE_DIR "/common/scripts/";

/// "settings" for settings/Item/Item.hpp. `consts` and `platform` count as parts of `base`, as the three may depend on
/// each other.
std::string partOf(const std::string& file) {
  const std::string part = file.substr(0, file.find_first_of("/."));
  return part == "consts" || part == "platform" ? "base" : part;
}

/// Each part of the layer can then be read and built after those that it depends on.
TEST(Layers, HaveNoCyclicDependencies) {
  std::map<std::string, std::map<std::string, std::string>> known;  // by part: its dependencies, each with an #include
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(kLayer)) {
    const std::string file = fs::relative(entry.path(), kLayer);
    if (!file.ends_with("pp")) continue;
    std::ifstream lines(entry.path());
    const std::string include = "#include \"";
    for (std::string line; std::getline(lines, line);)
      if (line.starts_with(include) && partOf(line.substr(include.size())) != partOf(file))
        known[partOf(file)][partOf(line.substr(include.size()))] = file + ": " + line;
  }
  std::set<std::string> done;
  for (bool isMore = true; isMore;) {
    isMore = false;
    for (const auto& [part, others] : known) {
      const bool stands = std::ranges::all_of(others, [&](const auto& other) {
        return done.contains(other.first) || !known.contains(other.first);
      });
      if (stands) isMore |= done.insert(part).second;
    }
  }
  for (const auto& [part, others] : known)
    if (!done.contains(part))
      for (const auto& [other, line] : others)
        if (known.contains(other) && !done.contains(other)) ADD_FAILURE() << "a cyclic dependency: " << line;
}

}  // namespace
}  // namespace kx
