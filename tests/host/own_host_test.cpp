/*
 * Installs the layer with CMake into test folders, builds small programs against it with a real
 * compiler, and checks what they print or what the build files contain. The sources come partly
 * from the pages for users, through fromPages, so an example that no longer compiles fails here.
 * Program keeps a built host running, with a named pipe for commands and a pipe for its output.
 * The reload helpers replace module files under such a running host, so they need the folder that
 * BuildsAndRunsTheExamplesOfThePages has already installed and built. The remaining tests cover
 * updates, inclusion as a subdirectory, run paths and clang++.
 */
#include "support/test_folder.hpp"

#include <fmt/core.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <set>

namespace kx::host {
namespace {

namespace fs = std::filesystem;

/// The first code block in this language below a heading of the pages for users, or a later one.
std::string fromPages(const std::string& heading, const std::string& language, int number = 1) {
  std::string text;
  for (const char* page : {"/README.md", "/host/README.md"}) {
    std::ifstream file(std::string(KX_SOURCE_DIR) + page);
    text.append(std::istreambuf_iterator<char>(file), {});
  }
  const std::string fence = "```" + language + "\n";
  std::size_t begin = text.find("## " + heading);
  // Each pass goes on behind the fence found before. The closing fence has no language after it
  // and doesn't match, so number 2 gives the second block in this language, even if blocks in
  // others lie between.
  for (int at = 1; at <= number; ++at) begin = text.find(fence, begin) + fence.size();
  return text.substr(begin, text.find("```", begin) - begin);
}

// Returns an empty text at the end of the output as well as for an empty line, and callers that
// read until an empty line rely on the former to stop.
std::string readLine(std::FILE* from) {
  std::string line;
  for (int c = std::fgetc(from); c != EOF && c != '\n'; c = std::fgetc(from)) line += static_cast<char>(c);
  return line;
}

/// A host with modules of its own, which are no part of the layer's namespace.
constexpr const char* kInn = R"(
#include "base/import.hpp"
#include "host/script_thread.hpp"
#include <iostream>

void openDoor();

int main() {
  openDoor();
  kx::host::ScriptThreads threads(2, {.setUp = [] {
    for (const char* name : {"guests guests.greet", "kitchen kitchen.greet", "kitchen kitchen.cook"}) kx::import_(name);
  }});
  for (std::string command; std::getline(std::cin, command);) threads.run(command);
}
)";
/// Each module has functions with these names, and two have a source file `greet.cpp`. They share a state.
constexpr const char* kModule = R"(
#include "base/layer.hpp"
#include "base/tick_mgr.hpp"
#include "base/value.hpp"
#include <iostream>

struct Guests {
  int count = 0;
};

static bool open() {
  std::cout << "inn: open\n" << std::flush;
  return true;
}
bool greet() {
  COUNT;
  std::cout << GREETING << std::flush;
  return true;
}

extern "C" kx::Value kx_module() {
  START;
  kx::tick_mgr::register_(0, 86'400'000, &open);
  kx::tick_mgr::register_({}, 200, &greet);
  return kx::record();
}
)";
// Two of the targets have the file name greet.so, so the target names include the folder:
// guests/greet becomes guests_greet but is written to modules/guests/greet.so. The empty PREFIX
// drops the usual lib from the file name.
constexpr const char* kWithModules = R"(
set(CMAKE_INTERPROCEDURAL_OPTIMIZATION ON)
add_library(door STATIC door.cpp)
add_executable(inn inn.cpp)
target_link_libraries(inn door kx::host)
foreach(module guests/greet kitchen/greet kitchen/cook)
  string(REPLACE / _ target ${module})
  get_filename_component(folder ${module} DIRECTORY)
  get_filename_component(name ${module} NAME)
  add_library(${target} MODULE ${module}.cpp sign.cpp)
  target_link_libraries(${target} kx::kx)
  set_target_properties(${target} PROPERTIES PREFIX "" OUTPUT_NAME ${name}
                        LIBRARY_OUTPUT_DIRECTORY kx/lib/kx/modules/${folder})
endforeach()
)";

// Puts three macros in front of the shared source. START runs before kx_module registers anything,
// so a throw there makes the module fail, and an empty COUNT makes a module that doesn't touch the
// shared state.
void writeModule(const test::TestFolder& folder, const std::string& module, const std::string& greeting,
                 const std::string& count = "++kx::state<Guests>().count", const std::string& start = "") {
  folder.write(module + ".cpp", "#define START " + start + "\n#define COUNT " + count + "\n#define GREETING \"" +
                                    module + ": " + greeting + "\\n\"" + kModule);
}
void writeModules(const test::TestFolder& folder, const std::string& greeting) {
  for (const char* module : {"guests/greet", "kitchen/greet", "kitchen/cook"}) writeModule(folder, module, greeting);
}

/// A program in the folder that reads commands and repeats some lines.
class Program {
 public:
  // The order matters: the pipe must exist before the shell redirects from it, and opening it for
  // writing waits until a reader has opened it, so the program is started first. With exec, the
  // program takes the place of the shell, and pclose gets its exit status. Reading the first line
  // waits until the program really runs.
  Program(const test::TestFolder& folder, const std::string& name) {
    const std::string commands = folder / name + ".commands";
    EXPECT_EQ(mkfifo(commands.c_str(), 0600), 0);
    mOutput = popen(("cd /; exec " + folder / name + " < " + commands + " 2> " + folder / name + ".log").c_str(), "r");
    mCommands.open(commands);
    mRepeated = readLine(mOutput);
  }
  // Closing the commands ends the program's input, which lets it finish. Its output is read to the
  // end first, because a program that writes to a full pipe would never exit and pclose would wait
  // forever.
  ~Program() {
    mCommands.close();
    while (!std::feof(mOutput)) readLine(mOutput);
    EXPECT_EQ(pclose(mOutput), 0);
  }

  const std::string& repeated() const { return mRepeated; }
  std::string next() { return readLine(mOutput); }
  /// The next line that starts with one of these texts.
  std::string next(std::initializer_list<const char*> beginnings) {
    std::string line = next();
    // The empty line at the end of the output also stops the search, so a program that has died
    // leads to a failed comparison and not to an endless loop.
    while (!line.empty() && std::ranges::none_of(beginnings, [&](auto* text) { return line.starts_with(text); }))
      line = next();
    return line;
  }
  /// Returns the first line of the answer.
  std::string reload() {
    // The line must be flushed, or the host wouldn't see it yet. "No" matches both "No module file
    // has changed." and "Nothing is reloaded", and greetings printed in the meantime are skipped.
    mCommands << "rl()" << std::endl;
    return next({" >> ", "No"});
  }

 private:
  std::FILE* mOutput;
  std::ofstream mCommands;
  std::string mRepeated;
};

std::string lastLineOf(const std::string& command) {
  std::FILE* const output = popen(command.c_str(), "r");
  std::string last, next;
  while (!(next = readLine(output)).empty()) last = next;
  EXPECT_EQ(pclose(output), 0) << command;
  return last;
}

/// Twice, because an update must keep what it installs.
int install(const test::TestFolder& folder) {
  const std::string once = " && cmake --install '" KX_BINARY_DIR "' --prefix kx > log";
  return std::system(("cd " + folder.path() + once + once).c_str());
}

#ifdef KX_RELOADS
// One host runs through all the steps, and each step starts from the modules that the one before
// has left: new code, a failing kx_module, a missing symbol and a missing file.
void expectToReloadModules(const test::TestFolder& folder) {
  Program inn(folder, "inn");
  const auto greetings = [&] {
    std::set<std::string> lines;
    // The set drops repetitions, so the result doesn't depend on how often or in which order the
    // modules greet. Lines without a colon and a space, such as further " >> reload" lines, are
    // read but not kept.
    for (int at = 1; at <= 30; ++at)
      if (const std::string line = inn.next(); line.find(": ") != std::string::npos) lines.insert(line);
    return lines;
  };
  const auto build = [&] { return std::system(("cd " + folder.path() + " && cmake --build . > log 2>&1").c_str()); };
  using Lines = std::set<std::string>;
  EXPECT_EQ(greetings(),
            Lines({"inn: open", "guests/greet: welcome", "kitchen/greet: welcome", "kitchen/cook: welcome"}));

  writeModules(folder, "goodbye");
  ASSERT_EQ(build(), 0);
  EXPECT_EQ(inn.reload(), " >> reload guests.greet");
  EXPECT_EQ(greetings(), Lines({"guests/greet: goodbye", "kitchen/greet: goodbye", "kitchen/cook: goodbye"}))
      << "each module runs its own functions, and what runs daily isn't due again";

  writeModule(folder, "kitchen/cook", "closed", "", "throw kx::Error(\"no oven\")");
  ASSERT_EQ(build(), 0);
  EXPECT_EQ(inn.reload(), " >> reload kitchen.cook") << "other modules still use the state";
  EXPECT_EQ(inn.next({"The new code runs"}),
            "The new code runs, but kx_module of kitchen.cook has failed, as it would at a restart: no oven");

  // A shared module can be linked although boil is defined nowhere, so the build succeeds and the
  // error appears only when the host loads the file.
  folder.write("kitchen/cook.cpp", "int boil(); extern \"C\" int kx_module() { return boil(); }");
  ASSERT_EQ(build(), 0);
  EXPECT_EQ(inn.reload(),
            "Nothing is reloaded: undefined symbol: boil(): if it is new in the layer, reload first "
            "without using it in kitchen.cook; if it is new in another module, restart the server.");

  const std::string modules = folder / "kx/lib/kx/modules/";
  fs::remove(modules + "kitchen/cook.so");
  fs::last_write_time(modules + "guests/greet.so", fs::file_time_type::clock::now());
  EXPECT_EQ(inn.reload(), "Nothing is reloaded: " + modules +
                              "kitchen/cook.so is missing: wait for the build, or restart "
                              "the server if that module is gone for good.");
}

/// The module of the page for hosts keeps counting.
void expectToReloadTheMarket(const test::TestFolder& folder, std::string market) {
  // The constructor reads the line with the first guest. After the reload the number must be above
  // 1, since a state that was lost would count from 1 again.
  Program town(folder, "town");
  EXPECT_EQ(town.repeated(), "集市来了第1位客人。");
  constexpr std::string_view kBefore = "集市", kNow = "酒楼";
  folder.write("market.cpp", market.replace(market.find(kBefore), kBefore.size(), kNow));
  ASSERT_EQ(std::system(("cd " + folder.path() + " && cmake --build . --target market > log 2>&1").c_str()), 0);
  EXPECT_EQ(town.reload(), " >> reload town.market");
  const std::string line = town.next({"酒楼来了第"});
  EXPECT_GT(std::atoi(line.c_str() + std::strlen("酒楼来了第")), 1) << line;

  const std::string module = folder / "kx/lib/kx/modules/town/market.so", stripped = folder / "stripped";
  // The stripped copy is moved over the module instead of being written into it, so a file that
  // the running program may have loaded isn't changed in place.
  ASSERT_EQ(std::system(("strip -o " + stripped + " " + module + " && mv " + stripped + " " + module).c_str()), 0);
  EXPECT_EQ(town.reload(), "Nothing is reloaded: " + module + " has no symbols, which a reload needs: don't strip it.");
}
#endif

/// Installs the layer, builds the pages' programs against it, and runs them. The first one is also reloaded.
TEST(OwnHost, BuildsAndRunsTheExamplesOfThePages) {
  const test::TestFolder folder;
  folder.write("main.cpp", fromPages("A host in ten lines", "cpp"));
  const std::string moduleHeading = "A module that can be reloaded", market = fromPages(moduleHeading, "cpp");
  folder.write("market.cpp", market);
  folder.write("town.cpp", fromPages(moduleHeading, "cpp", 2));
  std::string cmake = fromPages("A host in ten lines", "cmake") + fromPages(moduleHeading, "cmake");
  for (const auto& [program, heading] :
       {std::pair("rules", "Call the rules"), {"save", "Save a player"}, {"battle", "Show a battle"}}) {
    folder.write(std::string(program) + ".cpp", fromPages(heading, "cpp"));
    cmake += fmt::format("add_executable({0} {0}.cpp)\ntarget_link_libraries({0} kx::host)\n", program);
  }
  folder.write("CMakeLists.txt", cmake + kWithModules + "install(TARGETS save DESTINATION .)\n");
  folder.write("inn.cpp", kInn);
  folder.write("door.cpp", "void openDoor() {}");
  // Each module is linked with this file and so contains two static functions called open. The
  // global pointer keeps the compiler from dropping this one.
  folder.write("sign.cpp", "static bool open() { return true; }\nbool (*sign)() = &open;");  // a name that modules use
  writeModules(folder, "welcome");
  ASSERT_EQ(install(folder), 0);
  const std::string build = "cd " + folder.path() +
                            " && (cmake -B . -D CMAKE_PREFIX_PATH=$PWD/kx -D CMAKE_CXX_COMPILER=" KX_CXX
                            " && cmake --build .) > log 2>&1";
  ASSERT_EQ(std::system(build.c_str()), 0) << std::ifstream(folder / "log").rdbuf();

  const std::string silver = lastLineOf("cd " + folder.path() + " && ./rules 2> /dev/null");
  EXPECT_GT(std::atoi(silver.c_str()), 0) << silver;
  // Tries a copy by hand and CMake's own installation. The layer is moved away while the program
  // runs, so it has to find everything in its own folder. The semicolons after it restore kx and
  // remove the copy even if the program fails, which the second pass needs.
  for (const char* deploy : {"cp save deployed", "cmake --install . --prefix deployed > log"}) {
    // The layer's installation isn't there
    const std::string back = lastLineOf("cd " + folder.path() + " && cp -r kx/lib/kx deployed && " + deploy +
                                        " && mv kx away; deployed/save 2>&1; mv away kx; rm -r deployed");
    EXPECT_TRUE(back.ends_with("又回到了江湖。")) << deploy << ": " << back;
  }
  const std::string end = lastLineOf("cd " + folder.path() + " && ./battle 2>&1");
  EXPECT_TRUE(end == "赢了。" || end == "输了。") << end;

  const auto start = std::chrono::steady_clock::now();
  Program host(folder, "own_host");
  for (int line = 2; line <= 4; ++line) EXPECT_EQ(host.next(), host.repeated());  // two threads, each every second
  EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));

#ifdef KX_RELOADS
  expectToReloadTheMarket(folder, market);
  expectToReloadModules(folder);

  const std::string library = folder / "kx/lib/kx/libkx.so";
  EXPECT_EQ(host.reload(), "No module file has changed.");
  // A new library, with which the host hasn't been linked
  std::ifstream file(library, std::ios::binary);
  std::string bytes(std::istreambuf_iterator<char>(file), {});
  // The id follows the name of its note, the four bytes GNU and a null. The length 4 is given
  // because the text would otherwise end before the null. Changing one byte gives a library that
  // works the same but has another id.
  ++bytes[bytes.find(std::string("GNU\0", 4)) + 4];  // the build id
  // Removed first, so that the new library becomes another file. Writing into the old one would
  // change it under the running host.
  fs::remove(library);
  folder.write("kx/lib/kx/libkx.so", bytes);
  EXPECT_EQ(host.reload(), "Nothing is reloaded: " + folder / "own_host" +
                               " wasn't linked with this libkx.so: both must come from the same, finished build.");
  // A new start must fail too. The uncaught exception's text goes to standard error, hence 2>&1
  // before the pipe, while the first exec hides what the shell itself says about the crash. The
  // exit status that lastLineOf checks is that of grep.
  const std::string refusal =
      lastLineOf("exec 2> /dev/null; " + folder / "own_host" + " 2>&1 < /dev/null | grep 'what()'");
  EXPECT_TRUE(refusal.ends_with("both must come from the same, finished build")) << refusal;
#endif
}

/// A host that was built before an update, but after the last edit, would otherwise keep old types.
void expectToBeUpdated(const test::TestFolder& folder, const std::string& update) {
  ASSERT_EQ(std::system(update.c_str()), 0);
  const std::string same = folder / "include/kx/config.hpp", changed = folder / "include/kx/base/layer.hpp",
                    removed = folder / "include/kx/host/removed.hpp", library = folder / "lib/kx/libhost.a",
                    removedRow = folder / "lib/kx/data/removed.jsonl", ownRow = folder / "lib/kx/data/own.jsonl";
  for (const std::string& file : {changed, removed, library, removedRow, ownRow}) std::ofstream(file) << "old";
  // This list names the rows of the installation before. removed.jsonl is in it and has to go,
  // while own.jsonl isn't and has to stay.
  folder.write("lib/kx/data/rows.txt", "removed.jsonl\n");
  const auto built = fs::file_time_type::clock::now() - std::chrono::seconds(1);
  // A time one second back makes any file that the update writes clearly newer, and shows that an
  // unchanged header keeps its time.
  for (const std::string& file : {same, changed, library}) fs::last_write_time(file, built);

  ASSERT_EQ(std::system(update.c_str()), 0);
  EXPECT_TRUE(fs::last_write_time(changed) > built);
  EXPECT_TRUE(fs::last_write_time(library) > built);
  EXPECT_TRUE(fs::last_write_time(same) == built) << "what includes only this isn't compiled again";
  EXPECT_FALSE(fs::exists(removed) || fs::exists(removedRow));
  EXPECT_TRUE(fs::exists(ownRow)) << "it wasn't installed";
}
TEST(OwnHost, IsBuiltAgainAfterAnUpdate) {
  const test::TestFolder folder, package;
  // Comes last in both commands, because CMake wants the definitions before -P.
  const std::string install = " -P '" KX_SOURCE_DIR "/install.cmake'";
  expectToBeUpdated(folder, "cmake -D CMAKE_INSTALL_PREFIX=" + folder.path() + install);
  // The prefix /, which CMake passes as an empty text
  expectToBeUpdated(package, "DESTDIR=" + package.path() + " cmake -D CMAKE_INSTALL_PREFIX=" + install);
}

TEST(OwnHost, GetsTheSameDataFromASubdirectoryAsFromAnInstallation) {
  const test::TestFolder folder;
  folder.write("CMakeLists.txt",
               "cmake_minimum_required(VERSION 3.25)\nproject(phone CXX)\nset(BUILD_SHARED_LIBS OFF)\n"
               "add_subdirectory(\"" KX_SOURCE_DIR "\" kx EXCLUDE_FROM_ALL)\n");
  ASSERT_EQ(install(folder), 0);
  // Configuring is enough to get the data, so nothing is built. As diff would also accept two
  // folders that lack the same file, the test for a config.json that isn't empty comes on top.
  const std::string compare = "cd " + folder.path() +
                              " && cmake -B . -D CMAKE_CXX_COMPILER=" KX_CXX
                              " > log"
                              " && diff -r kx/data kx/lib/kx/data && test -s kx/data/common/scripts/config.json";
  EXPECT_EQ(std::system(compare.c_str()), 0);
}

/// In the folder that includes the layer, whose project has run paths of its own, and in the folder above.
TEST(OwnHost, FindsTheLibraryBesideItWithASubdirectory) {
  const test::TestFolder folder;
  folder.write("main.cpp", "int main() {}");
  const auto program = [](const std::string& name) {
    return "add_executable(" + name + " ${CMAKE_SOURCE_DIR}/main.cpp)\ntarget_link_libraries(" + name +
           " kx::host)\ninstall(TARGETS " + name + ")\n";
  };
  // The run path is set only if there is none yet. If the layer put one of its own into the cache,
  // the second configuration would skip this line, and the check for "own" below would fail.
  folder.write("CMakeLists.txt",
               "cmake_minimum_required(VERSION 3.25)\nproject(own_host CXX)\n"
               "if(NOT CMAKE_INSTALL_RPATH)\nset(CMAKE_INSTALL_RPATH own)\nendif()\n" +
                   program("above") + "add_subdirectory(game)\n");
  folder.write("game/CMakeLists.txt",
               "set(CMAKE_INSTALL_RPATH lib)\nset(CMAKE_BUILD_RPATH lib)\n"
               "add_subdirectory(\"" KX_SOURCE_DIR "\" kx EXCLUDE_FROM_ALL)\n" +
                   program("beside"));
  // The generator is fixed because the checks read link.txt, which Makefile generators write.
  const std::string configure =
      "cd " + folder.path() + " && cmake -G 'Unix Makefiles' -B . -D CMAKE_CXX_COMPILER=" KX_CXX
      " > log && cmake . > log";  // the second configuration finds what the first one cached
  ASSERT_EQ(std::system(configure.c_str()), 0);
  // The single quotes keep the shell from expanding $ORIGIN, and -F makes grep take brackets and
  // backslashes literally.
  const auto contains = [&](const std::string& text, const std::string& file) {
    return std::system(("cd " + folder.path() + " && grep -qF '" + text + "' " + file).c_str()) == 0;
  };
  EXPECT_TRUE(contains("Wl,@" + folder / "game/kx/run_path", "CMakeFiles/above.dir/link.txt"));
  EXPECT_TRUE(contains(R"(NEW_RPATH "own")", "cmake_install.cmake"));
  // Links by hand with the same options file. readelf prints the run path in brackets, so the
  // match means that it is $ORIGIN and nothing else.
  const std::string link = "cd " + folder.path() + " && " KX_CXX " main.cpp -Wl,@game/kx/run_path";
  EXPECT_EQ(std::system((link + " && readelf -d a.out | grep -qF '[$ORIGIN]'").c_str()), 0);
  EXPECT_TRUE(contains(R"(rpath,"\$ORIGIN:lib:)", "game/CMakeFiles/beside.dir/link.txt"));
  EXPECT_TRUE(contains(R"(NEW_RPATH "\$ORIGIN:lib")", "game/cmake_install.cmake"));
}

#ifndef __SANITIZE_ADDRESS__  // clang++ has a runtime of its own
TEST(OwnHost, CanBeCompiledWithClang) {
  if (std::system("clang++ --version > /dev/null 2>&1") != 0) GTEST_SKIP() << "clang++ isn't installed";
  const test::TestFolder folder;
  folder.write("main.cpp", "int main() {}");
  // The source is an empty main, for the program as well as the module, so the test is about
  // whether clang++ accepts what linking to kx::kx adds to the build.
  folder.write("CMakeLists.txt",
               "cmake_minimum_required(VERSION 3.25)\nproject(own_host CXX)\nfind_package(kx REQUIRED)\n"
               "add_executable(own_host main.cpp)\nadd_library(guests MODULE main.cpp)\n"
               "target_link_libraries(own_host kx::kx)\ntarget_link_libraries(guests kx::kx)\n");
  ASSERT_EQ(install(folder), 0);
  const std::string build = "cd " + folder.path() +
                            " && (cmake -B . -D CMAKE_PREFIX_PATH=$PWD/kx -D CMAKE_CXX_COMPILER=clang++"
                            " && cmake --build .) > log 2>&1";
  EXPECT_EQ(std::system(build.c_str()), 0) << std::ifstream(folder / "log").rdbuf();
}
#endif

}  // namespace
}  // namespace kx::host
