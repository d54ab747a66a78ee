#include "base/hot_code.hpp"

#include "base/codes.hpp"
#include "base/error.hpp"

#include <chrono>
#include <condition_variable>
#include <mutex>

namespace kx::hot_code {

bool barrier(std::size_t threads, const std::function<bool(bool areAllHere)>& work) {
  constexpr std::chrono::milliseconds kTimeout(500);
  static std::mutex mutex;
  static std::condition_variable isOver;
  static std::size_t waiting = 0, meeting = 0;
  static bool result = false;
  std::unique_lock lock(mutex);
  const std::size_t own = meeting;
  ++waiting;
  if (waiting < threads && isOver.wait_for(lock, kTimeout, [&] { return meeting != own; })) return result;
  result = work(waiting >= threads);
  waiting = 0;
  ++meeting;
  isOver.notify_all();
  return result;
}

}  // namespace kx::hot_code

#ifdef KX_RELOADS

#include "base/code_image.hpp"

#include <dlfcn.h>
#include <fcntl.h>
#include <link.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <filesystem>
#include <fstream>
#include <memory>
#include <optional>
#include <set>
#include <unordered_map>
#include <unordered_set>

/// The address is the build id of the library that the program was linked with (base/mark); null without a mark.
extern "C" [[gnu::weak]] const char kx_library;
/// The note with this library's own build id (reload.cmake)
extern "C" [[gnu::visibility("hidden")]] const char kx_own_build[24];

namespace kx::hot_code {
namespace {

// ---------------------------------------------------------------------------------------------------------------------
// The first instruction of a function
//
// The layer is compiled with 22 bytes of space before each entry and two one-byte instructions at it, all `nop`.
// A redirected function looks like this:
//
//            ...  8 aligned bytes: the address of the new function
//   entry-6  jmp  to the address in those bytes
//   entry    jmp  entry-6
//
// A thread can be at the entry meanwhile, so the code must be valid after each store. The second byte is written first:
// f8, the distance of the jump, is also the instruction `clc`, which is harmless for a thread that has just executed
// the first `nop`.

constexpr std::size_t kRoom = 22;
constexpr std::size_t kFarJump = 6;
constexpr char kNop = '\x90';
constexpr char kShortJump = '\xeb';
constexpr char kDistance = '\xf8';

template <class T>
void store(char* place, T value) {
  std::atomic_ref(*reinterpret_cast<T*>(place)).store(value, std::memory_order_release);
}

bool isRedirected(const char* entry) { return entry[0] == kShortJump && entry[1] == kDistance; }

bool canBeRedirected(const char* entry) {
  return isRedirected(entry) || (entry[0] == kNop && entry[1] == kNop &&
                                 std::all_of(entry - kRoom, entry, [](char byte) { return byte == kNop; }));
}

void redirect(char* entry, const char* to) {
  const auto room = reinterpret_cast<std::uintptr_t>(entry) - kRoom;
  char* const target = entry - kRoom + (-room & 7);
  store(target, to);
  if (isRedirected(entry)) return;
  const auto distance = static_cast<std::int32_t>(target - entry);
  std::memcpy(entry - kFarJump, "\xff\x25", 2);
  std::memcpy(entry - kFarJump + 2, &distance, sizeof distance);
  store(entry + 1, kDistance);
  store(entry, kShortJump);
}

/// Makes pages writable. The destructor protects those with code again.
class Writable {
 public:
  Writable() = default;
  Writable(const Writable&) = delete;
  Writable& operator=(const Writable&) = delete;
  ~Writable() {
    forEachRun([](char* first, std::size_t size) { mprotect(first, size, PROT_READ | PROT_EXEC); });
  }

  void addCode(char* entry) { mCode.insert({pageOf(entry - kRoom), pageOf(entry + 1)}); }
  void openCode() const {
    forEachRun([](char* first, std::size_t size) { unprotect(first, size, PROT_EXEC); });
  }
  void addPointer(char* place) { unprotect(pageOf(place), kPage, 0); }  // stays writable: it can contain variables

 private:
  static constexpr std::size_t kPage = 4096;

  static char* pageOf(char* place) { return place - reinterpret_cast<std::uintptr_t>(place) % kPage; }
  static void unprotect(char* first, std::size_t size, int protection) {
    if (mprotect(first, size, PROT_READ | PROT_WRITE | protection) != 0)
      throw Error("this system doesn't let a process change its code: " + std::string(std::strerror(errno)));
  }
  /// Combines adjacent pages, since the system calls are slow.
  void forEachRun(const std::function<void(char* first, std::size_t size)>& work) const {
    for (auto page = mCode.begin(); page != mCode.end();) {
      char* const first = *page;
      char* end = first;
      for (; page != mCode.end() && *page == end; ++page) end += kPage;
      work(first, static_cast<std::size_t>(end - first));
    }
  }

  std::set<char*> mCode;
};

// ---------------------------------------------------------------------------------------------------------------------
// The active code

/// The active function, variable or constant with a name.
struct Running {
  char* place = nullptr;   // the address that callers use: in the library, or in the version that added it
  char* latest = nullptr;  // in the active version
  std::size_t size = 0;
  bool isFunction = false;  // pointers to it can exist
  std::vector<std::string> pointers{};
  FirstBytes first{};  // of a variable; empty for a constant

  /// Whether a variable has been modified. Addresses are ignored, since they differ between versions.
  bool hasChanged(const char* at) const {
    std::string now(at, first.bytes.size());
    for (const std::size_t address : first.addressesAt)
      std::copy_n(&first.bytes[address], std::min(sizeof(void*), now.size() - address), &now[address]);
    return now != first.bytes;
  }
};

/// Maps functions of later versions to their first version. Threads read it while it is being replaced.
using Origins = std::unordered_map<const void*, const void*>;
std::atomic<std::shared_ptr<const Origins>> gOrigins;

/// Changes whenever a file is written or replaced, unlike the modification time, which a copy can preserve.
using Stamp = std::array<std::int64_t, 4>;
Stamp stampOf(const std::string& path) {
  struct stat found {};
  if (stat(path.c_str(), &found) != 0) return {};
  return {static_cast<std::int64_t>(found.st_dev), static_cast<std::int64_t>(found.st_ino), found.st_ctim.tv_sec,
          found.st_ctim.tv_nsec};
}

/// A file whose code is active.
struct File {
  std::string path;
  Stamp stamp{};
  Contents contents{};
  void* opened = nullptr;  // the handle, for a host's module
  std::size_t reloads = 0;
};

constexpr const char* kLibraryName = "libkx.so";

/// Shared by all threads, as the code is.
struct Code {
  std::mutex mutex;
  std::unordered_map<std::string, Running> running;  // by linker symbol
  std::map<std::string, File> files;                 // the library, and hosts' modules by dotted name
  std::size_t reloads = 0;
  std::uint64_t library = 0;  // the build id

  /// Registers the symbols of a loaded object, for comparison with later versions.
  void show(const link_map& loaded, const Image& image) {
    const auto known = gOrigins.load();
    const auto origins = known == nullptr ? std::make_shared<Origins>() : std::make_shared<Origins>(*known);
    const auto take = [&](const Symbol& symbol) -> Running& {
      Running& found = running[symbol.name];
      found.latest = reinterpret_cast<char*>(loaded.l_addr + symbol.entry->st_value);
      if (found.place == nullptr) found.place = found.latest;
      found.size = symbol.entry->st_size;
      if (symbol.isVariable() && !image.isConstant(symbol)) found.first = image.firstBytes(symbol);
      return found;
    };
    for (const Symbol& symbol : image.exported) {
      if ((symbol.isHidden() && !symbol.isCodes()) || !symbol.isOfLayer()) continue;
      Running& taken = take(symbol);
      taken.isFunction |= symbol.isFunction() && (symbol.isStrong() || symbol.held);
      taken.pointers = symbol.pointers;
    }
    for (const Symbol& symbol : image.local) {
      Running& taken = take(symbol);
      taken.pointers = symbol.pointers;
      if (symbol.isFunction() && taken.place != taken.latest) (*origins)[taken.latest] = taken.place;
    }
    gOrigins = origins;
  }

  const Running* find(const std::string& symbol) const {
    const auto found = running.find(symbol);
    return found == running.end() ? nullptr : &found->second;
  }
};

std::string read(const std::string& fileName) {
  std::ifstream file(fileName, std::ios::binary | std::ios::ate);
  std::string bytes(file ? static_cast<std::size_t>(file.tellg()) : 0, '\0');
  file.seekg(0);
  file.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  bytes.resize(static_cast<std::size_t>(file.gcount()));
  return bytes;
}

std::string pathOf(const char* file) {
  std::error_code fault;
  return std::filesystem::canonical(file, fault);
}

const link_map* loadedLibrary() {
  static const char here = 0;
  Dl_info info;
  void* loaded = nullptr;
  dladdr1(&here, &info, &loaded, RTLD_DL_LINKMAP);
  return static_cast<const link_map*>(loaded);
}

/// Lets files that are loaded later use the symbols of this one.
void makeGlobal(const link_map& loaded) { dlopen(loaded.l_name, RTLD_NOW | RTLD_NOLOAD | RTLD_GLOBAL); }

// Determined at the start, because the next build replaces the files.
const std::string kLibraryPath = pathOf(loadedLibrary()->l_name);
const int kLibrary = [] {  // not the descriptor of a closed standard stream
  const int file = ::open(kLibraryPath.c_str(), O_RDONLY | O_CLOEXEC);
  const int kept = fcntl(file, F_DUPFD_CLOEXEC, STDERR_FILENO + 1);
  close(file);
  return kept;
}();
constexpr const char* kProgram = "/proc/self/exe";
const std::string kProgramPath = pathOf(kProgram);

Code& code() {
  static Code code;
  static std::once_flag isRead;
  std::call_once(isRead, [] {
    const std::string path = "/proc/self/fd/" + std::to_string(kLibrary);
    std::string library = read(path);
    const Image image(kLibraryPath, library);
    if (image.isStripped) image.throwStripped();
    makeGlobal(*loadedLibrary());
    code.show(*loadedLibrary(), image);
    code.files[kLibraryName] = {kLibraryPath, stampOf(path), image.contents()};
    code.library = image.id();
  });
  return code;
}

// ---------------------------------------------------------------------------------------------------------------------
// A new version of a file

/// Whether it is a lambda or similar, which belongs to the surrounding function and its version.
bool isUnnamed(const std::string& demangled) { return demangled.find('{') != std::string::npos; }

/// "kx::Layer" of "kx::stateLayout<kx::Layer>"
std::string argumentOf(const std::string& name) {
  const std::size_t begin = name.find('<') + 1;
  return name.substr(begin, name.rfind('>') - begin);
}

/// kPrices
bool isNamedConstant(std::string_view name) {
  name.remove_prefix(name.rfind(':') + 1);
  return name.size() > 1 && name[0] == 'k' && name[1] >= 'A' && name[1] <= 'Z';
}

/// Whether all versions share a single instance of it. Each version has its own constants, parts of other libraries,
/// inline functions that are only called, and closures.
bool isShared(const Symbol& symbol, const Image& image, const Running* running) {
  const std::string name = demangle(symbol.name);
  if (isUnnamed(name)) return false;
  if (symbol.isFunction())
    return symbol.isOfLayer() && (symbol.isStrong() || symbol.held || (running != nullptr && running->isFunction));
  const bool isConstant = symbol.isVariable() && image.isConstant(symbol);
  if (symbol.isOfLayer()) return symbol.describesType() || !(isConstant || isNamedConstant(name));
  return !symbol.isStrong() && !isConstant;
}

/// The reload itself can't be replaced.
bool isOfHotCode(const Symbol& symbol) { return pathIn(symbol.name).starts_with("2kx8hot_code"); }

/// A function entry or a slot of a virtual table in the running code, and its counterpart in the new file.
struct Change {
  char* place;
  Elf64_Addr from;
  bool isEntry;
};

/// Compares a file with the running code, and hides from the loader whatever isn't shared.
class Comparison {
 public:
  Comparison(const Code& code, const Image& image) : mCode(code), mImage(image) {
    for (const Symbol& symbol : image.exported) {
      const Running* const running = code.find(symbol.name);
      if (isOfHotCode(symbol)) continue;
      if (!isShared(symbol, image, running))
        symbol.entry->st_other = STV_HIDDEN;
      else if (symbol.isFunction() && running != nullptr)
        compareFunction(symbol, *running);
      else if (symbol.isVariable() && running != nullptr)
        compareVariable(symbol, *running);
    }
    std::unordered_set<std::string_view> known;
    for (const Symbol& symbol : image.local) {
      if (!known.insert(symbol.name).second && symbol.isFunction() && !isUnnamed(demangle(symbol.name)))
        throw Error(demangle(symbol.name) + " is defined in two source files of the same name: rename one of them");
      if (const Running* const running = code.find(symbol.name); running != nullptr && !isOfHotCode(symbol))
        compareLocal(symbol, *running);
    }
    // Binds the file's calls to its own functions, also while it is being loaded.
    for (const auto& [symbol, relocation, to] : image.ownCalls)
      if (!isOfHotCode(*symbol)) *relocation = {relocation->r_offset, R_X86_64_RELATIVE, static_cast<Elf64_Sxword>(to)};
  }

  std::vector<Change> changes;
  /// Shared variables that haven't been modified get the new version's initial value.
  struct Value {
    char* place;
    Elf64_Addr from;
    std::size_t size;
  };
  std::vector<Value> values;

 private:
  /// The program can have a copy that the whole process uses.
  static char* inProcess(const Symbol& symbol) { return static_cast<char*>(dlsym(RTLD_DEFAULT, symbol.name.c_str())); }

  void compareFunction(const Symbol& symbol, const Running& running) {
    const std::size_t before = changes.size();
    replaceAt({running.place, running.latest, inProcess(symbol)}, symbol);  // or a stub, which is kept
    if (changes.size() == before && symbol.isStrong())
      throw Error(demangle(symbol.name) + " was compiled without space for a redirection");
  }

  void replaceAt(std::initializer_list<char*> entries, const Symbol& symbol) {
    for (char* entry : entries)
      if (entry != nullptr && canBeRedirected(entry)) changes.push_back({entry, symbol.entry->st_value, true});
  }

  void compareVariable(const Symbol& symbol, const Running& running) {
    const std::string name = demangle(symbol.name);
    compareLayout(name, symbol, running);
    if (!symbol.describesType() && !isMade(symbol)) {
      char* const place = inProcess(symbol) != nullptr ? inProcess(symbol) : running.place;
      if (!running.hasChanged(place)) {
        if (symbol.entry->st_size == running.first.bytes.size())
          values.push_back({place, symbol.entry->st_value, running.size});
        else
          symbol.entry->st_other = STV_HIDDEN;  // each version has its own, like a constant
        return;
      }
    }
    comparePointers(name, symbol, running);
  }

  void comparePointers(const std::string& name, const Symbol& symbol, const Running& running) {
    if (symbol.entry->st_size != running.size) throwOtherSize(name, symbol, running);
    for (std::size_t slot = 0; slot < symbol.pointers.size(); ++slot)
      comparePointer(symbol, slot, symbol.pointers[slot], running.pointers[slot]);
  }

  void compareLayout(const std::string& name, const Symbol& symbol, const Running& running) const {
    if (name.starts_with("kx::stateLayout<") &&
        std::memcmp(mImage.at(symbol.entry->st_value), running.place, running.size) != 0)
      throw Error(argumentOf(name) + " differs in layout from the running one");
  }

  /// If a virtual function is the reason, the error names it rather than one of the classes that inherit it.
  [[noreturn]] static void throwOtherSize(const std::string& name, const Symbol& symbol, const Running& running) {
    const bool isMore = symbol.pointers.size() > running.pointers.size();
    const auto& [more, less] =
        isMore ? std::tie(symbol.pointers, running.pointers) : std::tie(running.pointers, symbol.pointers);
    for (const std::string& function : more)
      if (symbol.isVirtualTable() &&
          std::ranges::none_of(less, [&](const std::string& known) { return methodOf(known) == methodOf(function); }))
        throw Error(demangle(function) + (isMore ? " is a new virtual function" : " was a virtual function") +
                    ", but objects of its class can exist");
    throw Error(name + " differs in size from the running one");
  }

  /// Whether a variable is initialised by code, or is the guard variable of one.
  bool isMade(const Symbol& symbol) const {
    return symbol.name.starts_with("_ZGV") || mCode.find("_ZGV" + symbol.name.substr(2)) != nullptr;
  }

  /// A class can override different functions and have a different base, but each function must keep its slot.
  void comparePointer(const Symbol& table, std::size_t slot, const std::string& now, const std::string& before) {
    if (now == before) return;
    if (now.empty() || before.empty() || (table.isVirtualTable() && methodOf(now) != methodOf(before)))
      throw Error(demangle(table.name) + " differs in order from the running one");
    if (table.isLocal()) return;  // its objects keep their old code
    const std::size_t offset = slot * sizeof(void*);
    changes.push_back({inProcess(table) + offset, table.entry->st_value + offset, false});
  }

  /// "start(int)" of kx::fight::CFight::start(int)
  static std::string methodOf(const std::string& name) {
    std::string text = demangle(name);
    text.erase(0, text.rfind(")::") + 1);  // the function or unnamed namespace that contains the class
    const std::size_t at = text.rfind("::", text.find('('));
    return at == std::string::npos ? text : text.substr(at + 2);
  }

  void compareLocal(const Symbol& symbol, const Running& running) {
    const std::string name = demangle(symbol.name);
    if (isUnnamed(name) && (symbol.isFunction() || symbol.describesType())) return;
    compareLayout(name, symbol, running);
    if (symbol.isLocal() && symbol.isVirtualTable()) return comparePointers(name, symbol, running);
    const std::size_t before = changes.size();
    if (symbol.isFunction() && !usesUnnamedType(name)) replaceAt({running.place, running.latest}, symbol);
    if ((symbol.isFunction() && symbol.isStrong() && changes.size() == before) || symbol.pointers != running.pointers)
      throw Error(name + " can't be replaced while the server runs");
    if (symbol.isVariable() && !isNamedConstant(name) && running.hasChanged(running.latest))
      throw Error(name +
                  " would be reset by a reload: put it in kx::state<T>(), or name it kLikeThis if it is a constant");
  }

  /// Whether it belongs to a type in an unnamed namespace, whose objects keep their old functions, as closures do.
  static bool usesUnnamedType(std::string_view name) {
    constexpr std::string_view kUnnamed = "(anonymous namespace)::";
    const std::size_t at = name.find(kUnnamed);
    if (at == std::string_view::npos) return false;
    const std::string_view within = name.substr(at + kUnnamed.size());
    const bool isFunction = within.find('(') < within.find("::");
    return !isFunction || within.find(kUnnamed) != std::string_view::npos;
  }

  const Code& mCode;
  const Image& mImage;
};

/// Loads a file, which may use functions of hosts' modules. Returns null if that fails.
void* openFile(const std::string& path) {
  if (void* const opened = dlopen(path.c_str(), RTLD_NOW)) return opened;
  for (const auto& [name, file] : code().files)
    if (file.opened != nullptr) makeGlobal(*static_cast<link_map*>(file.opened));
  return dlopen(path.c_str(), RTLD_NOW);
}

/// Loads a copy in a folder of its own: the loader identifies files by path, and writing to a loaded file would change
/// the running code. The copy has the file's name, which call stacks show.
link_map& load(const std::string& name, const std::filesystem::path& path, std::string_view bytes) {
  const std::filesystem::path folder = std::filesystem::temp_directory_path();
  struct statvfs disk {};
  if (statvfs(folder.c_str(), &disk) == 0 && (disk.f_flag & ST_NOEXEC) != 0)
    throw Error(folder.string() + " is mounted noexec: restart the server with another folder in TMPDIR");
  std::string own = folder / "kx.XXXXXX";
  if (mkdtemp(own.data()) == nullptr) throw Error("no room for " + own);
  const std::string copy = own + "/" + path.filename().string();
  const auto discard = [&] {
    unlink(copy.c_str());
    rmdir(own.c_str());
  };
  if (!(std::ofstream(copy, std::ios::binary) << bytes).flush()) {
    discard();
    throw Error("no room for " + copy);
  }
  void* const loaded = openFile(copy);
  std::string problem = loaded == nullptr ? dlerror() : "";
  discard();
  if (loaded != nullptr) return *static_cast<link_map*>(loaded);
  if (problem.starts_with(copy)) problem.erase(0, copy.size() + 2);
  const std::size_t last = problem.rfind(' ') + 1;
  const bool isCallOfModule = name != kLibraryName && problem.find("undefined symbol") != std::string::npos;
  throw Error(problem.substr(0, last) + demangle(problem.substr(last)) +
              (isCallOfModule ? ": if it is new in the layer, reload first without using it in " + name +
                                    "; if it is new in another module, restart the server"
                              : ""));
}

/// Runs the initialisers, as the loader would do, so that their errors can be caught.
void initialise(const link_map& loaded, const Image& image) {
  using Initialiser = void (*)(int, char**, char**);
  const auto* const first = reinterpret_cast<const Initialiser*>(loaded.l_addr + image.initialisers);
  for (std::size_t number = 0; number < image.initialisersSize / sizeof *first; ++number)
    first[number](0, nullptr, nullptr);
}

/// "kx::tick_mgr::process(double)", also for closures in it.
std::string nameOf(const std::string& symbol) {
  const std::string name = demangle(symbol);
  return name.substr(0, name.find("::{"));
}

void compareContents(const Contents& before, const Contents& now, Changes& changes) {
  for (const auto& [symbol, content] : now) {
    const auto known = before.find(symbol);
    if (known != before.end() && known->second.digest == content.digest) continue;
    if (std::string name = nameOf(symbol); !name.starts_with("_Z"))  // it couldn't be demangled
      (known == before.end() ? changes.added : changes.replaced).insert(std::move(name));
  }
  for (const auto& [symbol, content] : before)
    if (content.isStrong && !now.contains(symbol)) changes.removed.insert(nameOf(symbol));
  std::erase_if(changes.added, [&](const std::string& name) { return changes.replaced.contains(name); });
  std::erase_if(changes.removed, [&](const std::string& name) { return changes.replaced.contains(name); });
}

/// The codes of an enumeration's members must not change, since the running state and the tables contain them.
void compareCodes(const Code& inForce, const Image& image, const link_map& loaded) {
  for (const Symbol& symbol : image.exported) {
    const Running* const running = inForce.find(symbol.name);
    if (running == nullptr || !symbol.isCodes()) continue;
    const auto codesAt = [](const char* place, std::size_t size) {
      return std::span(reinterpret_cast<const kx::Code*>(place), size / sizeof(kx::Code));
    };
    const auto* const place = reinterpret_cast<const char*>(loaded.l_addr + symbol.entry->st_value);
    for (const kx::Code& now : codesAt(place, symbol.entry->st_size))
      for (const kx::Code& before : codesAt(running->latest, running->size))
        if (now.name == before.name && now.code != before.code)
          throw Error(argumentOf(demangle(symbol.name)) + "::" + std::string(now.name) +
                      " has a new code, but the old one is in use");
  }
}

}  // namespace

struct Reload::Part {
  std::string name;
  std::string path;
  Stamp stamp = stampOf(path);
  std::string bytes = read(path);
  std::string module = name == kLibraryName ? std::string() : name;
  Image image{path, bytes, module};
  Contents contents = image.contents();
  std::optional<Comparison> comparison{};
  const link_map* loaded = nullptr;
};

namespace {

/// Files that were linked with another build of the library can disagree on its types and constants.
void checkMark(const std::string& path, std::uint64_t mark, std::uint64_t library) {
  if (mark != library)
    throw Error(path + " wasn't linked with this " + kLibraryName + ": both must come from the same, finished build");
}

/// The program isn't replaced, so the next build of it must be identical.
void checkProgram(std::uint64_t library) {
  std::string next = read(kProgramPath), running = read(kProgram);
  const Image nextImage(kProgramPath, next), runningImage(kProgramPath, running);
  checkMark(kProgramPath, nextImage.libraryId(), library);
  if (nextImage.isStripped || runningImage.isStripped) nextImage.throwStripped();
  if (nextImage.wholeContent() == runningImage.wholeContent()) return;
  Changes changes;
  compareContents(runningImage.contents(), nextImage.contents(), changes);
  changes.replaced.merge(changes.added);
  changes.replaced.merge(changes.removed);
  // The shortest names are the most useful: longer ones are instantiations and the like.
  std::vector<std::string> names(changes.replaced.begin(), changes.replaced.end());
  std::ranges::stable_sort(names, {}, &std::string::size);
  constexpr std::size_t kMost = 5;
  std::string text = names.empty() ? " (only a closure, an unnamed constant or a timer's line number differs)" : "";
  for (std::size_t at = 0; at < std::min(names.size(), kMost); ++at) text += (at == 0 ? ": " : ", ") + names[at];
  if (names.size() > kMost) text += " and " + std::to_string(names.size() - kMost) + " more";
  throw Error("the server itself has changed: restart it" + text);
}

}  // namespace

void requireProgramOfThisBuild() {
  const auto mark = reinterpret_cast<std::uint64_t>(&kx_library);
  std::uint64_t own = 0;
  std::memcpy(&own, kx_own_build + 16, sizeof own);
  if (mark != 0) checkMark(kProgramPath, mark, __builtin_bswap64(own));
}

/// Whether there is a new file. If the file is missing, the running code stays active.
static bool isReplaced(const File& file) {
  const Stamp stamp = stampOf(file.path);
  return stamp != file.stamp && stamp != Stamp();
}
static bool hasNewBuild(const Code& inForce) {
  return stampOf(kProgramPath) != stampOf(kProgram) ||
         std::ranges::any_of(inForce.files, [](const auto& entry) { return isReplaced(entry.second); });
}

bool hasNewBuild() {
  const std::lock_guard lock(code().mutex);
  return hasNewBuild(code());
}

Reload::Reload() {
  const std::lock_guard lock(code().mutex);
  if (!hasNewBuild(code())) return;
  std::uint64_t id = code().library;
  for (const auto& [name, file] : code().files)
    if (isReplaced(file)) {
      const auto& part = mParts.emplace_back(new Part{name, file.path});
      if (name == kLibraryName) id = part->image.id();
    }
  checkProgram(id);
  for (const auto& [name, file] : code().files)
    if (file.opened != nullptr) {
      std::string module = read(file.path);
      if (module.empty())
        throw Error(file.path +
                    " is missing: wait for the build, or restart the server if that module is gone for good");
      checkMark(file.path, Image(file.path, module).libraryId(), id);
    }
  for (const auto& part : mParts) prepare(*part);
}

Reload::Reload(const std::string& name, const std::string& path) {
  const std::lock_guard lock(code().mutex);
  prepare(*mParts.emplace_back(new Part{name, path}));
}

Reload::~Reload() = default;

/// Whether the library or a module will define it: several can use the same state.
bool Reload::remains(const std::string& symbol) const {
  return std::ranges::any_of(code().files, [&](const auto& entry) {
    const auto& [name, file] = entry;
    const auto next = std::ranges::find(mParts, name, [](const auto& part) { return part->name; });
    return (next == mParts.end() ? file.contents : (*next)->contents).contains(symbol);
  });
}

void Reload::prepare(Part& part) {
  const Code& inForce = code();
  if (part.image.isStripped) part.image.throwStripped();
  const auto known = inForce.files.find(part.name);
  compareContents(known == inForce.files.end() ? Contents() : known->second.contents, part.contents, mChanges);
  if (part.name != kLibraryName) mChanges.modules.insert(part.name);
  for (const auto* names : {&mChanges.replaced, &mChanges.added, &mChanges.removed})
    for (const std::string& changed : *names)
      if (changed.starts_with("kx::hot_code::"))
        throw Error("the reload itself has changed: restart the server (" + changed + ")");
  if (known != inForce.files.end())
    for (const auto& [symbol, content] : known->second.contents)
      if (symbol.starts_with(kStateLayout) && !remains(symbol)) mRemovedStates.insert(argumentOf(demangle(symbol)));
  if (known != inForce.files.end() && known->second.opened != nullptr)
    makeGlobal(*static_cast<link_map*>(known->second.opened));
  part.comparison.emplace(inForce, part.image);
  mAfter = inForce.reloads;
  if (part.image.initialisersToRun != nullptr) *part.image.initialisersToRun = 0;
  part.loaded = &load(part.name, part.path, std::string_view(part.bytes).substr(0, part.image.loadedSize()));
  compareCodes(inForce, part.image, *part.loaded);
}

void Reload::requireStates(const std::set<std::string>& inUse) const {
  for (const std::string& state : mRemovedStates)
    if (inUse.contains(state))
      throw Error(state + " is a state in use, but has been removed or renamed: restart the server");
}

void Reload::requireFunctions(std::set<const void*> inUse) const {
  for (const auto& part : mParts)
    for (const Change& change : part->comparison->changes) inUse.erase(change.place);
  for (const auto& [symbol, running] : code().running)
    for (const auto& part : mParts)
      if (inUse.contains(running.place) && code().files[part->name].contents.contains(withoutFile(symbol)) &&
          isVisibleIn(part->module, symbol) && !isUnnamed(demangle(symbol)))
        throw Error(
            demangle(symbol) +
            (part->contents.contains(withoutFile(symbol)) ? " is in another source file now" : " has been removed") +
            ", but a timer or the reload calls it");
}

void Reload::putInForce(const InUse& inUse) {
  Code& inForce = code();
  const std::lock_guard lock(inForce.mutex);
  if (mAfter != inForce.reloads) throw Error("another reload has finished meanwhile: try again");
  requireStates(inUse.states);
  requireFunctions(inUse.functions);
  Writable writable;
  for (const auto& part : mParts)
    for (const Change& change : part->comparison->changes)
      change.isEntry ? writable.addCode(change.place) : writable.addPointer(change.place);
  writable.openCode();
  std::vector<std::pair<char*, std::string>> before;
  for (const auto& part : mParts)
    for (const auto& [place, from, size] : part->comparison->values) {
      const auto* const value = reinterpret_cast<const char*>(part->loaded->l_addr + from);
      if (std::memcmp(place, value, size) == 0) continue;
      before.emplace_back(place, std::string(place, size));
      std::memcpy(place, value, size);
    }
  try {
    for (const auto& part : mParts) initialise(*part->loaded, part->image);
  } catch (...) {
    for (const auto& [place, bytes] : before) std::ranges::copy(bytes, place);
    throw;
  }

  ++inForce.reloads;
  for (const auto& part : mParts) {
    makeGlobal(*part->loaded);
    inForce.show(*part->loaded, part->image);
    for (const auto& [place, from, isEntry] : part->comparison->changes) {
      char* const to = reinterpret_cast<char*>(part->loaded->l_addr + from);
      if (isEntry)
        redirect(place, to);
      else
        store(place, *reinterpret_cast<char**>(to));
    }
    if (part->name == kLibraryName) inForce.library = part->image.id();
    File& file = inForce.files[part->name];
    if (file.path.empty()) file.path = part->path;
    ++file.reloads;
    file.stamp = part->stamp;
    file.contents = std::move(part->contents);
  }
}

std::string libraryPath() { return kLibraryPath; }

void expectLibrary(const std::string& path) {
  const std::lock_guard lock(code().mutex);
  code().files[kLibraryName].path = path;
}

/// Modules share their states by the name of the type.
static void requireSameLayouts(const std::string& moduleFile, const Image& image) {
  for (const Symbol& symbol : image.exported) {
    const Running* const running = code().find(symbol.name);
    if (running != nullptr && symbol.name.starts_with(kStateLayout) &&
        std::memcmp(image.at(symbol.entry->st_value), running->latest, running->size) != 0)
      throw Error(moduleFile + ": " + argumentOf(demangle(symbol.name)) +
                  " has another layout in the library or another module: rename it, or build all of them again");
  }
}

/// Once a module has been reloaded, others would call its functions instead of their own ones of the same names.
static bool hideKnownFunctions(const Image& image) {
  bool areAny = false;
  for (const Symbol& symbol : image.exported)
    if (symbol.isFunction() && symbol.isStrong() && !symbol.isOfLayer() && symbol.name != "kx_module" &&
        dlsym(RTLD_DEFAULT, symbol.name.c_str()) != nullptr) {
      symbol.entry->st_other = STV_HIDDEN;
      areAny = true;
    }
  return areAny;
}

void* open(const std::string& dottedName, const std::string& moduleFile) {
  const std::string path = std::filesystem::absolute(moduleFile);
  const auto require = [](void* loaded) { return loaded != nullptr ? loaded : throw Error(dlerror()); };
  const std::lock_guard lock(code().mutex);
  File& file = code().files[dottedName];
  if (file.opened != nullptr) return file.opened;
  std::string bytes = read(moduleFile);
  const Image image(moduleFile, bytes, dottedName);
  if (image.libraryId() != 0) checkMark(moduleFile, image.libraryId(), code().library);
  requireSameLayouts(moduleFile, image);
  void* const opened = hideKnownFunctions(image) ? &load(dottedName, path, bytes) : require(openFile(path));
  code().show(*static_cast<link_map*>(opened), image);
  file = {moduleFile, stampOf(moduleFile), image.contents(), opened};
  return opened;
}

std::size_t reloadsOf(const std::string& dottedName) {
  const std::lock_guard lock(code().mutex);
  const auto file = code().files.find(dottedName);
  return file == code().files.end() ? 0 : file->second.reloads;
}

const void* firstOf(const void* function) {
  const auto origins = gOrigins.load();
  if (origins == nullptr) return function;
  const auto found = origins->find(function);
  return found == origins->end() ? function : found->second;
}

std::map<std::string, const void*> functions(std::string_view prefix) {
  std::map<std::string, const void*> found;
  const std::lock_guard lock(code().mutex);
  for (const auto& [symbol, running] : code().running)
    if (std::string name = demangle(symbol); running.isFunction && name.starts_with(prefix))
      found.emplace(std::move(name), running.place);
  return found;
}

}  // namespace kx::hot_code

#else

#include <dlfcn.h>

#include <filesystem>

namespace kx::hot_code {

struct Reload::Part {};
Reload::Reload() { throw Error("reloading needs x86-64 Linux, g++ and the layer in a shared library"); }
Reload::Reload(const std::string&, const std::string&) : Reload() {}
Reload::~Reload() = default;
void Reload::putInForce(const InUse&) {}
void requireProgramOfThisBuild() {}
bool hasNewBuild() { return false; }
std::string libraryPath() {
  Dl_info library;
  const bool isKnown = dladdr(reinterpret_cast<const void*>(&libraryPath), &library) != 0;
  if (isKnown && std::string_view(library.dli_fname).find('/') != std::string_view::npos) return library.dli_fname;
  return std::filesystem::read_symlink("/proc/self/exe");  // the layer is in a program that was found through PATH
}
void expectLibrary(const std::string&) {}
void* open(const std::string&, const std::string& moduleFile) {
  if (void* const loaded = dlopen(moduleFile.c_str(), RTLD_NOW)) return loaded;
  throw Error(dlerror());
}
std::size_t reloadsOf(const std::string&) { return 0; }
const void* firstOf(const void* function) { return function; }
std::map<std::string, const void*> functions(std::string_view) { return {}; }

}  // namespace kx::hot_code

#endif
