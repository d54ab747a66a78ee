#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <set>

namespace kx {
namespace {

namespace fs = std::filesystem;

const std::string kLayer = KX_SOURCE_DIR "/common/scripts/";

/// "settings" of settings/Item/Item.hpp. What everything stands on may know each other, and counts as one.
std::string partOf(const std::string& file) {
  const std::string part = file.substr(0, file.find_first_of("/."));
  return part == "consts" || part == "platform" ? "base" : part;
}

/// The parts of the layer know each other in one direction only, so that each can be read and built after those below.
TEST(Layers, KnowEachOtherInOneDirection) {
  std::map<std::string, std::map<std::string, std::string>> known;  // by part, with a line that says so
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
        if (known.contains(other) && !done.contains(other)) ADD_FAILURE() << "a circle of parts: " << line;
}

}  // namespace
}  // namespace kx
