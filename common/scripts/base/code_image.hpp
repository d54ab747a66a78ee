#pragma once

#include "base/error.hpp"

#include <cxxabi.h>
#include <elf.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// What the file of a shared object tells: its functions and variables, and who uses their addresses. Only
/// `hot_code.cpp` needs it.
namespace kx::hot_code {

/// "kx::tick_mgr::process(double)" of "_ZN2kx8tick_mgr7processEd"; any other text as it is.
inline std::string demangle(const std::string& name) {
  char* const made = abi::__cxa_demangle(name.c_str(), nullptr, nullptr, nullptr);
  std::string text = made != nullptr ? made : name;
  std::free(made);
  constexpr std::string_view kMark = "[abi:cxx11]";  // on whatever returns a std::string
  for (std::size_t at = text.find(kMark); at != std::string::npos; at = text.find(kMark)) text.erase(at, kMark.size());
  return text;
}

struct Symbol {
  std::string name;  // the linker's
  Elf64_Sym* entry;
  bool held = false;                  // its address is used for more than calls
  std::vector<std::string> pointers;  // of a table of virtual functions: the names of what it points to

  bool isFunction() const { return ELF64_ST_TYPE(entry->st_info) == STT_FUNC; }
  bool isVariable() const { return ELF64_ST_TYPE(entry->st_info) == STT_OBJECT; }
  /// Known in its source file only: `static`, or in an unnamed namespace.
  bool isLocal() const { return ELF64_ST_BIND(entry->st_info) == STB_LOCAL; }
  /// Defined in one source file, not in a header.
  bool isStrong() const { return ELF64_ST_BIND(entry->st_info) == STB_GLOBAL; }
  bool isVirtualTable() const { return name.starts_with("_ZTV"); }
  /// The compiler's tables for a class, and the form of a state (base/state_layout.hpp).
  bool describesType() const { return name.starts_with("_ZT") || name.starts_with("_ZN2kx11stateLayout"); }
  bool isHidden() const { return entry->st_other != STV_DEFAULT && entry->st_other != STV_PROTECTED; }
  bool isThunk() const { return isFunction() && name.starts_with("_ZT"); }
  /// Whether the first name in it is `kx`, as in _ZNK2kx5Value or _ZThn16_N2kx.
  bool isOfLayer() const {
    const std::size_t at = name.find_first_not_of("_ZTVISGhvcnNKrRO0123456789");
    return at != std::string::npos && at != 0 && name.compare(at - 1, 3, "2kx") == 0;
  }
};

class Image {
 public:
  /// The bytes are those of the whole file; what the members point to can be written while they are.
  explicit Image(std::span<char> bytes) : mBytes(bytes) {
    Elf64_Ehdr header{};
    if (bytes.size() > sizeof header) std::memcpy(&header, bytes.data(), sizeof header);
    if (std::memcmp(header.e_ident, ELFMAG, SELFMAG) != 0 || header.e_machine != EM_X86_64) throwBroken();
    mParts = read<Elf64_Phdr>(header.e_phoff, header.e_phnum);
    mSections = read<Elf64_Shdr>(header.e_shoff, header.e_shnum);
    const auto forEach = [&](Elf64_Word type, auto work) {
      for (const Elf64_Shdr& section : mSections)
        if (section.sh_type == type) work(section);
    };
    forEach(SHT_DYNSYM, [&](const Elf64_Shdr& section) { readExported(section); });
    forEach(SHT_RELA, [&](const Elf64_Shdr& section) { readUses(section); });
    forEach(SHT_SYMTAB, [&](const Elf64_Shdr& section) {
      readLocal(section);
      isStripped = false;
    });
    forEach(SHT_INIT_ARRAY, [&](const Elf64_Shdr& section) {
      initialisers = section.sh_addr;
      initialisersSize = section.sh_size;
    });
    forEach(SHT_DYNAMIC, [&](const Elf64_Shdr& section) {
      for (Elf64_Dyn& entry : contentOf<Elf64_Dyn>(section))
        if (entry.d_tag == DT_INIT_ARRAYSZ) initialisersToRun = &entry.d_un.d_val;
    });
  }

  /// What it defines.
  std::vector<Symbol> exported;
  std::vector<Symbol> local;
  bool isStripped = true;  // of the names that only source files know

  struct Call {
    Elf64_Rela* relocation;
    Elf64_Addr to;
  };
  std::vector<Call> ownCalls;

  Elf64_Addr initialisers = 0;
  Elf64_Xword initialisersSize = 0;
  Elf64_Xword* initialisersToRun = nullptr;  // by the loader

  /// The bytes at the address of something that isn't empty at the start.
  char* at(Elf64_Addr address) const {
    for (const Elf64_Phdr& part : mParts)
      if (part.p_type == PT_LOAD && address - part.p_vaddr < part.p_filesz)
        return &mBytes[part.p_offset + (address - part.p_vaddr)];
    throwBroken();
  }

  /// Whether nothing is written there once the object is loaded.
  bool isConstant(const Symbol& symbol) const {
    return std::ranges::any_of(mParts, [&](const Elf64_Phdr& part) {
      const bool readOnly = part.p_type == PT_GNU_RELRO || (part.p_type == PT_LOAD && !(part.p_flags & PF_W));
      return readOnly && symbol.entry->st_value - part.p_vaddr < part.p_memsz;
    });
  }

  /// The bytes with which a variable starts; nothing where the loader writes addresses there.
  std::string firstBytes(const Symbol& symbol) const {
    const auto [begin, size] = std::pair(symbol.entry->st_value, symbol.entry->st_size);
    if (std::ranges::any_of(mAddressesAt, [&](Elf64_Addr place) { return place - begin < size; })) return {};
    const bool isEmpty = mSections[symbol.entry->st_shndx].sh_type == SHT_NOBITS;
    return isEmpty ? std::string(size, '\0') : std::string(at(begin), size);
  }

 private:
  [[noreturn]] static void throwBroken() { throw Error("the file is no whole module"); }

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

  void readExported(const Elf64_Shdr& section) {
    mDynamic = contentOf<Elf64_Sym>(section);
    mNames = namesOf(section);
    for (Elf64_Sym& entry : mDynamic)
      if (entry.st_shndx != SHN_UNDEF) exported.push_back({.name = mNames + entry.st_name, .entry = &entry, .pointers = {}});
    for (Symbol& symbol : exported) {
      mByEntry[symbol.entry] = &symbol;
      if (!symbol.isVirtualTable()) continue;
      symbol.pointers.resize(symbol.entry->st_size / sizeof(void*));
      mVirtualTables[symbol.entry->st_value] = &symbol;
    }
  }

  /// The loader writes an address wherever something exported is used.
  void readUses(const Elf64_Shdr& section) {
    for (Elf64_Rela& relocation : contentOf<Elf64_Rela>(section)) {
      Elf64_Sym& to = mDynamic[ELF64_R_SYM(relocation.r_info)];
      const auto defined = mByEntry.find(&to);
      if (ELF64_R_TYPE(relocation.r_info) == R_X86_64_JUMP_SLOT) {
        if (defined != mByEntry.end()) ownCalls.push_back({&relocation, to.st_value});
        continue;
      }
      mAddressesAt.push_back(relocation.r_offset);
      if (defined != mByEntry.end()) defined->second->held = true;
      const auto after = mVirtualTables.upper_bound(relocation.r_offset);
      if (after == mVirtualTables.begin()) continue;
      const auto& [begin, virtualTable] = *std::prev(after);
      if (const std::size_t slot = (relocation.r_offset - begin) / sizeof(void*); slot < virtualTable->pointers.size())
        virtualTable->pointers[slot] = mNames + to.st_name;
    }
  }

  /// Of the layer. A name that several files have gets the file's behind it.
  void readLocal(const Elf64_Shdr& section) {
    std::map<std::string_view, int> known;
    std::vector<const char*> files;
    const char* file = "";
    for (Elf64_Sym& entry : contentOf<Elf64_Sym>(section)) {
      const char* const name = namesOf(section) + entry.st_name;
      if (ELF64_ST_TYPE(entry.st_info) == STT_FILE) file = name;
      Symbol symbol{.name = name, .entry = &entry, .pointers = {}};
      // Parts of functions, and the marks of variables that are made, have names that the compiler gave them.
      const bool isMade = symbol.name.find('.') != std::string::npos || symbol.name.starts_with("_ZGV");
      if (!symbol.isLocal() || !(symbol.isFunction() || symbol.isVariable()) || !symbol.isOfLayer() || isMade) continue;
      ++known[name];
      files.push_back(file);
      local.push_back(std::move(symbol));
    }
    for (std::size_t at = 0; at < local.size(); ++at)
      if (known[local[at].name] > 1) local[at].name += std::string("@") + files[at];
  }

  std::span<char> mBytes;
  std::span<Elf64_Phdr> mParts;
  std::span<Elf64_Shdr> mSections;
  std::span<Elf64_Sym> mDynamic;
  const char* mNames = "";
  std::map<const Elf64_Sym*, Symbol*> mByEntry;
  std::map<Elf64_Addr, Symbol*> mVirtualTables;
  std::vector<Elf64_Addr> mAddressesAt;
};

}  // namespace kx::hot_code
