#pragma once

#include "base/error.hpp"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace kx::test {

/// A temporary folder, which is deleted at the end of the scope:
///
///   const TestFolder folder;
///   folder.write("base/util.so", "no module");
///   load(folder / "base/util.so");
class TestFolder {
 public:
  TestFolder() {
    if (mkdtemp(mPath.data()) == nullptr) throw Error("can't create the folder " + mPath);
  }
  ~TestFolder() { std::filesystem::remove_all(mPath); }
  TestFolder(const TestFolder&) = delete;
  TestFolder& operator=(const TestFolder&) = delete;

  const std::string& path() const { return mPath; }
  std::string operator/(const std::string& file) const { return mPath + "/" + file; }

  /// Creates missing parent folders.
  void write(const std::string& file, std::string_view bytes) const {
    std::filesystem::create_directories(std::filesystem::path(*this / file).parent_path());
    std::ofstream(*this / file, std::ios::binary) << bytes;
  }

 private:
  std::string mPath = testing::TempDir() + "kx_tests.XXXXXX";
};

}  // namespace kx::test
