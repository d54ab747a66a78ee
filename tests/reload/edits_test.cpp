/*
 * Changes source files, builds them and reloads the result in a running server, to see that each
 * change takes effect or is refused with the right reason. `Arena` runs the server as a child
 * process and talks to it through a pipe for commands and one for output. `Workshop` rebuilds
 * single files with the build's own commands, while `Tree` builds a full copy of the sources. For
 * both, `expectAnswer` compares what players see before and after the reload, or with a server
 * freshly started from the same build. The folder of a build must outlive the servers started from
 * it.
 */
#include "support/test_folder.hpp"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <cstdio>
#include <iostream>
#include <iterator>
#include <ranges>

namespace kx::hot_code {
namespace {

namespace fs = std::filesystem;

/// A separate process with a server and fighting clients (arena.cpp).
class Arena {
 public:
  // The order matters: opening a named pipe waits for the other end, so the program must be
  // started before the stream is opened for writing. `exec` replaces the shell, so that `pclose`
  // gets the status of the program itself. Starting in the root folder shows that the program
  // finds its data without help from the working directory.
  explicit Arena(const fs::path& program) {
    const std::string commands = mFolder / "commands";
    mkfifo(commands.c_str(), 0600);
    mOutput = popen(("cd / && exec " + program.string() + " < " + commands + " 2>&1").c_str(), "r");
    mCommands.open(commands);
  }
  ~Arena() {
    // The program sees the end of its input and leaves its loop. The rest of its output is then
    // read to the end, so that it can't get stuck on a full pipe before `pclose` waits for it.
    mCommands.close();
    const std::string rest = readAnswer();
    EXPECT_EQ(rest.find("problem: "), std::string::npos) << rest;
    EXPECT_EQ(pclose(mOutput), 0);
  }

  std::string ask(const std::string& command) {
    // `std::endl` flushes the stream. A command left in the buffer would make both sides wait for
    // each other.
    mCommands << command << std::endl;
    std::string answer = readAnswer();
    // The end of the output is reached only if the program stops before it has written the closing
    // form feed.
    EXPECT_FALSE(std::feof(mOutput)) << "the server has died of " << command << "\n" << answer;
    // The fighting clients print their problems at any time, so each answer is searched for them,
    // whatever the command was.
    EXPECT_EQ(answer.find("problem: "), std::string::npos) << answer;
    return answer;
  }

 private:
  /// Up to a line with a form feed.
  std::string readAnswer() {
    std::string answer;
    for (int c = std::fgetc(mOutput); c != EOF; c = std::fgetc(mOutput)) {
      answer += static_cast<char>(c);
      // An answer "ok" arrives as "ok\n\f\n", and one without output as "\f\n". A form feed within
      // a line doesn't end the answer.
      if (answer == "\f\n" || answer.ends_with("\n\f\n")) break;
    }
    return answer;
  }

  // Must be the first member, as the pipe for the commands is created in it.
  const test::TestFolder mFolder;
  std::FILE* mOutput;
  std::ofstream mCommands;
};

// The first occurrence of `from` is replaced by `to`. An empty `from` puts `to` at the start of
// the file, and creates the file if there is none.
struct Change {
  std::string file;
  std::string from;
  std::string to;
};
/// A change to the sources, and the expected output of `rl()`: why it is refused, or what it doesn't update.
struct Edit {
  // With neither `refusal` nor `missed` the change must be fully in force after the reload.
  const char* name;
  std::vector<Change> changes;
  const char* refusal = nullptr;
  const char* missed = nullptr;
};

void apply(const Change& change, const fs::path& from, const fs::path& to) {
  std::ifstream file(from / change.file);
  std::string text(std::istreambuf_iterator<char>(file), {});
  const std::size_t at = text.find(change.from);
  // A change whose text is no longer in the sources stops the test, which would otherwise build
  // unchanged code and pass for the wrong reason. A file that doesn't exist reads as empty, where
  // only an empty `from` is found.
  if (at == std::string::npos) throw Error(change.file + " has no " + change.from);
  fs::create_directories((to / change.file).parent_path());
  std::ofstream(to / change.file) << text.replace(at, change.from.size(), change.to);
}

// A failed command is recorded as a failure, but the assertion only leaves this function: the
// caller goes on.
void run(const std::string& command) { ASSERT_EQ(std::system(command.c_str()), 0) << command; }

/// The server must keep running, and players must see the same as on a server started with the new code; or, if the
/// reload is refused, the same as before. Returns the result.
std::string expectAnswer(Arena& server, const fs::path& program, const Edit& edit) {
  // The three questions are asked in this order, since the declarations are evaluated from left to
  // right.
  const std::string before = server.ask("see()"), answer = server.ask("rl()"), now = server.ask("see()");
  // Waits for further fights, which shows that the clients still get answers after the reload or
  // its refusal.
  server.ask("fight()");
  if (edit.refusal != nullptr) {
    EXPECT_NE(answer.find("Nothing is reloaded: "), std::string::npos) << answer;
    EXPECT_NE(answer.find(edit.refusal), std::string::npos) << answer;
    EXPECT_TRUE(now == before) << "players see something else";
  } else {
    EXPECT_EQ(answer.find("Nothing is reloaded"), std::string::npos) << answer;
    // `missed` must be named after the words "until a restart". If these are absent, the search
    // starts at `npos` and finds nothing, so the check fails as well. What players see isn't
    // compared then, as a new server would already show the whole change.
    if (edit.missed != nullptr)
      EXPECT_NE(answer.find(edit.missed, answer.find("until a restart")), std::string::npos) << answer;
    else
      EXPECT_TRUE(now == Arena(program).ask("see()")) << "players don't see what they should";
  }
  // Gives the line with the reason for a refusal, for the list that the long test prints.
  const std::size_t refusal = answer.find("Nothing is reloaded: ");
  return refusal == answer.npos ? "in force\n" : answer.substr(refusal, answer.find('\n', refusal) + 1 - refusal);
}

/// Compiles and links only the changed files, with the commands of the build, in a temporary folder. The files must not
/// be included by others or be part of a unity build.
class Workshop {
 public:
  // The data is copied with links resolved, so that a test can alter rows without touching those
  // of the build. The library is copied unchanged, and `link` then makes the first program from
  // it.
  Workshop() {
    run("cp -rL '" KX_BINARY_DIR "/data' " + mFolder.path());
    fs::copy_file(KX_BINARY_DIR "/libkx.so", mFolder / "libkx.so");
    link();
  }

  // Each change starts from the original sources, so nothing of an earlier edit is left in the new
  // library. For the same reason an edit can have only one change per file here: a second one
  // would overwrite the first.
  void build(const Edit& edit) const {
    std::string objects;
    for (const Change& change : edit.changes) {
      apply(change, KX_SOURCE_DIR, mFolder.path());
      // For "common/scripts/fight/fight.cpp" the build's object is
      // "CMakeFiles/kx_code.dir/common/scripts/fight/fight.cpp.o", and the new one lies beside the
      // changed copy in the temporary folder.
      const std::string object = "CMakeFiles/kx_code.dir/" + change.file + ".o", made = mFolder / change.file + ".o";
      runLast(object, "s|" KX_SOURCE_DIR "/" + change.file + "|" + mFolder / change.file + "|g; s|" + object + "|" +
                          made + "|g");
      // Collects a substitution for each new object. The link command of the library then takes
      // these and, for everything else, the objects of the build.
      objects += "s| " + object + "| " + made + "|; ";
    }
    runLast("libkx.so", objects + "s|-o libkx.so|-o " + mFolder / "libkx.so" + "|");
    // The program depends on the library through `mark.ld`, which is made from it, so it must be
    // linked again afterwards.
    link();
  }

  fs::path program() const { return mFolder / "kx_arena"; }
  std::string data(const std::string& file) const { return mFolder / "data/" + file; }

 private:
  // `mark` reads the library and writes `mark.ld`, an input of the link command. The substitutions
  // redirect the library, this file, the output and the path on which the program looks for its
  // library at run time. Without the last one it would load the library of the build.
  void link() const {
    run("'" KX_SOURCE_DIR "/common/scripts/base/mark' " + mFolder / "libkx.so" + " " + mFolder / "mark.ld");
    runLast("kx_arena", "s| libkx.so| " + mFolder / "libkx.so" + "|; s| mark.ld| " + mFolder / "mark.ld" +
                            "|; s|-rpath,\"*" KX_BINARY_DIR "\"*|-rpath," + mFolder.path() + "|; s|-o kx_arena|-o " +
                            program().string() + "|");
  }
  /// Runs the build's command for a file, modified by `sed`.
  static void runLast(const std::string& target, const std::string& changes) {
    // `ninja -t commands` prints the commands for everything that the target depends on, with the
    // target's own last, which is the one that `tail` keeps.
    run("cd '" KX_BINARY_DIR "' && ninja -t commands " + target + " | tail -n 1 | sed '" + changes + "' | sh");
  }

  const test::TestFolder mFolder;
};

TEST(Edits, OfOneFileAreLoadedOrRefused) {
  const Edit edits[] = {
      {"a rule", {{"common/scripts/fight/fight.cpp", "std::ceil(passed", "std::floor(0.9 * passed"}}},
      {"what is worked out once",
       {{"common/scripts/fight/kongfu_obj.cpp", "addSkills(next, row.skills)", "addSkills(next, {})"}}},
      {"a state",
       {{"common/scripts/base/patch.cpp", "struct Followers {", "struct Followers {\n  int version = 2;"}},
       "kx::patch::Followers differs in layout from the running one"},
      {"a state's name",
       {{"common/scripts/script/script_mgr.cpp", "namespace kx::script_mgr {",
         "#define Registry Library\nnamespace kx::script_mgr {"}},
       "kx::script_mgr::Registry is a state in use, but has been removed or renamed: restart the server"},
  };
  // Declared before the server, and so destroyed after it: the program, library and data in use
  // lie in its folder.
  const Workshop workshop;
  // One server takes all the edits in turn. It is thus also tested that a reload works after an
  // earlier one was refused.
  Arena server(workshop.program());
  server.ask("fight()");
  const std::string rows = workshop.data("common/scripts/settings/Scene/Price/arena.jsonl");
  // Replaces a table's rows by a blank line. The reload must say that these need a restart, and
  // must not count them as a change to the code.
  fs::rename(rows, rows + ".old");
  std::ofstream(rows) << "\n";
  const std::string answer = server.ask("rl()");
  EXPECT_NE(answer.find("Price/arena.jsonl has changed: its rows need a restart"), std::string::npos) << answer;
  EXPECT_NE(answer.find("No module file has changed."), std::string::npos) << answer;
  // Puts the rows back before the edits, so that the servers started for comparison read the same
  // data as the running one.
  fs::rename(rows + ".old", rows);
  for (const Edit& edit : edits) {
    SCOPED_TRACE(edit.name);
    workshop.build(edit);
    expectAnswer(server, workshop.program(), edit);
  }
}

/// A copy of the whole tree, with its own build and `sample.cpp` as a part of the layer.
class Tree {
 public:
  // Copies the files that git tracks, and the catalogue by name in addition, with their folders.
  // `sample.cpp` goes among the scripts, where it becomes a part of the layer, and the arena then
  // prints its `tell()` for `see()`. Configuring must come after the copying, or the sample
  // wouldn't be in the build.
  Tree() {
    run("cd '" KX_SOURCE_DIR "' && (git ls-files && echo i18n/zh_TW.mo) | xargs cp --parents -t " + mFolder.path() +
        " && cp '" + kSample + "' " + mFolder / "common/scripts" + " && cmake -G Ninja -S " + mFolder.path() + " -B " +
        mFolder / "build" + " > /dev/null");
    const std::string problem = build("kx_arena");
    EXPECT_TRUE(problem.empty()) << problem;
  }

  /// Returns the output if it fails.
  std::string build(const std::string& target) const {
    // The folder has another name in each run. These settings make ccache work with relative paths
    // and ignore the working directory, so that objects from earlier runs can be reused.
    const std::string cached = "cd " + mFolder.path() + " && CCACHE_NOHASHDIR=1 CCACHE_BASEDIR=$PWD ";
    if (std::system((cached + "cmake --build build --target " + target + " > log 2>&1").c_str()) == 0) return {};
    std::ifstream log(mFolder / "log");
    return {std::istreambuf_iterator<char>(log), {}};
  }
  fs::path program(const std::string& name) const { return mFolder / "build/" + name; }

  // Reads and writes the same tree, so the changes of an edit build on one another and several can
  // concern one file. A function can be inserted by one change and called by the next.
  void change(const Edit& edit) const {
    for (const Change& change : edit.changes) apply(change, mFolder.path(), mFolder.path());
  }
  // The sample comes from the folder of the tests and the other files from the original sources. A
  // file that exists in neither was created by the edit, and is only removed. The removal comes
  // first because `copy_file` fails if the target exists.
  void restore(const Edit& edit) const {
    for (const Change& change : edit.changes) {
      const std::string before = change.file == kInLayer ? kSample : KX_SOURCE_DIR "/" + change.file;
      fs::remove(mFolder / change.file);
      if (fs::exists(before)) fs::copy_file(before, mFolder / change.file);
    }
  }

  static inline const std::string kInLayer = "common/scripts/sample.cpp";

 private:
  static inline const std::string kSample = KX_SOURCE_DIR "/tests/reload/sample.cpp";
  const test::TestFolder mFolder;
};

/// Each change is built and loaded into a running server: `make edits` takes some ten minutes.
TEST(Edits, DISABLED_OfAllKinds) {
  const std::string fight = "common/scripts/fight/", rules = "common/scripts/common_fun/",
                    settings = "common/scripts/global/", platform = "common/scripts/platform/",
                    tables = "common/scripts/settings/", sample = Tree::kInLayer;
  // The reason expected when a change reaches code that is compiled into the server program, and
  // not only into the library that a reload replaces.
  const char* const kServer = "the server itself has changed: restart it";
  // The third value of an edit is the refusal. Edits that are loaded but leave something as it was
  // name `missed` instead: when `completeElite` changes, for example, the rows that it has already
  // made stay until a restart. The two changes with an empty `from` create the files of the new
  // table.
  const Edit edits[] = {
      {"rules, texts and settings",
       {{rules + "price.hpp", "struct PriceInfo {", "// of a package\nstruct PriceInfo {"},
        {rules + "purchase.cpp", "2 * price", "3 * price"},
        {fight + "fight.cpp", "std::ceil(passed", "std::floor(0.9 * passed"},
        {rules + "price.cpp", "static int rollDraws(",
         "static int twice(int count) { return 2 * count; }\nstatic int rollDraws("},
        {rules + "price.cpp", "+= drawn->count", "+= twice(drawn->count)"},
        {rules + "price.cpp", "不存在!", "不在！"},
        {settings + "ArenaPoint.hpp", "buyCountRmb{50, 100}", "buyCountRmb{60, 120}"},
        {settings + "ArenaPoint.cpp", "{0, 10, 10,", "{0, 11, 11,"},
        {"common/scripts/script/skill_s/modifiers.cpp", "params->Value);", "2 * params->Value);"}}},
      {"functions and lists that only the layer uses",
       {{rules + "purchase.hpp", "struct PracticeGain",
         "inline int half(int price) { return price / 2; }\nstruct PracticeGain"},
        {rules + "purchase.cpp", "2 * price", "half(price)"},
        {settings + "ArenaPoint.hpp", "buyCountRmb{50, 100}", "buyCountRmb{50, 100, 150}"},
        {settings + "ArenaPoint.hpp", "getRefreshRmb(double count)", "getRefreshRmb(double count, int more = 1)"},
        {settings + "ArenaPoint.cpp", "getRefreshRmb(double count)", "getRefreshRmb(double count, int more)"},
        {settings + "ArenaPoint.cpp", "*price : 200", "more * *price : 200"},
        {settings + "Vip.cpp", "{50, 100, 200, 300, 500}", "{50, 100, 200, 300, 500, 600, 700}"}}},
      {"what each VIP level allows", {{settings + "Vip.hpp", "{{ 1,  50}, {  3}", "{{ 1,  60}, {  4}"}}},
      {"what the threads remember: effects that have ended, and a table's words",
       {{"common/scripts/keyword_mgr.cpp", "  struct Node {", "  struct Node {\n    int more = 1;"},
        {fight + "fight_object.hpp", "struct CSkill : platform::Skill {",
         "struct CSkill : platform::Skill {\n  int more = 1;"},
        {fight + "fight_object.cpp", "known->id = id;", "known->id = id * known->more;"}}},
      {"the codes of an enumeration of two",
       {{sample, "{ Sweet, Sour }", "{ Hot, Sweet, Sour }"},
        {sample, "(Taste, Sweet, Sour)", "(Taste, Hot, Sweet, Sour)"}},
       "kx::sample::Taste::Sweet has a new code"},
      {"what lives on: lists in headers, a code more, an exception's base, a timer's function, a command",
       {{sample, "kDrinks{\"tea\"}", "kDrinks{\"tea\", \"wine\"}"},
        {sample, "kGuests{\"li\"}", "kGuests{\"li\", \"wang\"}"},
        {sample, "{ Sweet, Sour }", "{ Sweet, Sour, Hot }"},
        {sample, "(Taste, Sweet, Sour)", "(Taste, Sweet, Sour, Hot)"},
        {sample, "Burnt : std::runtime_error", "Burnt : Error"},
        {sample, "using std::runtime_error::runtime_error", "using Error::Error"},
        {sample, "swept, ", "swept twice, "},
        {"common/scripts/base/util.cpp", "namespace kx::util {",
         "namespace kx::sample {\nstatic bool sweep() { return false; }\nbool sweepOther() { return sweep(); }\n}\n"
         "namespace kx::util {"},
        {"common/scripts/base/patch.cpp", "    {\"reload\", ",
         "    {\"greet\", [](const std::string&) { std::puts(\"Welcome.\"); }},\n    {\"reload\", "},
        {sample, "kitchen.told.clear();", "kitchen.told.clear();\n  patch::runCommand(\"greet()\");"}}},
      {"texts, whose catalogue is read again", {{"i18n/zh_TW.mo", "這樣又過了", "就這樣過了"}}},
      {.name = "what makes rows",
       .changes = {{tables + "Story/Chapter.cpp", "elite.times = 3;", "elite.times = 4;"},
                   {tables + "Scene/FactionRunBusinessNpc.cpp", "std::ceil(money)", "std::floor(money)"}},
       .missed = "kx::settings::completeElite, kx::settings::moneyOf changed"},
      {.name = "a setting that rows are made from",
       .changes = {{settings + "FactionRunBusiness.hpp", "List token{10", "List token{12"}},
       .missed = "kx::settings::FactionRunBusinessNpcRow::finish"},
      {.name = "a row's usual value",
       .changes = {{tables + "Kongfu/Skill.hpp", "int rate = 1000;", "int rate = 900;"}},
       .missed = "SkillRow"},
      {"a table",
       {{tables + "Scene/Tea.hpp", "",
         "#pragma once\n#include \"settings/table.hpp\"\nnamespace kx::settings {\n"
         "struct TeaRow {\n  int id = 0, price = 0;\n};\nBOOST_DESCRIBE_STRUCT(TeaRow, (), (id, price))\n"
         "inline constinit Table<TeaRow> Tea{\"Scene/Tea\"};\n}\n"},
        {tables + "Scene/Tea/all.jsonl", "", "{\"id\":1,\"price\":5}\n"},
        {tables + "Scene/tables.cpp", "#include \"settings/Scene/SceneCL.hpp\"",
         "#include \"settings/Scene/SceneCL.hpp\"\n#include \"settings/Scene/Tea.hpp\""},
        {tables + "Scene/tables.cpp", "listOf(", "listOf(Tea, "},
        {rules + "purchase.cpp", "#include", "#include \"settings/Scene/Tea.hpp\"\n#include"},
        {rules + "purchase.cpp", "2 * price", "settings::Tea[1].price * price"}},
       "the table of TeaRow is new"},
      {"a row that rules only walk through",
       {{tables + "Host/FilterWord.hpp", "struct FilterWordRow {", "struct FilterWordRow {\n  int more = 0;"},
        {tables + "Host/FilterWord.hpp", "(list, word", "(more, list, word"},
        {"common/scripts/keyword_mgr.cpp", "words[row.list].push_back(std::move(row))",
         "if (row.more == 0) words[row.list].push_back(std::move(row))"},
        {"common/scripts/keyword_mgr.cpp", "[list, word, standsAlone]", "[more, list, word, standsAlone]"}},
       "FilterWordRow differs in layout from the running one"},
      {"what a timer was given",
       {{sample, "struct Dish {", "struct Dish {\n  int count = 1;"}},
       "kx::sample::Dish differs in layout from the running one"},
      {"a parameter of a timer's function",
       {{sample, "serve(Dish dish)", "serve(Dish dish, int count)"},
        {sample, "dish.price)", "count * dish.price)"},
        {sample, "Dish());", "Dish(), 2);"}},
       "kx::sample::serve(kx::sample::Dish) has been removed, but a timer or the reload calls it"},
      {"a timer's function in another file",
       {{sample, "static bool sweep() {", "bool sweepAgain();\nstatic bool clean() {"},
        {sample, "&sweep)", "&sweepAgain)"},
        {sample, "static void open() {", "bool cleanAgain() { return clean(); }\n\nstatic void open() {"},
        {"common/scripts/base/util.cpp", "namespace kx::util {",
         "namespace kx::sample {\nstatic bool sweep() { return true; }\nbool sweepAgain() { return sweep(); }\n}\n"
         "namespace kx::util {"}},
       "kx::sample::sweep() is in another source file now, but a timer or the reload calls it"},
      {"a virtual function more of what has no name",
       {{sample, "virtual std::string_view name()",
         "virtual int size() const { return 1; }\n  virtual std::string_view name()"}},
       "kx::sample::Tool::size() const is a new virtual function"},
      {"a field more in what a state holds through its base",
       {{sample, "struct Broom : Tool {", "struct Broom : Tool {\n  int more = 1;"}},
       "Broom differs in layout from the running one"},
      {"a feature that is taken back",
       {{sample, "static bool serve(Dish dish) {", "static bool serve(Dish dish) {\n  return false;"},
        {sample, "static bool sweep() {", "static bool sweep() {\n  return false;"},
        {sample, "static void open() {", "static void open() {\n  return;"}}},
      {"what a reload calls",
       {{"common/scripts/script/script_mgr.cpp", "static void loadAll()", "static void loadScripts()"},
        {"common/scripts/script/script_mgr.cpp", "&loadAll);\n  loadAll", "&loadScripts);\n  loadScripts"},
        {"common/scripts/script/script_mgr.cpp", "  loadAll();", "  loadScripts();"}},
       "kx::script_mgr::loadAll() has been removed, but a timer or the reload calls it"},
      {"the order in a request that waits",
       {{"common/scripts/network/httpclient.hpp", "  bool mIsNeedResponse = false;\n  Callback mCallback;",
         "  Callback mCallback;\n  bool mIsNeedResponse = false;"}},
       "kx::httpclient::Answered differs in layout from the running one"},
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
       "kx::platform::Fighter::more() is a new virtual function"},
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
      {"HeroSet::MaxNum",
       {{settings + "HeroSet.hpp", "MaxNum = 30", "MaxNum = 40"}},
       "(only a closure, an unnamed constant or a timer's line number differs)"},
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
  // Must outlive the server, which runs from the tree's build folder.
  const Tree tree;
  const fs::path program = tree.program("kx_arena");
  Arena server(program);
  server.ask("fight()");
  // The environment variable ONLY selects edits by a part of their name, in the same case.
  // "PriceInfo" selects both "PriceInfo" and "getPriceInfo"; without the variable all are run.
  const auto isWanted = [only = std::getenv("ONLY")](const Edit& edit) {
    return only == nullptr || std::string_view(edit.name).find(only) != std::string_view::npos;
  };
  for (const Edit& edit : edits | std::views::filter(isWanted)) {
    SCOPED_TRACE(edit.name);
    tree.change(edit);
    const std::string problem = tree.build("kx_arena");
    // Stops the whole test, because the reload would otherwise be judged by the library of an
    // earlier edit.
    ASSERT_TRUE(problem.empty()) << problem;
    std::cout << edit.name << ": " << expectAnswer(server, program, edit) << std::flush;
    // Restores only the sources, without a build. The next build takes in both this and the next
    // change, so the server goes from one edit directly to another and never back to the original
    // code in between.
    tree.restore(edit);
  }

  // These must already fail in the build, so `refusal` is a part of the build's output here and no
  // server is asked.
  const Edit mistakes[] = {
      {"a message", {{"common/scripts/network/msgdefine/bag.hpp", "BagEntry = {", "BagEntri = {"}}, "BagEntry"},
      {"a script that the list doesn't name",
       {{"common/scripts/script/item/break_material.cpp", "class CScItem004", "class CScItem005"},
        {"common/scripts/script/item/break_material.cpp", "Numbered<CScItem004", "Numbered<CScItem005"}},
       "item/break_material.cpp"},
      {"a constant that would stay as it is",
       {{rules + "price.hpp", "struct PriceInfo {", "inline const std::vector<int> prices{1, 2};\nstruct PriceInfo {"}},
       "kLikeThis"},
  };
  for (const Edit& edit : mistakes | std::views::filter(isWanted)) {
    SCOPED_TRACE(edit.name);
    tree.change(edit);
    const std::string problem = tree.build("game");
    EXPECT_NE(problem.find(edit.refusal), std::string::npos) << problem;
    // Only `kx_arena` has been built so far, so a program here would come from this build, which
    // must stop before it gets that far.
    EXPECT_FALSE(fs::exists(tree.program("kx"))) << "a running server would take its library";
    tree.restore(edit);
  }
}

}  // namespace
}  // namespace kx::hot_code
