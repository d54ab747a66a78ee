#include "base/hot_code.hpp"

#include "base/error.hpp"

#if defined(__linux__) && defined(__x86_64__)

#include <cxxabi.h>
#include <dlfcn.h>
#include <elf.h>
#include <link.h>
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <set>
#include <span>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

namespace kx::hot_code {
namespace {

/// "kx::tick_mgr::process(double)" of "_ZN2kx8tick_mgr7processEd"; any other text as it is.
std::string demangle(const char* name) {
  char* const made = abi::__cxa_demangle(name, nullptr, nullptr, nullptr);
  std::string text = made != nullptr ? made : name;
  std::free(made);
  constexpr std::string_view kMark = "[abi:cxx11]";  // on whatever returns a std::string
  for (std::size_t at = text.find(kMark); at != std::string::npos; at = text.find(kMark)) text.erase(at, kMark.size());
  return text;
}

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
// Shared objects

struct Symbol {
  const char* name;
  Elf64_Sym* entry;
  bool held = false;                  // its address is used for more than calls
  std::vector<const char*> pointers;  // of a table of virtual functions: the names of what it points to

  std::string_view view() const { return name; }
  bool isFunction() const { return ELF64_ST_TYPE(entry->st_info) == STT_FUNC; }
  bool isVariable() const { return ELF64_ST_TYPE(entry->st_info) == STT_OBJECT; }
  /// Defined in one source file, not in a header.
  bool isStrong() const { return ELF64_ST_BIND(entry->st_info) == STB_GLOBAL; }
  bool isVirtualTable() const { return view().starts_with("_ZTV"); }
  /// The compiler's tables for a class, and the form of a state (base/state_layout.hpp).
  bool describesType() const { return view().starts_with("_ZT") || view().starts_with("_ZN2kx11stateLayout"); }
  bool isHidden() const { return entry->st_other != STV_DEFAULT && entry->st_other != STV_PROTECTED; }
  bool isThunk() const { return isFunction() && view().starts_with("_ZT"); }
  /// Whether the first name in it is `kx`, as in _ZNK2kx5Value or _ZThn16_N2kx.
  bool isOfLayer() const {
    const std::size_t at = view().find_first_not_of("_ZTVISGhvcnNKrRO0123456789");
    return at != std::string_view::npos && at != 0 && view().substr(at - 1).starts_with("2kx");
  }
};

/// What the loader reads of a shared object: of a loaded one, or of one that is still a row of bytes.
class Image {
 public:
  explicit Image(const link_map& loaded)
      : mBytes(reinterpret_cast<char*>(loaded.l_addr)), mBase(loaded.l_addr), mParts(1) {
    mParts[0].p_type = PT_LOAD;
    mParts[0].p_filesz = ~Elf64_Xword{0};
    read(loaded.l_ld);
  }

  explicit Image(std::string& file) : mBytes(file.data()) {
    Elf64_Ehdr header{};
    if (file.size() > sizeof header) std::memcpy(&header, file.data(), sizeof header);
    if (std::memcmp(header.e_ident, ELFMAG, SELFMAG) != 0 || header.e_machine != EM_X86_64 ||
        header.e_shoff + header.e_shnum * sizeof(Elf64_Shdr) > file.size())
      throw Error("the file is no whole module");
    const auto* parts = reinterpret_cast<Elf64_Phdr*>(mBytes + header.e_phoff);
    mParts.assign(parts, parts + header.e_phnum);
    const auto dynamic = std::ranges::find(mParts, Elf64_Word{PT_DYNAMIC}, &Elf64_Phdr::p_type);
    if (dynamic == mParts.end()) throw Error("the file is no whole module");
    read(at<Elf64_Dyn>(dynamic->p_vaddr));
  }

  template <class T = char>
  T* at(Elf64_Addr address) const {
    for (const Elf64_Phdr& part : mParts)
      if (part.p_type == PT_LOAD && address - part.p_vaddr < part.p_filesz)
        return reinterpret_cast<T*>(mBytes + part.p_offset + (address - part.p_vaddr));
    throw Error("the file is no whole module");
  }

  /// Whether nothing is written there once the object is loaded.
  bool isConstant(Elf64_Addr address) const {
    return std::ranges::any_of(mParts, [&](const Elf64_Phdr& part) {
      const bool readOnly = part.p_type == PT_GNU_RELRO || (part.p_type == PT_LOAD && !(part.p_flags & PF_W));
      return readOnly && address - part.p_vaddr < part.p_memsz;
    });
  }

  std::vector<Symbol> symbols;  // what it has for others
  struct Call {
    Elf64_Rela* relocation;
    Elf64_Addr to;
  };
  std::vector<Call> ownCalls;
  Elf64_Addr initialisers = 0;
  Elf64_Xword* initialisersSize = nullptr;

 private:
  void read(Elf64_Dyn* dynamic) {
    std::map<Elf64_Sxword, Elf64_Dyn*> entries;
    for (; dynamic->d_tag != DT_NULL; ++dynamic) entries.emplace(dynamic->d_tag, dynamic);
    const auto address = [&](Elf64_Sxword tag) {
      const Elf64_Addr value = entries.contains(tag) ? entries[tag]->d_un.d_ptr : 0;
      return mBase != 0 && value >= mBase ? value - mBase : value;  // the C library makes them absolute
    };
    if (!entries.contains(DT_GNU_HASH) || !entries.contains(DT_RELA)) throw Error("the file is no whole module");

    auto* const entry = at<Elf64_Sym>(address(DT_SYMTAB));
    const char* const names = at(address(DT_STRTAB));
    const auto [first, end] = exported(at<Elf64_Word>(address(DT_GNU_HASH)));
    for (std::size_t number = first; number < end; ++number)
      symbols.push_back({.name = names + entry[number].st_name, .entry = &entry[number], .pointers = {}});

    std::map<Elf64_Addr, Symbol*> virtualTables;
    for (Symbol& symbol : symbols) {
      if (!symbol.isVirtualTable()) continue;
      symbol.pointers.resize(symbol.entry->st_size / sizeof(void*));
      virtualTables.emplace(symbol.entry->st_value, &symbol);
    }
    for (const Elf64_Rela& relocation : table<Elf64_Rela>(address(DT_RELA), entries[DT_RELASZ])) {
      const std::size_t to = ELF64_R_SYM(relocation.r_info);
      if (to >= first) symbols[to - first].held = true;
      const auto after = virtualTables.upper_bound(relocation.r_offset);
      if (to == 0 || after == virtualTables.begin()) continue;
      const auto& [begin, virtualTable] = *std::prev(after);
      if (const std::size_t slot = (relocation.r_offset - begin) / sizeof(void*); slot < virtualTable->pointers.size())
        virtualTable->pointers[slot] = names + entry[to].st_name;
    }
    if (entries.contains(DT_JMPREL))
      for (Elf64_Rela& relocation : table<Elf64_Rela>(address(DT_JMPREL), entries[DT_PLTRELSZ]))
        if (const std::size_t to = ELF64_R_SYM(relocation.r_info); to >= first)
          ownCalls.push_back({&relocation, entry[to].st_value});

    if (entries.contains(DT_INIT_ARRAY)) {
      initialisers = address(DT_INIT_ARRAY);
      initialisersSize = &entries[DT_INIT_ARRAYSZ]->d_un.d_val;
    }
  }

  template <class T>
  std::span<T> table(Elf64_Addr address, const Elf64_Dyn* size) const {
    return {at<T>(address), size->d_un.d_val / sizeof(T)};
  }

  /// The numbers of the first exported symbol and of the one behind the last, from the table by which they are found.
  static std::pair<std::size_t, std::size_t> exported(const Elf64_Word* hashes) {
    const std::size_t buckets = hashes[0];
    const std::size_t first = hashes[1];
    const Elf64_Word* const bucket = hashes + 4 + 2 * hashes[2];
    const Elf64_Word* const chain = bucket + buckets;
    std::size_t last = *std::max_element(bucket, bucket + buckets);
    if (last < first) return {first, first};
    while ((chain[last - first] & 1) == 0) ++last;
    return {first, last + 1};
  }

  char* mBytes;
  Elf64_Addr mBase = 0;
  std::vector<Elf64_Phdr> mParts;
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
  std::vector<const char*> pointers;
};

/// The one thing that all threads share: so is the code.
struct Code {
  std::mutex mutex;
  std::unordered_map<std::string_view, Running> running;  // by the linker's names
  std::map<std::string, std::size_t> versions;            // their content, by dotted module name

  explicit Code(const link_map& library) { show(library); }

  /// Lets later versions find what a loaded object has.
  void show(const link_map& loaded) {
    dlopen(loaded.l_name, RTLD_NOW | RTLD_NOLOAD | RTLD_GLOBAL);
    for (Symbol& symbol : Image(loaded).symbols) {
      if (symbol.isHidden() || !symbol.isOfLayer()) continue;
      Running& known = running[symbol.name];
      known.latest = reinterpret_cast<char*>(loaded.l_addr + symbol.entry->st_value);
      if (known.place == nullptr) known.place = known.latest;
      known.size = symbol.entry->st_size;
      known.isStrong = symbol.isStrong();
      known.isFunction |= symbol.isFunction() && (symbol.isStrong() || symbol.held);
      known.pointers = std::move(symbol.pointers);
    }
  }

  /// What a host brings isn't in the library, but was loaded from this file.
  void showHostModule(const std::string& moduleFile) {
    if (void* const loaded = dlopen(moduleFile.c_str(), RTLD_NOW | RTLD_NOLOAD)) show(*static_cast<link_map*>(loaded));
  }

  const Running* find(const Symbol& symbol) const {
    const auto found = running.find(symbol.name);
    return found == running.end() ? nullptr : &found->second;
  }
};

/// Nothing where the layer is linked into the program.
Code* code() {
  static const char here = 0;
  Dl_info info;
  link_map* library = nullptr;
  dladdr1(&here, &info, reinterpret_cast<void**>(&library), RTLD_DL_LINKMAP);
  if (library == nullptr || *library->l_name == '\0') return nullptr;
  static Code code(*library);
  return &code;
}

/// Whether the process has one of it, which all versions of a module use. Anything else in a module file is the file's
/// own copy: the constants of headers, what it uses of other libraries, inline functions that are only called, and
/// whatever belongs to a closure.
bool isShared(const Symbol& symbol, const Image& image, const Running* running) {
  if (demangle(symbol.name).find('{') != std::string::npos) return false;
  if (symbol.isFunction())
    return symbol.isOfLayer() && (symbol.isStrong() || symbol.held || (running != nullptr && running->isFunction));
  const bool isConstant = symbol.isVariable() && image.isConstant(symbol.entry->st_value);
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
  Comparison(const Code& code, Image& image) : mCode(code), mImage(image) {
    for (Symbol& symbol : image.symbols) {
      const Running* const running = code.find(symbol);
      if (!isShared(symbol, image, running))
        symbol.entry->st_other = STV_HIDDEN;
      else if (symbol.isFunction() && running != nullptr)
        compareFunction(symbol, *running);
      else if (symbol.isVariable())
        compareVariable(symbol, running);
    }
    // What the file calls of its own is called there, also while it is being loaded.
    for (const auto& [relocation, to] : image.ownCalls)
      *relocation = {relocation->r_offset, R_X86_64_RELATIVE, static_cast<Elf64_Sxword>(to)};
  }

  std::vector<Change> changes;

 private:
  void compareFunction(const Symbol& symbol, const Running& running) {
    // The program may have a copy of an inline function that serves the whole process; or a stub, which stays.
    auto* const known = static_cast<char*>(dlsym(RTLD_DEFAULT, symbol.name));
    const std::size_t before = changes.size();
    for (char* entry : {running.place, running.latest, known})
      if (entry != nullptr && canBeRedirected(entry)) changes.push_back({entry, symbol.entry->st_value, true});
    if (changes.size() == before && symbol.isStrong())
      throw Error(demangle(symbol.name) + " was not compiled to be replaced");
  }

  void compareVariable(const Symbol& symbol, const Running* running) {
    const std::string name = demangle(symbol.name);
    if (symbol.isStrong() && !mImage.isConstant(symbol.entry->st_value))
      throw Error("the variable " + name + " would be made anew: what changes belongs to the layer's state");
    if (running == nullptr) return;
    if (name.starts_with("kx::stateLayout<") &&
        std::memcmp(mImage.at(symbol.entry->st_value), running->place, running->size) != 0)
      throw Error("the running state holds objects of " + name.substr(16, name.size() - 17) + " in another form");
    if (symbol.entry->st_size != running->size) throw Error(name + " has another size than the running one");
    for (std::size_t slot = 0; slot < symbol.pointers.size(); ++slot)
      comparePointer(symbol, slot, symbol.pointers[slot], running->pointers[slot]);
  }

  /// A class may override other functions than before, but each must have its old place.
  void comparePointer(const Symbol& table, std::size_t slot, const char* now, const char* before) {
    if (now == before || (now != nullptr && before != nullptr && std::strcmp(now, before) == 0)) return;
    if (now == nullptr || before == nullptr || methodOf(now) != methodOf(before))
      throw Error(demangle(table.name) + " has another order than the running one");
    const std::size_t offset = slot * sizeof(void*);
    auto* const known = static_cast<char*>(dlsym(RTLD_DEFAULT, table.name));
    changes.push_back({known + offset, table.entry->st_value + offset, false});
  }

  /// "start(int)" of kx::fight::CFight::start(int)
  static std::string methodOf(const char* name) {
    const std::string text = demangle(name);
    return text.substr(text.rfind("::", text.find('(')) + 2);
  }

  const Code& mCode;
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
  throw Error(problem.substr(0, last) + demangle(problem.c_str() + last));
}

/// What a loader does when it loads a file; but an error that is raised here can be caught.
void initialise(const link_map& module, Elf64_Addr initialisers, std::size_t size) {
  using Initialiser = void (*)(int, char**, char**);
  const auto* const first = reinterpret_cast<const Initialiser*>(module.l_addr + initialisers);
  for (std::size_t number = 0; number < size / sizeof *first; ++number) first[number](0, nullptr, nullptr);
}

/// A module's functions are those that its file alone defines, and the inline ones in its namespace.
Replacement compareNames(const std::string& dottedName, const Image& image, const Code& inForce) {
  const std::string space = "kx::" + dottedName.substr(dottedName.rfind('.') + 1) + "::";
  Replacement found;
  std::unordered_set<std::string_view> present;
  for (const Symbol& symbol : image.symbols) {
    present.insert(symbol.name);
    if (!symbol.isFunction() || symbol.isHidden() || symbol.isThunk()) continue;
    std::string name = demangle(symbol.name);
    if (symbol.isStrong() || name.starts_with(space))
      (inForce.find(symbol) != nullptr ? found.replaced : found.added).insert(std::move(name));
  }
  for (const auto& [symbol, running] : inForce.running)
    if (running.isStrong && running.isFunction && !present.contains(symbol))
      if (std::string name = demangle(symbol.data()); name.starts_with(space)) found.removed.insert(std::move(name));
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
  if (known == inForce.versions.end()) inForce.showHostModule(moduleFile);

  Image image(file);
  const Comparison comparison(inForce, image);
  Writable writable;
  for (const Change& change : comparison.changes)
    change.isEntry ? writable.addCode(change.place) : writable.addPointer(change.place);
  Replacement replacement = compareNames(dottedName, image, inForce);

  const Elf64_Xword initialisersSize = image.initialisersSize ? std::exchange(*image.initialisersSize, 0) : 0;
  const link_map& module = load(dottedName, file);
  initialise(module, image.initialisers, initialisersSize);

  inForce.show(module);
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

std::map<std::string, const void*> functions(std::string_view prefix) {
  std::map<std::string, const void*> found;
  if (code() == nullptr) return found;
  const std::lock_guard lock(code()->mutex);
  for (const auto& [symbol, running] : code()->running)
    if (std::string name = demangle(symbol.data()); running.isFunction && name.starts_with(prefix))
      found.emplace(std::move(name), running.place);
  return found;
}

}  // namespace kx::hot_code

#else

namespace kx::hot_code {

std::optional<Replacement> replace(const std::string&, const std::string&) {
  throw Error("replacing code is not supported on this system");
}
std::map<std::string, const void*> functions(std::string_view) { return {}; }

}  // namespace kx::hot_code

#endif
