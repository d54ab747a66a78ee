#include "host/services.hpp"

#include "base/console.hpp"
#include "base/error.hpp"

#include <boost/core/demangle.hpp>
#include <boost/stacktrace.hpp>

#include <fmt/chrono.h>

#include <dlfcn.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <mutex>

namespace kx::host {

namespace fs = std::filesystem;

namespace {

/// The name of a function that has called another. The loader knows no static functions and none of the program: these
/// are written as file and offset, for `addr2line`.
std::string callerAt(const void* returnAddress) {
  const char* const call = static_cast<const char*>(returnAddress) - 1;
  Dl_info found{};
  if (dladdr(call, &found) == 0) return fmt::format("{}", returnAddress);
  if (found.dli_sname != nullptr) return boost::core::demangle(found.dli_sname);
  return fmt::format("{} {:#x}", fs::path(found.dli_fname).filename().string(),
                     call - static_cast<const char*>(found.dli_fbase));
}

/// Thread-safe: lines are never mixed.
class FileLogger : public platform::Logger {
 public:
  FileLogger(std::FILE* file, std::string name) : mFile(file), mName(std::move(name)) {}
  ~FileLogger() override {
    if (mFile != stderr) std::fclose(mFile);
  }

  void log(Level level, std::string_view channel, std::string_view text) override {
    constexpr const char* names[] = {"info", "warning", "error", "must"};
    const std::string line = fmt::format("{:%Y-%m-%d %H:%M:%S} {} {}: {}\n", fmt::localtime(std::time(nullptr)),
                                         channel, names[static_cast<int>(level)], text);
    const std::lock_guard lock(mMutex);
    if (!write(line) && mProblem.empty())
      mProblem =
          fmt::format("{} is incomplete: {}\n", mName, mFile == stderr ? "nobody read it" : std::strerror(errno));
    if (!mProblem.empty() && !mIsTold) mIsTold = console::print(mProblem, 0, stderr);
  }

  std::string callStack() override {
    std::string text;
    for (const auto& frame : boost::stacktrace::stacktrace(2, 24)) text += "    " + callerAt(frame.address()) + "\n";
    if (!text.empty()) text.pop_back();
    return text;
  }

 private:
  bool write(std::string_view line) {
    if (mFile == stderr) return console::print(line, mProblem.empty() ? 10 : 0, stderr);
    return std::fwrite(line.data(), 1, line.size(), mFile) == line.size();
  }

  /// One for all loggers, because each thread of a host has its own logger for stderr.
  static inline std::mutex mMutex;

  std::FILE* mFile;
  const std::string mName;
  std::string mProblem;  // why lines are missing
  bool mIsTold = false;
};

}  // namespace

/// Renames the log of the last run to "server.1.log", or to the next free number.
static void keepLast(const fs::path& file) {
  if (!fs::is_regular_file(file)) return;
  fs::path kept;
  int number = 0;
  do kept = fs::path(file).replace_extension(std::to_string(++number) + file.extension().string());
  while (fs::exists(kept));
  fs::rename(file, kept);
}

std::unique_ptr<platform::Logger> makeLogger(const std::string& fileName) {
  if (fileName.empty()) return std::make_unique<FileLogger>(stderr, "the log");
  const fs::path folder = fs::path(fileName).parent_path();
  if (!folder.empty()) fs::create_directories(folder);
  keepLast(fileName);
  std::FILE* file = std::fopen(fileName.c_str(), "a");  // it can be emptied meanwhile
  if (file == nullptr) throw Error("can't write " + fileName);
  std::setvbuf(file, nullptr, _IONBF, 0);  // with a buffer, `fwrite` hides a full disk
  return std::make_unique<FileLogger>(file, fileName);
}

/// Opens and truncates a file. Null if it can't be written, or if another process is writing it.
static std::FILE* openTruncated(const std::string& fileName) {
  std::error_code ignored;
  fs::create_directories(fs::path(fileName).parent_path(), ignored);
  std::FILE* file = std::fopen(fileName.c_str(), "a");
  if (file == nullptr) return nullptr;
  if (flock(fileno(file), LOCK_EX | LOCK_NB) == 0 && ftruncate(fileno(file), 0) == 0) return file;
  std::fclose(file);
  return nullptr;
}

std::unique_ptr<platform::Logger> makeLastRunLogger(const std::string& fileName) {
  std::FILE* file = openTruncated(fileName);
  if (file == nullptr) return makeLogger("/dev/null");
  std::setvbuf(file, nullptr, _IONBF, 0);
  return std::make_unique<FileLogger>(file, fileName);
}

}  // namespace kx::host
