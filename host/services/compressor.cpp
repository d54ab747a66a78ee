/*
 * Packs and unpacks single LZ4 blocks in memory. A block doesn't record its unpacked size, so the
 * caller of `decompress` has to give a limit.
 */
#include "host/services.hpp"

#include <lz4.h>

namespace kx::host {

namespace {

/// Writes plain LZ4 blocks.
class Lz4Compressor : public platform::Compressor {
 public:
  std::size_t bound(std::size_t size) override {
    return static_cast<std::size_t>(LZ4_compressBound(static_cast<int>(size)));
  }

  std::string compress(std::string_view bytes) override {
    const int size = static_cast<int>(bytes.size());
    // Data that can't be compressed grows a little, so the input's own size wouldn't be enough
    // room.
    std::string chunk(bound(bytes.size()), '\0');
    const int written = LZ4_compress_default(bytes.data(), chunk.data(), size, static_cast<int>(chunk.size()));
    chunk.resize(static_cast<std::size_t>(written));
    return chunk;
  }

  bool decompress(std::string_view chunk, std::size_t limit, std::string& bytes) override {
    const std::size_t before = bytes.size();
    // The result is appended: with 10 bytes present, a limit of 100 and 30 unpacked, the string
    // grows to 110 and is cut to 40.
    bytes.resize(before + limit);
    const int written = LZ4_decompress_safe(chunk.data(), bytes.data() + before, static_cast<int>(chunk.size()),
                                            static_cast<int>(limit));
    // LZ4 reports failure as a negative number. Counting that as 0 restores the earlier content.
    bytes.resize(before + static_cast<std::size_t>(std::max(written, 0)));
    return written >= 0;
  }
};

}  // namespace

std::unique_ptr<platform::Compressor> makeCompressor() { return std::make_unique<Lz4Compressor>(); }

}  // namespace kx::host
