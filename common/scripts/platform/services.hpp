#pragma once

#include "base/value.hpp"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

/// What the layer needs from its hosts. A host implements what it has and passes it to `kx::Layer` as `kx::Services`.
namespace kx::platform {

class Logger {
 public:
  enum class Level { Info, Warning, Error, Must };

  virtual ~Logger() = default;
  virtual void log(Level level, std::string_view channel, std::string_view text) = 0;
  /// The current call stack, one line per caller.
  virtual std::string callStack() = 0;
};

/// A catalogue of displayed texts, keyed by their source text.
class Catalogue {
 public:
  virtual ~Catalogue() = default;
  virtual void parse(const std::string& fileName) = 0;
  /// The text's translation, or the text itself.
  virtual std::string tr(std::string_view text) = 0;
  virtual void shutdown() = 0;
};

/// A record or a class that both ends already have; it is encoded as its index in `References`.
using Reference = std::variant<RecordRef, const ClassInfo*>;
using References = std::vector<Reference>;

/// Encodes values as bytes and back. Shared records stay shared, and cycles are allowed.
class Serialiser {
 public:
  virtual ~Serialiser() = default;
  virtual std::string encode(const Value& value, const References& references = {}) = 0;
  /// Nothing if the bytes can't be decoded.
  virtual std::optional<Value> decode(std::string_view bytes, const References& references = {}) = 0;
  /// For messages, whose bytes are untrusted: the value is a tree of plain records. A shared record is written out each
  /// time; a cycle or a number that isn't finite throws. `into` is overwritten.
  virtual void encodeMessage(const Value& value, std::string& into) = 0;
  virtual std::optional<Value> decodeMessage(std::string_view bytes) = 0;
  /// Whether the bytes are an encoding of this serialiser.
  virtual bool check(std::string_view bytes) = 0;
};

/// Compresses the chunks of large messages.
class Compressor {
 public:
  virtual ~Compressor() = default;
  /// The maximum compressed size of `size` bytes.
  virtual std::size_t bound(std::size_t size) = 0;
  virtual std::string compress(std::string_view bytes) = 0;
  /// Appends to `bytes`. False, with nothing appended, if the chunk is invalid or decompresses to more than `limit`.
  virtual bool decompress(std::string_view chunk, std::size_t limit, std::string& bytes) = 0;
};

/// The formats in which a host stores packed records.
class Storage {
 public:
  virtual ~Storage() = default;
  /// A reversible byte transform; `decodeBits` is its inverse.
  virtual std::string encodeBits(std::string_view bytes) = 0;
  virtual std::string decodeBits(std::string_view bytes) = 0;
  /// Reads the storage format that preceded the serialiser's.
  virtual std::optional<Value> unpackOld(std::string_view bytes) = 0;
};

/// The main loop's current tick, the machine's time and the server's.
class Clock {
 public:
  virtual ~Clock() = default;
  /// Milliseconds; nothing if the host has no main loop.
  virtual std::optional<double> nowTick() = 0;
  /// Seconds since the epoch, by the clock of this machine.
  virtual double machineTime() = 0;
  /// Seconds since the epoch.
  virtual double serverTime() = 0;
};

/// Runs a command, such as `reload()`, in every thread that runs the layer.
class CommandRunner {
 public:
  virtual ~CommandRunner() = default;
  virtual void allThreadDo(std::string_view text) = 0;
};

class Files {
 public:
  virtual ~Files() = default;
  struct Attributes {
    std::int64_t modification = 0;
    friend bool operator==(const Attributes&, const Attributes&) = default;
  };
  /// Nothing if there is no such file.
  virtual std::optional<Attributes> attributes(const std::string& fileName) = 0;
  /// The rows of a GBK-encoded CSV file whose first line names the columns; nothing if it can't be read.
  virtual std::optional<std::vector<std::vector<std::string>>> csv(const std::string& fileName) = 0;
};

/// Where a web service listens.
struct WebAddress {
  std::string ip;
  int port = 0;
};

}  // namespace kx::platform
