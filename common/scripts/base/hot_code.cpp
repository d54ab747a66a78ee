#include "base/hot_code.hpp"

#include "base/error.hpp"

#if defined(__linux__) && defined(__x86_64__)

#include "base/code_image.hpp"

#include <dlfcn.h>
#include <fcntl.h>
#include <link.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <filesystem>
#include <fstream>
#include <memory>
#include <mutex>
#include <set>
#include <unordered_map>
#include <unordered_set>

namespace kx::hot_code {
namespace {

// ---------------------------------------------------------------------------------------------------------------------
// The first instruction of a function
//
// The layer is compiled with 22 bytes of room in front of each entry and two one-byte instructions at it, all `nop`.
// A redirected function looks like this:
//
//            ...  8 aligned bytes: where the new function is
//   entry-6  jmp  to the address in those bytes
//   entry    jmp  entry-6
//
// Any thread may stand at the entry meanwhile, so each store there leaves sound code. The second byte is written first:
// f8, the distance of the jump, is by itself the instruction `clc`. That does no harm to a thread that has executed the
// first `nop` and comes to it.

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

/// Makes pages writable. Those with code are protected again at the end of its life.
class Writable {
 public:
  Writable() = default;
  Writable(const Writable&) = delete;
  Writable& operator=(const Writable&) = delete;
  ~Writable() {
    for (char* page : mCode) mprotect(page, kPage, PROT_READ | PROT_EXEC);
  }

  void addCode(char* entry) {
    for (char* page = pageOf(entry - kRoom); page <= pageOf(entry + 1); page += kPage)
      if (mCode.insert(page).second) unprotect(page, PROT_EXEC);
  }
  void addPointer(char* place) { unprotect(pageOf(place), 0); }  // and stays so: it may stand among variables

 private:
  static constexpr std::size_t kPage = 4096;

  static char* pageOf(char* place) { return place - reinterpret_cast<std::uintptr_t>(place) % kPage; }
  static void unprotect(char* page, int protection) {
    if (mprotect(page, kPage, PROT_READ | PROT_WRITE | protection) != 0)
      throw Error("this system doesn't let a process change its code: " + std::string(std::strerror(errno)));
  }

  std::set<char*> mCode;
};

// ---------------------------------------------------------------------------------------------------------------------
// The code in force

/// What runs under a name.
struct Running {
  char* place = nullptr;   // where everybody finds it: in the library, or in the version that added it
  char* latest = nullptr;  // in the version in force
  std::size_t size = 0;
  bool isStrong = false;
  bool isFunction = false;  // one that others can hold
  std::vector<std::string> pointers{};
  std::string firstBytes{};  // of a variable that only its file knows
};

/// Where the functions of later versions have their first one, which names them. Threads read it while it is renewed.
using Origins = std::unordered_map<const void*, const void*>;
std::atomic<std::shared_ptr<const Origins>> gOrigins;

/// The one thing that all threads share: so is the code.
struct Code {
  std::mutex mutex;
  std::unordered_map<std::string, Running> running;  // by the linker's names
  std::map<std::string, std::size_t> versions;       // their content, by dotted module name
  std::map<std::string, void*> opened;               // what hosts have brought

  /// Takes over what a loaded object has. Later versions find it there.
  void show(const link_map& loaded, const Image& image) {
    dlopen(loaded.l_name, RTLD_NOW | RTLD_NOLOAD | RTLD_GLOBAL);
    const auto known = gOrigins.load();
    const auto origins = known == nullptr ? std::make_shared<Origins>() : std::make_shared<Origins>(*known);
    const auto take = [&](const Symbol& symbol) -> Running& {
      Running& found = running[symbol.name];
      found.latest = reinterpret_cast<char*>(loaded.l_addr + symbol.entry->st_value);
      if (found.place == nullptr) found.place = found.latest;
      found.size = symbol.entry->st_size;
      return found;
    };
    for (const Symbol& symbol : image.exported) {
      if (symbol.isHidden() || !symbol.isOfLayer()) continue;
      Running& taken = take(symbol);
      taken.isStrong = symbol.isStrong();
      taken.isFunction |= symbol.isFunction() && (symbol.isStrong() || symbol.held);
      taken.pointers = symbol.pointers;
    }
    for (const Symbol& symbol : image.local) {
      Running& taken = take(symbol);
      if (symbol.isFunction() && taken.place != taken.latest) (*origins)[taken.latest] = taken.place;
      if (symbol.isVariable() && !image.isConstant(symbol)) taken.firstBytes = image.firstBytes(symbol);
    }
    gOrigins = origins;
  }

  const Running* find(const Symbol& symbol) const {
    const auto found = running.find(symbol.name);
    return found == running.end() ? nullptr : &found->second;
  }
};

/// The file of the library, kept open from the start: the next build puts another one in its place.
struct Library {
  link_map* loaded = nullptr;
  int file = -1;

  Library() {
    static const char here = 0;
    Dl_info info;
    dladdr1(&here, &info, reinterpret_cast<void**>(&loaded), RTLD_DL_LINKMAP);
    if (loaded != nullptr && *loaded->l_name != '\0') file = ::open(loaded->l_name, O_RDONLY | O_CLOEXEC);
  }

  void showTo(Code& code) const {
    struct stat found {};
    fstat(file, &found);
    const auto size = static_cast<std::size_t>(found.st_size);
    void* const bytes = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
    if (bytes == MAP_FAILED) throw Error("the library's file can't be read");
    const Image image({static_cast<char*>(bytes), size});
    if (image.isStripped) throw Error("the library has been stripped of the names that a reload needs");
    code.show(*loaded, image);
    munmap(bytes, size);
  }
};
const Library kLibrary;

/// Nothing where the layer is linked into the program.
Code* code() {
  if (kLibrary.file < 0) return nullptr;
  static Code code;
  static std::once_flag isRead;
  std::call_once(isRead, [] { kLibrary.showTo(code); });
  return &code;
}

/// What the code has no name for. It belongs to the function around it, and to the version that this is of.
bool isUnnamed(const std::string& demangled) { return demangled.find('{') != std::string::npos; }

/// Whether the process has one of it, which all versions of a module use. Anything else in a module file is the file's
/// own copy: the constants of headers, what it uses of other libraries, inline functions that are only called, and
/// whatever belongs to a closure.
bool isShared(const Symbol& symbol, const Image& image, const Running* running) {
  if (isUnnamed(demangle(symbol.name))) return false;
  if (symbol.isFunction())
    return symbol.isOfLayer() && (symbol.isStrong() || symbol.held || (running != nullptr && running->isFunction));
  const bool isConstant = symbol.isVariable() && image.isConstant(symbol);
  if (symbol.isOfLayer()) return symbol.isStrong() || !isConstant || symbol.describesType();
  return !symbol.isStrong() && !isConstant;
}

/// A place in the running code or in its tables of virtual functions, and where the module file has what belongs there.
struct Change {
  char* place;
  Elf64_Addr from;
  bool isEntry;
};

/// Compares a module file with the running code. The file is changed: what isn't shared is hidden from the loader.
class Comparison {
 public:
  Comparison(const Code& code, const Image& image) : mImage(image) {
    for (const Symbol& symbol : image.exported) {
      const Running* const running = code.find(symbol);
      if (!isShared(symbol, image, running))
        symbol.entry->st_other = STV_HIDDEN;
      else if (symbol.isFunction() && running != nullptr)
        compareFunction(symbol, *running);
      else if (symbol.isVariable())
        compareVariable(symbol, running);
    }
    for (const Symbol& symbol : image.local)
      if (const Running* const running = code.find(symbol)) compareLocal(symbol, *running);
    // What the file calls of its own is called there, also while it is being loaded.
    for (const auto& [relocation, to] : image.ownCalls)
      *relocation = {relocation->r_offset, R_X86_64_RELATIVE, static_cast<Elf64_Sxword>(to)};
  }

  std::vector<Change> changes;

 private:
  void compareFunction(const Symbol& symbol, const Running& running) {
    // The program may have a copy of an inline function that serves the whole process; or a stub, which stays.
    auto* const known = static_cast<char*>(dlsym(RTLD_DEFAULT, symbol.name.c_str()));
    const std::size_t before = changes.size();
    replaceAt({running.place, running.latest, known}, symbol);
    if (changes.size() == before && symbol.isStrong())
      throw Error(demangle(symbol.name) + " was not compiled to be replaced");
  }

  void replaceAt(std::initializer_list<char*> entries, const Symbol& symbol) {
    for (char* entry : entries)
      if (entry != nullptr && canBeRedirected(entry)) changes.push_back({entry, symbol.entry->st_value, true});
  }

  void compareVariable(const Symbol& symbol, const Running* running) {
    const std::string name = demangle(symbol.name);
    if (symbol.isStrong() && !mImage.isConstant(symbol)) throwLost(name);
    if (running == nullptr) return;
    if (name.starts_with("kx::stateLayout<") &&
        std::memcmp(mImage.at(symbol.entry->st_value), running->place, running->size) != 0)
      throw Error(name.substr(16, name.size() - 17) + " has another form than the running one");
    if (symbol.entry->st_size != running->size) throw Error(name + " has another size than the running one");
    for (std::size_t slot = 0; slot < symbol.pointers.size(); ++slot)
      comparePointer(symbol, slot, symbol.pointers[slot], running->pointers[slot]);
  }

  /// A class may override other functions than before, but each must have its old place.
  void comparePointer(const Symbol& table, std::size_t slot, const std::string& now, const std::string& before) {
    if (now == before) return;
    if (now.empty() || before.empty() || methodOf(now) != methodOf(before))
      throw Error(demangle(table.name) + " has another order than the running one");
    const std::size_t offset = slot * sizeof(void*);
    auto* const known = static_cast<char*>(dlsym(RTLD_DEFAULT, table.name.c_str()));
    changes.push_back({known + offset, table.entry->st_value + offset, false});
  }

  /// "start(int)" of kx::fight::CFight::start(int)
  static std::string methodOf(const std::string& name) {
    const std::string text = demangle(name);
    return text.substr(text.rfind("::", text.find('(')) + 2);
  }

  void compareLocal(const Symbol& symbol, const Running& running) {
    const std::string name = demangle(symbol.name);
    if (isUnnamed(name)) return;
    if (symbol.isFunction() && !usesUnnamedType(name)) replaceAt({running.place, running.latest}, symbol);
    if (symbol.isVariable() && !isNamedConstant(name) &&
        std::memcmp(running.latest, running.firstBytes.data(), running.firstBytes.size()) != 0)
      throwLost(name);
  }

  /// Objects of such a type keep the functions that they were made with, as a closure does.
  static bool usesUnnamedType(std::string_view name) {
    constexpr std::string_view kUnnamed = "(anonymous namespace)::";
    const std::size_t at = name.find(kUnnamed);
    if (at == std::string_view::npos) return false;
    const std::string_view within = name.substr(at + kUnnamed.size());
    const bool isFunction = within.find('(') < within.find("::");
    return !isFunction || within.find(kUnnamed) != std::string_view::npos;
  }

  /// kPrices
  static bool isNamedConstant(std::string_view name) {
    name.remove_prefix(name.rfind(':') + 1);
    return name.size() > 1 && name[0] == 'k' && name[1] >= 'A' && name[1] <= 'Z';
  }

  [[noreturn]] static void throwLost(const std::string& variable) {
    throw Error(variable +
                " changes, and would begin anew: it belongs into kx::state<T>(); a constant is named kLikeThis");
  }

  const Image& mImage;
};

std::string read(const std::string& fileName) {
  std::ifstream file(fileName, std::ios::binary);
  return {std::istreambuf_iterator(file), {}};
}

/// Loads a module under a name of its own: the loader knows files by their names, and whoever writes into one that is
/// loaded changes the running code.
const link_map& load(const std::string& dottedName, const std::string& module) {
  std::string copy = std::filesystem::temp_directory_path() / (dottedName + ".XXXXXX");
  if (const int file = mkstemp(copy.data()); file >= 0) close(file);
  if (!(std::ofstream(copy, std::ios::binary) << module).flush()) throw Error("no room for " + copy);
  void* const loaded = dlopen(copy.c_str(), RTLD_NOW | RTLD_LOCAL);
  std::string problem = loaded == nullptr ? dlerror() : "";
  unlink(copy.c_str());
  if (loaded != nullptr) return *static_cast<link_map*>(loaded);
  if (problem.starts_with(copy)) problem.erase(0, copy.size() + 2);
  const std::size_t last = problem.rfind(' ') + 1;
  throw Error(problem.substr(0, last) + demangle(problem.substr(last)));
}

/// What a loader does when it loads a file; but an error that is raised here can be caught.
void initialise(const link_map& module, Elf64_Addr initialisers, std::size_t size) {
  using Initialiser = void (*)(int, char**, char**);
  const auto* const first = reinterpret_cast<const Initialiser*>(module.l_addr + initialisers);
  for (std::size_t number = 0; number < size / sizeof *first; ++number) first[number](0, nullptr, nullptr);
}

/// A module's functions are those that its file alone defines, and the inline ones in its namespace.
Replacement compareNames(const std::string& dottedName, const Image& image, const Code& inForce) {
  const std::string space = "::" + dottedName.substr(dottedName.rfind('.') + 1) + "::";
  const auto isInSpace = [&](const std::string& name) { return name.find(space) < name.find('('); };
  Replacement found;
  std::unordered_set<std::string_view> present;
  for (const auto* symbols : {&image.exported, &image.local})
    for (const Symbol& symbol : *symbols) {
      present.insert(symbol.name);
      if (!symbol.isFunction() || symbol.isHidden() || symbol.isThunk()) continue;
      std::string name = demangle(symbol.name);
      if (!isUnnamed(name) && (symbol.isStrong() || isInSpace(name)))
        (inForce.find(symbol) != nullptr ? found.replaced : found.added).insert(std::move(name));
    }
  for (const auto& [symbol, running] : inForce.running)
    if (running.isStrong && running.isFunction && !present.contains(symbol))
      if (std::string name = demangle(symbol); isInSpace(name)) found.removed.insert(std::move(name));
  return found;
}

}  // namespace

std::optional<Replacement> replace(const std::string& dottedName, const std::string& moduleFile) {
  if (code() == nullptr) throw Error("replacing code is not supported where the layer is linked into the program");
  if (dottedName == "base.hot_code") throw Error("the code that replaces code stays as it is");
  Code& inForce = *code();
  const std::lock_guard lock(inForce.mutex);
  std::string file = read(moduleFile);
  const std::size_t content = std::hash<std::string>()(file);
  const auto known = inForce.versions.find(dottedName);
  if (known != inForce.versions.end() && known->second == content) return {};

  const Image image(file);
  if (image.isStripped) throw Error("the file has been stripped of the names that a reload needs");
  const Comparison comparison(inForce, image);
  Writable writable;
  for (const Change& change : comparison.changes)
    change.isEntry ? writable.addCode(change.place) : writable.addPointer(change.place);
  Replacement replacement = compareNames(dottedName, image, inForce);

  if (image.initialisersToRun != nullptr) *image.initialisersToRun = 0;
  const link_map& module = load(dottedName, file);
  initialise(module, image.initialisers, image.initialisersSize);

  inForce.show(module, image);
  for (const auto& [place, from, isEntry] : comparison.changes) {
    char* const to = reinterpret_cast<char*>(module.l_addr + from);
    if (isEntry)
      redirect(place, to);
    else
      store(place, *reinterpret_cast<char**>(to));
  }
  inForce.versions[dottedName] = content;
  return replacement;
}

void* open(const std::string& dottedName, const std::string& moduleFile) {
  const auto load = [&] {
    if (void* const loaded = dlopen(std::filesystem::absolute(moduleFile).c_str(), RTLD_NOW)) return loaded;
    throw Error(dlerror());
  };
  if (code() == nullptr) return load();
  const std::lock_guard lock(code()->mutex);
  void*& opened = code()->opened[dottedName];
  if (opened != nullptr) return opened;
  std::string file = read(moduleFile);
  opened = load();
  code()->show(*static_cast<link_map*>(opened), Image(file));
  code()->versions[dottedName] = std::hash<std::string>()(file);
  return opened;
}

const void* firstOf(const void* function) {
  const auto origins = gOrigins.load();
  if (origins == nullptr) return function;
  const auto found = origins->find(function);
  return found == origins->end() ? function : found->second;
}

std::map<std::string, const void*> functions(std::string_view prefix) {
  std::map<std::string, const void*> found;
  if (code() == nullptr) return found;
  const std::lock_guard lock(code()->mutex);
  for (const auto& [symbol, running] : code()->running)
    if (std::string name = demangle(symbol); running.isFunction && name.starts_with(prefix))
      found.emplace(std::move(name), running.place);
  return found;
}

}  // namespace kx::hot_code

#else

#include <dlfcn.h>

namespace kx::hot_code {

std::optional<Replacement> replace(const std::string&, const std::string&) {
  throw Error("replacing code is not supported on this system");
}
void* open(const std::string&, const std::string& moduleFile) {
  if (void* const loaded = dlopen(moduleFile.c_str(), RTLD_NOW)) return loaded;
  throw Error(dlerror());
}
const void* firstOf(const void* function) { return function; }
std::map<std::string, const void*> functions(std::string_view) { return {}; }

}  // namespace kx::hot_code

#endif
