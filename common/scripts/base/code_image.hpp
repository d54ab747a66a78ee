#pragma once

#include "base/error.hpp"
#include "base/state_layout.hpp"

#include <cxxabi.h>
#include <elf.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

/// Reads the ELF file of a shared object or a program: its functions and variables, the uses of their addresses, and
/// hashes of their content. Only `hot_code.cpp` needs it.
namespace kx::hot_code {

/// The linker symbol without the source file that is appended to local ones: "_ZN2kxL4rollEv" of
/// "_ZN2kxL4rollEv@/price.cpp".
inline std::string withoutFile(const std::string& name) { return name.substr(0, name.find('@')); }

/// Whether a linker symbol can belong to this module: "_ZL4boilv@kitchen.cook/cook.cpp" is private to "kitchen.cook".
inline bool isVisibleIn(const std::string& module, const std::string& name) {
  const std::size_t at = name.find('@');
  return at == std::string::npos || name.substr(at + 1, name.find('/', at) - at - 1) == module;
}

/// "kx::tick_mgr::process(double)" for "_ZN2kx8tick_mgr7processEd", and "count" for "count".
inline std::string demangle(const std::string& name) {
  std::string text = withoutFile(name);
  if (!text.starts_with("_Z")) return text;  // "i" would be taken for a type
  char* const made = abi::__cxa_demangle(text.c_str(), nullptr, nullptr, nullptr);
  if (made != nullptr) text = made;
  std::free(made);
  constexpr std::string_view kMark = "[abi:cxx11]";  // on functions that return a std::string
  for (std::size_t at = text.find(kMark); at != std::string::npos; at = text.find(kMark)) text.erase(at, kMark.size());
  return text;
}

/// The qualified name in a mangled one, without its prefix: 2kx5Value in _ZNK2kx5Value or _ZThn16_N2kx5Value.
inline std::string_view pathIn(std::string_view name) {
  const std::size_t at = name.find_first_not_of("_ZTVISGhvcnNKrRO0123456789");
  return at == std::string_view::npos || at == 0 ? std::string_view() : name.substr(at - 1);
}
inline bool isOfLayer(std::string_view name) { return pathIn(name).starts_with("2kx"); }
/// Whether it is a template or inline function of a common library.
inline bool isForeign(std::string_view name) {
  if (name.starts_with('_') && !name.starts_with("_Z")) return true;
  const std::string_view path = pathIn(name);
  if (path.size() > 1 && path[0] == 'S' && path[1] >= 'a') return true;  // std has short names
  return std::ranges::any_of(std::array{"_gnu_cxx", "_cxxabiv1", "5boost", "3fmt"},
                             [&](std::string_view space) { return path.starts_with(space); });
}

/// A hash of a function's code or a constant's value that doesn't depend on its address.
struct Content {
  std::uint64_t digest = 0;
  bool isStrong = false;  // defined in one source file, not in a header
};
constexpr std::string_view kStateLayout = "_ZN2kx11stateLayout";

/// By linker symbol.
using Contents = std::unordered_map<std::string, Content>;

struct Symbol {
  std::string name;  // the linker symbol; for a local one, followed by "@", the host's module and the source file
  Elf64_Sym* entry;
  bool held = false;                  // its address is taken, not only called
  std::vector<std::string> pointers;  // for virtual tables and type infos: the symbols that they point to

  bool isFunction() const { return ELF64_ST_TYPE(entry->st_info) == STT_FUNC; }
  bool isVariable() const { return ELF64_ST_TYPE(entry->st_info) == STT_OBJECT; }
  /// Has internal linkage: `static`, or in an unnamed namespace.
  bool isLocal() const { return ELF64_ST_BIND(entry->st_info) == STB_LOCAL; }
  /// Defined in one source file, not in a header.
  bool isStrong() const { return ELF64_ST_BIND(entry->st_info) == STB_GLOBAL; }
  bool isVirtualTable() const { return name.starts_with("_ZTV"); }
  bool isTypeInfo() const { return name.starts_with("_ZTI"); }
  bool isInlineVariable() const { return isVariable() && !isStrong() && !describesType(); }
  /// The names and codes of an enumeration (base/codes.hpp).
  bool isCodes() const { return name.starts_with("_ZN2kx6kCodesI"); }
  /// The compiler's tables for a class, and the layouts of state types (base/state_layout.hpp).
  bool describesType() const { return name.starts_with("_ZT") || name.starts_with(kStateLayout); }
  bool isHidden() const { return entry->st_other != STV_DEFAULT && entry->st_other != STV_PROTECTED; }
  bool isOfLayer() const { return hot_code::isOfLayer(name); }
};

struct FirstBytes {
  std::string bytes;
  std::vector<std::size_t> addressesAt;
};

class Image {
 public:
  /// `bytes` is the whole file. It must outlive the image, which points into it and can modify it. `module` is the
  /// dotted name of a host's module, whose symbols outside of `kx` are private: other modules can use the same names.
  Image(const std::string& path, std::span<char> bytes, std::string_view module = {})
      : mPath(path), mBytes(bytes), mModule(module) {
    Elf64_Ehdr header{};
    if (bytes.size() > sizeof header) std::memcpy(&header, bytes.data(), sizeof header);
    if (std::memcmp(header.e_ident, ELFMAG, SELFMAG) != 0 || header.e_machine != EM_X86_64) throwBroken();
    mParts = read<Elf64_Phdr>(header.e_phoff, header.e_phnum);
    mSections = read<Elf64_Shdr>(header.e_shoff, header.e_shnum);
    mNameSection = header.e_shstrndx;
    if (mNameSection >= mSections.size()) throwBroken();
    const auto forEach = [&](Elf64_Word type, auto work) {
      for (const Elf64_Shdr& section : mSections)
        if (section.sh_type == type) work(section);
    };
    forEach(SHT_DYNSYM, [&](const Elf64_Shdr& section) { readExported(section); });
    forEach(SHT_SYMTAB, [&](const Elf64_Shdr& section) {
      readLocal(section);
      readPlaces(section);
    });
    forEach(SHT_RELA, [&](const Elf64_Shdr& section) {
      if (section.sh_flags & SHF_ALLOC)
        readUses(section);
      else if (mSections[section.sh_info].sh_flags & SHF_ALLOC)
        readLinks(section);
    });
    std::ranges::sort(mAddressesAt);
    std::ranges::sort(mLinks, {}, &Elf64_Rela::r_offset);
    isStripped = mLinks.empty();
    forEach(SHT_INIT_ARRAY, [&](const Elf64_Shdr& section) {
      initialisers = section.sh_addr;
      initialisersSize = section.sh_size;
    });
    forEach(SHT_DYNAMIC, [&](const Elf64_Shdr& section) {
      for (Elf64_Dyn& entry : contentOf<Elf64_Dyn>(section))
        if (entry.d_tag == DT_INIT_ARRAYSZ) initialisersToRun = &entry.d_un.d_val;
    });
    for (const Symbol& symbol : exported)
      if (isOwn(symbol.name) && !symbol.isOfLayer() && !symbol.isInlineVariable())
        local.emplace_back(symbol).name.append("@").append(module);
  }

  /// The symbols that it defines.
  std::vector<Symbol> exported;
  std::vector<Symbol> local;
  /// Whether the local symbols and relocations, which are needed to compare versions, are missing.
  bool isStripped = true;

  struct Call {
    const Symbol* function;
    Elf64_Rela* relocation;
    Elf64_Addr to;
  };
  std::vector<Call> ownCalls;

  /// The size of the part of the file that the loader reads.
  std::size_t loadedSize() const {
    std::size_t size = 0;
    for (const Elf64_Phdr& part : mParts) size = std::max(size, part.p_offset + part.p_filesz);
    return size;
  }

  Elf64_Addr initialisers = 0;
  Elf64_Xword initialisersSize = 0;
  Elf64_Xword* initialisersToRun = nullptr;  // by the loader

  /// The bytes at an address in an initialised section.
  char* at(Elf64_Addr address) const {
    for (const Elf64_Phdr& part : mParts)
      if (part.p_type == PT_LOAD && address - part.p_vaddr < part.p_filesz)
        return &mBytes[part.p_offset + (address - part.p_vaddr)];
    throwBroken();
  }

  /// Whether it is read-only once the object is loaded.
  bool isConstant(const Symbol& symbol) const {
    return std::ranges::any_of(mParts, [&](const Elf64_Phdr& part) {
      const bool readOnly = part.p_type == PT_GNU_RELRO || (part.p_type == PT_LOAD && !(part.p_flags & PF_W));
      return readOnly && symbol.entry->st_value - part.p_vaddr < part.p_memsz;
    });
  }

  /// The initial bytes of a variable, and the offsets at which the loader writes addresses.
  FirstBytes firstBytes(const Symbol& symbol) const {
    const auto [begin, size] = std::pair(symbol.entry->st_value, symbol.entry->st_size);
    FirstBytes first{std::string(size, '\0'), {}};
    if (mSections[symbol.entry->st_shndx].sh_type != SHT_NOBITS) first.bytes.assign(at(begin), size);
    for (auto place = std::ranges::lower_bound(mAddressesAt, begin);
         place != mAddressesAt.end() && *place < begin + size; ++place)
      first.addressesAt.push_back(*place - begin);
    return first;
  }

  /// The build id of this file, and that of the library with which a program was linked.
  std::uint64_t id() const {
    for (const Elf64_Shdr& section : mSections)
      if (section.sh_type == SHT_NOTE && nameOf(section) == ".note.gnu.build-id")
        return __builtin_bswap64(contentOf<std::uint64_t>(section)[2]);
    return 0;
  }
  std::uint64_t libraryId() const {
    if (mLinkSymbols.empty()) throwStripped();
    return mLibraryId;
  }
  [[noreturn]] void throwStripped() const {
    throw Error(mPath + " has no symbols, which a reload needs: don't strip it");
  }

  /// The content of the layer's symbols, or of a host's module.
  Contents contents() const {
    Contents found;
    for (const Elf64_Sym* symbol : mPlaces) {
      std::string_view name = mLinkNames + symbol->st_name;
      const bool isEmpty = mSections[symbol->st_shndx].sh_type == SHT_NOBITS;
      if (!isOwn(name) || name.starts_with("_ZT") || isEmpty) continue;
      name = name.substr(0, name.find('.'));  // parts of a function that the compiler has split
      Content& content = found[std::string(name)];
      content.digest += digest(symbol->st_value, symbol->st_size, false);
      content.isStrong |= ELF64_ST_BIND(symbol->st_info) == STB_GLOBAL;
    }
    return found;
  }

  /// A hash of the whole program that doesn't depend on the version of the library.
  std::uint64_t wholeContent() const {
    constexpr std::string_view kAddresses[] = {".eh_frame", ".eh_frame_hdr", ".plt",     ".plt.got",
                                               ".plt.sec",  ".got",          ".got.plt", ".interp"};
    std::uint64_t hash = 0;
    for (const Elf64_Shdr& section : mSections) {
      const bool isRead = section.sh_type == SHT_PROGBITS || section.sh_type == SHT_INIT_ARRAY;
      if (!(section.sh_flags & SHF_ALLOC) || std::ranges::count(kAddresses, nameOf(section))) continue;
      if (isRead || section.sh_type == SHT_NOBITS) hash = layout::mix(hash, section.sh_size);
      if (isRead) hash = layout::mix(hash, digest(section.sh_addr, section.sh_size, true));
    }
    return hash;
  }

 private:
  [[noreturn]] void throwBroken() const {
    throw Error(mPath + " is missing or incomplete: the build is still running, or has failed");
  }

  template <class T>
  std::span<T> read(std::size_t offset, std::size_t count) const {
    if (offset > mBytes.size() || count > (mBytes.size() - offset) / sizeof(T)) throwBroken();
    return {reinterpret_cast<T*>(mBytes.data() + offset), count};
  }
  template <class T>
  std::span<T> contentOf(const Elf64_Shdr& section) const {
    return read<T>(section.sh_offset, section.sh_size / sizeof(T));
  }
  const char* namesOf(const Elf64_Shdr& section) const { return &mBytes[mSections[section.sh_link].sh_offset]; }
  std::string_view nameOf(const Elf64_Shdr& section) const {
    return &mBytes[mSections[mNameSection].sh_offset + section.sh_name];
  }

  void readExported(const Elf64_Shdr& section) {
    mDynamic = contentOf<Elf64_Sym>(section);
    mNames = namesOf(section);
    for (Elf64_Sym& entry : mDynamic)
      if (entry.st_shndx != SHN_UNDEF)
        exported.push_back({.name = mNames + entry.st_name, .entry = &entry, .pointers = {}});
    for (Symbol& symbol : exported) {
      mByEntry[symbol.entry] = &symbol;
      if (symbol.isVirtualTable() || symbol.isTypeInfo()) expectPointers(symbol);
    }
  }

  void expectPointers(Symbol& ofClass) {
    ofClass.pointers.resize(ofClass.entry->st_size / sizeof(void*));
    mOfClasses[ofClass.entry->st_value] = &ofClass;
  }

  /// Reads the relocations of the loader, which show where exported symbols are used.
  void readUses(const Elf64_Shdr& section) {
    for (Elf64_Rela& relocation : contentOf<Elf64_Rela>(section)) {
      Elf64_Sym& to = mDynamic[ELF64_R_SYM(relocation.r_info)];
      const auto defined = mByEntry.find(&to);
      if (ELF64_R_TYPE(relocation.r_info) == R_X86_64_JUMP_SLOT) {
        if (defined != mByEntry.end()) ownCalls.push_back({defined->second, &relocation, to.st_value});
        continue;
      }
      mAddressesAt.push_back(relocation.r_offset);
      if (defined != mByEntry.end()) defined->second->held = true;
      const auto after = mOfClasses.upper_bound(relocation.r_offset);
      if (after == mOfClasses.begin()) continue;
      const auto& [begin, ofClass] = *std::prev(after);
      if (const std::size_t slot = (relocation.r_offset - begin) / sizeof(void*); slot < ofClass->pointers.size())
        ofClass->pointers[slot] = &to == mDynamic.data() ? nameAt(relocation.r_addend) : mNames + to.st_name;
    }
  }

  void readLocal(const Elf64_Shdr& section) {
    const char* file = "";
    for (Elf64_Sym& entry : contentOf<Elf64_Sym>(section)) {
      const char* const name = namesOf(section) + entry.st_name;
      if (ELF64_ST_TYPE(entry.st_info) == STT_FILE) file = name;
      Symbol symbol{.name = name, .entry = &entry, .pointers = {}};
      // Parts of functions and guard variables have names generated by the compiler.
      const bool isMade = symbol.name.find('.') != std::string::npos || symbol.name.starts_with("_ZGV");
      if (!symbol.isLocal() || !(symbol.isFunction() || symbol.isVariable()) || !isOwn(symbol.name) || isMade) continue;
      symbol.name.append("@").append(mModule).append("/").append(file);
      local.push_back(std::move(symbol));
    }
    for (Symbol& symbol : local)
      if (symbol.isVirtualTable()) expectPointers(symbol);
  }

  /// Collects the symbols by address.
  void readPlaces(const Elf64_Shdr& section) {
    mLinkSymbols = contentOf<Elf64_Sym>(section);
    mLinkNames = namesOf(section);
    for (const Elf64_Sym& symbol : mLinkSymbols) {
      const auto type = ELF64_ST_TYPE(symbol.st_info);
      if (symbol.st_shndx == SHN_ABS && std::string_view(mLinkNames + symbol.st_name) == "kx_library")
        mLibraryId = symbol.st_value;
      else if ((type == STT_FUNC || type == STT_OBJECT) && symbol.st_size != 0 && symbol.st_shndx < mSections.size() &&
               symbol.st_shndx != SHN_UNDEF)
        mPlaces.push_back(&symbol);
    }
    // An address can have several names. Sorting them makes the choice the same in each version.
    std::ranges::sort(mPlaces, {}, [&](const Elf64_Sym* symbol) {
      return std::pair(symbol->st_value, std::string_view(mLinkNames + symbol->st_name));
    });
  }

  /// The function or variable that contains an address, or null.
  const Elf64_Sym* symbolAt(Elf64_Addr place) const {
    const auto after = std::ranges::upper_bound(mPlaces, place, {}, &Elf64_Sym::st_value);
    if (after == mPlaces.begin() || place - (*std::prev(after))->st_value >= (*std::prev(after))->st_size)
      return nullptr;
    return *std::prev(after);
  }
  const char* nameAt(Elf64_Addr place) const {
    const Elf64_Sym* const symbol = symbolAt(place);
    return symbol == nullptr ? "" : mLinkNames + symbol->st_name;
  }

  /// Reads the relocations of the linker in code and constants.
  void readLinks(const Elf64_Shdr& section) {
    const auto links = contentOf<Elf64_Rela>(section);
    mLinks.insert(mLinks.end(), links.begin(), links.end());
  }

  /// A hash of a range of bytes, in which addresses are replaced by their targets. Unnamed constants are hashed by
  /// value, or with `exactly` by their address.
  std::uint64_t digest(Elf64_Addr begin, Elf64_Xword size, bool exactly) const {
    if (size == 0) return 0;
    const char* const bytes = at(begin);
    if (size > static_cast<Elf64_Xword>(mBytes.data() + mBytes.size() - bytes)) throwBroken();
    std::uint64_t hash = size;
    Elf64_Addr next = begin;
    const auto add = [&](Elf64_Addr end) {
      if (end > next) hash = layout::mix(hash, std::hash<std::string_view>()({bytes + (next - begin), end - next}));
    };
    for (auto link = std::ranges::lower_bound(mLinks, begin, {}, &Elf64_Rela::r_offset);
         link != mLinks.end() && link->r_offset < begin + size; ++link) {
      add(link->r_offset);
      const auto type = ELF64_R_TYPE(link->r_info);
      next = std::min(begin + size, link->r_offset + (type == R_X86_64_64 || type == R_X86_64_PC64 ? 8 : 4));
      hash = layout::mix(hash, targetOf(*link, exactly));
    }
    add(begin + size);
    return hash;
  }

  std::uint64_t targetOf(const Elf64_Rela& link, bool exactly) const {
    const Elf64_Sym& to = mLinkSymbols[ELF64_R_SYM(link.r_info)];
    const auto type = ELF64_R_TYPE(link.r_info);
    const auto named = [](const char* name, std::uint64_t offset) {
      return layout::mix(std::hash<std::string_view>()(name), offset);
    };
    // The compiler numbers the constants of a file, so ".LC5" can be another one in the next version.
    const char* const name = mLinkNames + to.st_name;
    if (!exactly && isSetting(to))
      return layout::mix(named(name, link.r_addend), digest(to.st_value, to.st_size, false));
    if (ELF64_ST_TYPE(to.st_info) != STT_SECTION && !std::string_view(name).starts_with(".L"))
      return named(name, link.r_addend);
    Elf64_Addr place = to.st_value + link.r_addend;
    if (exactly) return named(nameOf(mSections[to.st_shndx]).data(), place - mSections[to.st_shndx].sh_addr);

    bool isText = true;
    if (type == R_X86_64_PC32 || type == R_X86_64_PLT32) {
      isText = at(link.r_offset)[-2] == '\x8d';  // `lea` takes the address; any other instruction reads a number
      std::int32_t distance = 0;
      std::memcpy(&distance, at(link.r_offset), sizeof distance);
      place = link.r_offset + sizeof distance + distance;
    }
    if (const Elf64_Sym* const around = symbolAt(place))
      return named(mLinkNames + around->st_name, place - around->st_value);
    const auto next = std::ranges::lower_bound(mLinks, place, {}, &Elf64_Rela::r_offset);
    const bool leadsOn = next != mLinks.end() && next->r_offset - place < 8;
    return leadsOn ? 0 : constantAt(place, isText);
  }

  /// Functions that read a setting count as changed with its value: rows are made from some.
  bool isSetting(const Elf64_Sym& symbol) const {
    return std::string_view(mLinkNames + symbol.st_name).starts_with("_ZN2kx6global") &&
           ELF64_ST_TYPE(symbol.st_info) == STT_OBJECT && mSections[symbol.st_shndx].sh_type == SHT_PROGBITS;
  }

  std::uint64_t constantAt(Elf64_Addr place, bool isText) const {
    for (const Elf64_Shdr& section : mSections)
      if (section.sh_type == SHT_PROGBITS && section.sh_flags & SHF_ALLOC &&
          place - section.sh_addr < section.sh_size) {
        const std::string_view rest(at(place), section.sh_size - (place - section.sh_addr));
        return std::hash<std::string_view>()(rest.substr(0, isText ? rest.find('\0') : 8));
      }
    return 0;
  }

  bool isOwn(std::string_view name) const { return isOfLayer(name) || (!mModule.empty() && !isForeign(name)); }

  std::string mPath;
  std::span<char> mBytes;
  std::string mModule;
  std::span<Elf64_Phdr> mParts;
  std::span<Elf64_Shdr> mSections;
  std::size_t mNameSection = 0;
  std::span<Elf64_Sym> mLinkSymbols;
  const char* mLinkNames = "";
  std::uint64_t mLibraryId = 0;
  std::vector<const Elf64_Sym*> mPlaces;
  std::vector<Elf64_Rela> mLinks;
  std::span<Elf64_Sym> mDynamic;
  const char* mNames = "";
  std::map<const Elf64_Sym*, Symbol*> mByEntry;
  std::map<Elf64_Addr, Symbol*> mOfClasses;
  std::vector<Elf64_Addr> mAddressesAt;
};

}  // namespace kx::hot_code
