/*
 * Flips every bit of the bytes to be stored, and reads records of the older form.
 */
#include "host/services.hpp"

#include "base/error.hpp"
#include "base/json.hpp"

namespace kx::host {

namespace {

/// Stored bytes are inverted. Records used to be stored as JSON.
class InvertedStorage : public platform::Storage {
 public:
  std::string encodeBits(std::string_view bytes) override {
    std::string inverted(bytes);
    // `~` works on an int, hence the cast back: 0x41 becomes 0xbe, and a second pass restores
    // 0x41.
    for (char& byte : inverted) byte = static_cast<char>(~byte);
    return inverted;
  }
  std::string decodeBits(std::string_view bytes) override { return encodeBits(bytes); }

  std::optional<Value> unpackOld(std::string_view bytes) override {
    try {
      return json::parse(bytes);
    } catch (const Error&) {
      // Bytes that aren't JSON give no value instead of an error.
      return {};
    }
  }
};

}  // namespace

std::unique_ptr<platform::Storage> makeStorage() { return std::make_unique<InvertedStorage>(); }

}  // namespace kx::host
