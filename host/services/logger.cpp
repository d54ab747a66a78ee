#include "host/services.hpp"

#include "base/error.hpp"

#include <boost/stacktrace.hpp>

#include <fmt/chrono.h>

#include <cstdio>
#include <filesystem>
#include <mutex>

namespace kx::host {

namespace {

/// Writes whole lines, from any thread.
class FileLogger : public platform::Logger {
 public:
  explicit FileLogger(std::FILE* file) : mFile(file) {}
  ~FileLogger() override {
    if (mFile != stderr) std::fclose(mFile);
  }

  void log(Level level, std::string_view channel, std::string_view text) override {
    constexpr const char* names[] = {"info", "warning", "error", "must"};
    const std::string line = fmt::format("{:%H:%M:%S} {} {}: {}\n", fmt::localtime(std::time(nullptr)), channel,
                                         names[static_cast<int>(level)], text);
    const std::lock_guard lock(mMutex);
    std::fwrite(line.data(), 1, line.size(), mFile);
  }

  std::string callStack() override {
    std::string text;
    for (const auto& frame : boost::stacktrace::stacktrace(2, 24)) {
      const std::string name = frame.name();
      if (!name.empty()) text += "    " + name + "\n";
    }
    if (!text.empty()) text.pop_back();
    return text;
  }

 private:
  std::FILE* mFile;
  std::mutex mMutex;
};

}  // namespace

std::unique_ptr<platform::Logger> makeLogger(const std::string& fileName) {
  if (fileName.empty()) return std::make_unique<FileLogger>(stderr);
  const std::filesystem::path folder = std::filesystem::path(fileName).parent_path();
  if (!folder.empty()) std::filesystem::create_directories(folder);
  std::FILE* file = std::fopen(fileName.c_str(), "w");
  if (file == nullptr) throw Error("can't write " + fileName);
  std::setvbuf(file, nullptr, _IOLBF, 0);
  return std::make_unique<FileLogger>(file);
}

}  // namespace kx::host
