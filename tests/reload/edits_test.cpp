#include "support/test_folder.hpp"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <cstdio>
#include <iostream>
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

struct Change {
  std::string file;
  std::string from;
  std::string to;
};
/// What somebody changes, and what `rl()` answers: why it is refused, or nothing where it comes into force.
struct Edit {
  const char* name;
  std::vector<Change> changes;
  const char* refusal = nullptr;
};

void apply(const Change& change, const fs::path& from, const fs::path& to) {
  std::ifstream file(from / change.file);
  std::string text(std::istreambuf_iterator<char>(file), {});
  const std::size_t at = text.find(change.from);
  if (at == std::string::npos) throw Error(change.file + " has no " + change.from);
  fs::create_directories((to / change.file).parent_path());
  std::ofstream(to / change.file) << text.replace(at, change.from.size(), change.to);
}

void run(const std::string& command) { ASSERT_EQ(std::system(command.c_str()), 0) << command; }

/// Whatever was changed, the server goes on; and players see what they would on one that begins with the new code, or
/// else what they saw before. Tells which.
std::string expectAnswer(Arena& server, const fs::path& program, const Edit& edit) {
  const std::string before = server.ask("see()"), answer = server.ask("rl()"), now = server.ask("see()");
  server.ask("fight()");
  if (edit.refusal != nullptr) {
    EXPECT_NE(answer.find("Nothing is reloaded: "), std::string::npos) << answer;
    EXPECT_NE(answer.find(edit.refusal), std::string::npos) << answer;
    EXPECT_TRUE(now == before) << "players see something else";
  } else {
    EXPECT_EQ(answer.find("Nothing is reloaded"), std::string::npos) << answer;
    EXPECT_TRUE(now == Arena(program).ask("see()")) << "players don't see what they should";
  }
  const std::size_t refusal = answer.find("Nothing is reloaded: ");
  return refusal == answer.npos ? "in force\n" : answer.substr(refusal, answer.find('\n', refusal) + 1 - refusal);
}

/// Compiles and links as the build does, but only what an edit has changed, and into a folder of the test's own. Nobody
/// else may include these files, and none of them is compiled together with others.
class Workshop {
 public:
  Workshop() {
    run("cp -rL " KX_BINARY_DIR "/data " + mFolder.path());
    fs::copy_file(KX_BINARY_DIR "/libkx.so", mFolder / "libkx.so");
    link();
  }

  void build(const Edit& edit) const {
    std::string objects;
    for (const Change& change : edit.changes) {
      apply(change, KX_SOURCE_DIR, mFolder.path());
      const std::string object = "CMakeFiles/code.dir/" + change.file + ".o", made = mFolder / change.file + ".o";
      runLast(object, "s|" KX_SOURCE_DIR "/" + change.file + "|" + mFolder / change.file + "|g; s|" + object + "|" +
                          made + "|g");
      objects += "s| " + object + "| " + made + "|; ";
    }
    runLast("libkx.so", objects + "s|-o libkx.so|-o " + mFolder / "libkx.so" + "|");
    link();
  }

  fs::path program() const { return mFolder / "kx_arena"; }
  std::string data(const std::string& file) const { return mFolder / "data/" + file; }

 private:
  void link() const {
    run(KX_SOURCE_DIR "/common/scripts/base/mark " + mFolder / "libkx.so" + " " + mFolder / "mark.ld");
    runLast("kx_arena", "s| libkx.so| " + mFolder / "libkx.so" + "|; s| mark.ld| " + mFolder / "mark.ld" +
                            "|; s|-rpath," KX_BINARY_DIR "|-rpath," + mFolder.path() + "|; s|-o kx_arena|-o " +
                            program().string() + "|");
  }
  /// The command that makes a file of the build, changed by `sed`.
  static void runLast(const std::string& target, const std::string& changes) {
    run("cd " KX_BINARY_DIR " && ninja -t commands " + target + " | tail -n 1 | sed '" + changes + "' | sh");
  }

  const test::TestFolder mFolder;
};

TEST(Edits, OfOneFileComeIntoForceOrAreRefused) {
  const Edit edits[] = {
      {"a rule", {{"common/scripts/fight/fight.cpp", "std::ceil(passed", "std::floor(0.9 * passed"}}},
      {"what is worked out once",
       {{"common/scripts/fight/kongfu_obj.cpp", "addSkills(next, row.skills)", "addSkills(next, {})"}}},
      {"a state",
       {{"common/scripts/base/patch.cpp", "struct Followers {", "struct Followers {\n  int version = 2;"}},
       "kx::patch::Followers has another form than the running one"},
  };
  const Workshop workshop;
  Arena server(workshop.program());
  server.ask("fight()");
  const std::string rows = workshop.data("common/scripts/settings/Scene/Price/arena.jsonl");
  fs::rename(rows, rows + ".old");
  std::ofstream(rows) << "\n";
  const std::string answer = server.ask("rl()");
  EXPECT_NE(answer.find("Price/arena.jsonl has changed: its rows need a restart"), std::string::npos) << answer;
  EXPECT_NE(answer.find("No module file has changed."), std::string::npos) << answer;
  fs::rename(rows + ".old", rows);
  for (const Edit& edit : edits) {
    SCOPED_TRACE(edit.name);
    workshop.build(edit);
    expectAnswer(server, workshop.program(), edit);
  }
}

/// Each in a copy of the whole tree, which takes a quarter of an hour: `make edits`.
TEST(Edits, DISABLED_OfAllKinds) {
  const std::string fight = "common/scripts/fight/", rules = "common/scripts/common_fun/",
                    settings = "common/scripts/global/", platform = "common/scripts/platform/";
  const char* const kServer = "the server itself has changed: restart it";
  const Edit edits[] = {
      {"a comment in a header", {{rules + "price.hpp", "struct PriceInfo {", "// of a package\nstruct PriceInfo {"}}},
      {"a rule", {{rules + "purchase.cpp", "2 * price", "3 * price"}}},
      {"a rule of the battle", {{fight + "fight.cpp", "std::ceil(passed", "std::floor(0.9 * passed"}}},
      {"a private function",
       {{rules + "price.cpp", "static int rollDraws(",
         "static int twice(int count) { return 2 * count; }\nstatic int rollDraws("},
        {rules + "price.cpp", "+= drawn->count", "+= twice(drawn->count)"}}},
      {"a new function in a header, and its use",
       {{rules + "purchase.hpp", "struct PracticeGain",
         "inline int half(int price) { return price / 2; }\nstruct PracticeGain"},
        {rules + "purchase.cpp", "2 * price", "half(price)"}}},
      {"a setting that only the layer reads",
       {{settings + "ArenaPoint.hpp", "buyCountRmb{50, 100}", "buyCountRmb{60, 120}"}}},
      {"a longer setting", {{settings + "ArenaPoint.hpp", "buyCountRmb{50, 100}", "buyCountRmb{50, 100, 150}"}}},
      {"a script", {{"common/scripts/script/skill_s/modifiers.cpp", "params->Value);", "2 * params->Value);"}}},
      {"a text", {{rules + "price.cpp", "不存在!", "不在！"}}},
      {"a changed constant of a function", {{settings + "ArenaPoint.cpp", "{0, 10, 10,", "{0, 11, 11,"}}},
      {"another parameter of a function that only the layer calls",
       {{settings + "ArenaPoint.hpp", "getRefreshRmb(double count)", "getRefreshRmb(double count, int more = 1)"},
        {settings + "ArenaPoint.cpp", "getRefreshRmb(double count)", "getRefreshRmb(double count, int more)"},
        {settings + "ArenaPoint.cpp", "*price : 200", "more * *price : 200"}}},
      {"TitleInfo", {{rules + "title.hpp", "struct TitleInfo {", "struct TitleInfo {\n  int more = 1;"}}, kServer},
      {"KongfuInfo",
       {{rules + "kongfu.hpp", "struct KongfuInfo {", "struct KongfuInfo {\n  int more = 1;"},
        {rules + "kongfu.cpp", "KongfuInfo info{", "KongfuInfo info{1, "}},
       kServer},
      {"PlayerFightInfo",
       {{fight + "fight.hpp", "struct PlayerFightInfo {", "struct PlayerFightInfo {\n  int more = 1;"}},
       kServer},
      {"the end of PlayerFightInfo",
       {{fight + "fight.hpp", "std::optional<int> class_;\n};", "std::optional<int> class_;\n  double more = 1;\n};"}},
       kServer},
      {"Fighter",
       {{platform + "fight.hpp", "virtual void face(", "virtual void more() {}\n  virtual void face("}},
       "vtable for kx::fight::CFightObject has another size than the running one"},
      {"what the threads remember of a table",
       {{"common/scripts/keyword_mgr.cpp", "  struct Node {", "  struct Node {\n    int more = 1;"}},
       "kx::keyword_mgr::Filter has another form than the running one"},
      {"Player",
       {{platform + "player.hpp", "virtual int getFreeSpace(",
         "virtual int more() { return 1; }\n  virtual int getFreeSpace("}},
       kServer},
      {"PriceInfo", {{rules + "price.hpp", "struct PriceInfo {", "struct PriceInfo {\n  double more = 1;"}}, kServer},
      {"getPracticeMoney",
       {{rules + "purchase.hpp", "int getPracticeMoney", "double getPracticeMoney"},
        {rules + "purchase.cpp", "int getPracticeMoney", "double getPracticeMoney"}},
       kServer},
      {"GameSet::MaxEnergy",
       {{settings + "GameSet.hpp", "MaxEnergy = 120", "MaxEnergy = 130"}},
       "restart it: kx::host::Career::rest(), kx::host::Player::passTime(), "},
      {"isWuxueGrasp",
       {{settings + "YueliLvFunc.hpp", "return lv > 20; }  // compre", "return lv > 10; }  // compre"}},
       kServer},
      {"getPriceInfo",
       {{rules + "price.hpp", "pseudo_playerId = {});", "pseudo_playerId = {}, int more = 1);"},
        {rules + "price.cpp", "std::int64_t> pseudo_playerId) {", "std::int64_t> pseudo_playerId, int more) {"},
        {rules + "price.cpp", "row == nullptr", "row == nullptr || more == 0"}},
       kServer},
      {"a rule of the host",
       {{"host/server/story.cpp", "battle.isWin = outcome.isWin", "battle.isWin = !outcome.isWin"}},
       "restart it: kx::host::fightNpc("},
      {"Record",
       {{"common/scripts/base/value.hpp", "  Record() = default;", "  int more = 1;\n  Record() = default;"}},
       kServer},
  };
  const test::TestFolder folder;
  const fs::path program = folder / "build/kx_arena";
  const auto build = [&] {
    run("cmake --build " + folder / "build" + " --target kx_arena > " + folder / "log" + " || { tail -n 30 " +
        folder / "log; exit 1; }");
  };
  run("cd " KX_SOURCE_DIR " && git ls-files -z | xargs -0 cp --parents -t " + folder.path() + " && cmake -G Ninja -S " +
      folder.path() + " -B " + folder / "build" + " > /dev/null");
  build();
  Arena server(program);
  server.ask("fight()");
  for (const Edit& edit : edits) {
    SCOPED_TRACE(edit.name);
    for (const Change& change : edit.changes) apply(change, folder.path(), folder.path());
    build();
    std::cout << edit.name << ": " << expectAnswer(server, program, edit) << std::flush;
    for (const Change& change : edit.changes)
      fs::copy_file(KX_SOURCE_DIR "/" + change.file, folder / change.file, fs::copy_options::overwrite_existing);
  }
}

}  // namespace
}  // namespace kx::hot_code
