/*
 * Looks up translations in a compiled gettext file that is held in memory as a whole. `parse`
 * fills a hash map with views into those bytes, and `tr` answers from it. A text without a
 * translation comes back unchanged, so a file that can't be opened leaves texts untranslated
 * instead of stopping the program.
 */
#include "host/services.hpp"

#include <boost/unordered/unordered_flat_map.hpp>

#include <cstring>
#include <fstream>
#include <iterator>

namespace kx::host {

namespace {

/// Reads a GNU gettext catalogue (.mo) in the machine's byte order.
class GettextCatalogue : public platform::Catalogue {
 public:
  void parse(const std::string& fileName) override {
    // The map holds views into `mBytes`, so it must be emptied before the bytes are replaced.
    shutdown();
    std::ifstream file(gameFile(fileName), std::ios::binary);
    mBytes.assign(std::istreambuf_iterator<char>(file), {});
    // `word` gives 0 beyond the end, so a missing or empty file stops here too.
    if (word(0) != 0x950412de) return;
    const std::uint32_t count = word(8);
    for (std::uint32_t at = 0; at < count; ++at) {
      // Table entries take 8 bytes: if the table starts at 28, entry 2 is at 28 + 16 = 44.
      const auto source = text(word(12) + std::uint64_t{8} * at);
      const auto translation = text(word(16) + std::uint64_t{8} * at);
      if (!source || !translation) return;
      // Gettext stores the catalogue's header under the empty text, and `tr("")` must not return
      // that.
      if (!source->empty()) mTexts.emplace(*source, *translation);
    }
  }

  std::string tr(std::string_view source) override {
    const auto found = mTexts.find(source);
    return std::string(found == mTexts.end() ? source : found->second);
  }

  void shutdown() override { mTexts.clear(); }

 private:
  std::uint32_t word(std::uint64_t offset) const {
    std::uint32_t read = 0;
    if (offset + sizeof read <= mBytes.size()) std::memcpy(&read, mBytes.data() + offset, sizeof read);
    return read;
  }
  /// The text whose length and position are stored at the offset; nothing if it lies outside the file.
  std::optional<std::string_view> text(std::uint64_t offset) const {
    // As 64-bit numbers, so that the sum of two large values from a damaged file can't wrap round
    // and pass the check.
    const std::uint64_t length = word(offset), begin = word(offset + 4);
    if (offset + 8 > mBytes.size() || begin + length > mBytes.size()) return {};
    return std::string_view(mBytes).substr(begin, length);
  }

  std::string mBytes;
  boost::unordered_flat_map<std::string_view, std::string_view, std::hash<std::string_view>> mTexts;
};

}  // namespace

std::unique_ptr<platform::Catalogue> makeCatalogue() { return std::make_unique<GettextCatalogue>(); }

}  // namespace kx::host
