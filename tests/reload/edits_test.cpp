#include "support/test_folder.hpp"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <cstdio>
#include <iterator>

namespace kx::hot_code {
namespace {

namespace fs = std::filesystem;

/// A server with fighting clients, as a process of its own (arena.cpp).
class Arena {
 public:
  explicit Arena(const fs::path& program) {
    const std::string commands = mFolder / "commands";
    mkfifo(commands.c_str(), 0600);
    mOutput = popen(("cd / && exec " + program.string() + " < " + commands + " 2>&1").c_str(), "r");
    mCommands.open(commands);
  }
  ~Arena() {
    mCommands.close();
    const std::string rest = readAnswer();
    EXPECT_EQ(rest.find("problem: "), std::string::npos) << rest;
    EXPECT_EQ(pclose(mOutput), 0);
  }

  std::string ask(const std::string& command) {
    mCommands << command << std::endl;
    std::string answer = readAnswer();
    EXPECT_FALSE(std::feof(mOutput)) << "the server has died of " << command << "\n" << answer;
    EXPECT_EQ(answer.find("problem: "), std::string::npos) << answer;
    return answer;
  }

 private:
  /// Up to a line with a form feed.
  std::string readAnswer() {
    std::string answer;
    for (int c = std::fgetc(mOutput); c != EOF; c = std::fgetc(mOutput)) {
      answer += static_cast<char>(c);
      if (answer == "\f\n" || answer.ends_with("\n\f\n")) break;
    }
    return answer;
  }

  const test::TestFolder mFolder;
  std::FILE* mOutput;
  std::ofstream mCommands;
};

/// What somebody changes in a file, and what `rl()` answers: why the change is refused, or nothing where it comes into
/// force.
struct Edit {
  const char* file;
  const char* from;
  const char* to;
  const char* refusal = nullptr;
};

std::string edited(const Edit& edit, const fs::path& folder) {
  std::ifstream file(folder / edit.file);
  std::string text(std::istreambuf_iterator<char>(file), {});
  const std::size_t at = text.find(edit.from);
  if (at == std::string::npos) throw Error(std::string(edit.file) + " has no " + edit.from);
  return text.replace(at, std::string(edit.from).size(), edit.to);
}

/// Whatever was changed, the server goes on; and players see what they would on one that begins with the new code, or
/// else what they saw before.
void expectAnswer(Arena& server, const fs::path& program, const Edit& edit) {
  const std::string before = server.ask("see()"), answer = server.ask("rl()"), now = server.ask("see()");
  server.ask("fight()");
  if (edit.refusal != nullptr) {
    EXPECT_NE(answer.find("Nothing is reloaded: "), std::string::npos) << answer;
    EXPECT_NE(answer.find(edit.refusal), std::string::npos) << answer;
    EXPECT_EQ(now, before);
  } else {
    EXPECT_EQ(answer.find("Nothing is reloaded"), std::string::npos) << answer;
    EXPECT_EQ(now, Arena(program).ask("see()"));
  }
}

/// Compiles and links as the build does, but only one file anew, and into a folder of the test's own.
class Workshop {
 public:
  Workshop() {
    fs::create_symlink(KX_BINARY_DIR "/data", mFolder / "data");
    fs::copy_file(KX_BINARY_DIR "/libkx.so", mFolder / "libkx.so");
    link();
  }

  void build(const Edit& edit) const {
    const std::string source = mFolder / fs::path(edit.file).filename().string();
    const std::string object = "CMakeFiles/code.dir/" + std::string(edit.file) + ".o";
    std::ofstream(source) << edited(edit, KX_SOURCE_DIR);
    run("ninja -t commands " + object + " | tail -n 1 | sed 's|" KX_SOURCE_DIR "/" + edit.file + "|" + source + "|g; s|" +
        object + "|" + source + ".o|g' | sh && ninja -t commands libkx.so | tail -n 1 | sed 's| " + object + "| " +
        source + ".o|; s|-o libkx.so|-o " + mFolder / "libkx.so" + "|' | sh");
    link();
  }

  fs::path program() const { return mFolder / "kx_arena"; }

 private:
  void link() const {
    run(KX_SOURCE_DIR "/common/scripts/base/mark " + mFolder / "libkx.so" + " " + mFolder / "mark.ld" +
        " && ninja -t commands kx_arena | tail -n 1 | sed 's| libkx.so| " + mFolder / "libkx.so" +
        "|; s| mark.ld| " + mFolder / "mark.ld" + "|; s|-rpath," KX_BINARY_DIR "|-rpath," +
        mFolder.path() + "|; s|-o kx_arena|-o " + program().string() + "|' | sh");
  }
  static void run(const std::string& command) {
    ASSERT_EQ(std::system(("cd " KX_BINARY_DIR " && " + command).c_str()), 0) << command;
  }

  const test::TestFolder mFolder;
};

TEST(Edits, OfOneFileComeIntoForceOrAreRefused) {
  const Edit edits[] = {
      {"common/scripts/fight/fight.cpp", "std::ceil(passed", "std::floor(0.9 * passed"},
      {"common/scripts/base/patch.cpp", "struct Followers {", "struct Followers {\n  int version = 2;",
       "kx::patch::Followers has another form than the running one"},
  };
  Workshop workshop;
  Arena server(workshop.program());
  server.ask("fight()");
  for (const Edit& edit : edits) {
    SCOPED_TRACE(edit.to);
    workshop.build(edit);
    expectAnswer(server, workshop.program(), edit);
  }
}

}  // namespace
}  // namespace kx::hot_code
