#pragma once

#include "base/value.hpp"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

/// What the layer asks of its hosts. A host implements what it has and hands it to `kx::Layer` as `kx::Services`.
namespace kx::platform {

class Logger {
 public:
  enum class Level { Info, Warning, Error, Must };

  virtual ~Logger() = default;
  virtual void log(Level level, std::string_view channel, std::string_view text) = 0;
  /// Where the running code was called from, a line for each caller.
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

/// A record or a class that both ends of an encoding already hold; it is written as its place in a list.
using Reference = std::variant<RecordRef, const ClassInfo*>;
using References = std::vector<Reference>;

/// Turns values into bytes and back: shared records stay shared, and records may contain themselves.
class Serialiser {
 public:
  virtual ~Serialiser() = default;
  virtual std::string encode(const Value& value, const References& references = {}) = 0;
  /// Nothing for bytes that it can't read.
  virtual std::optional<Value> decode(std::string_view bytes, const References& references = {}) = 0;
  /// For messages, whose bytes may come from anybody: the value is a tree of plain records. What the sender shares is
  /// written out again; a record that contains itself, or a number that isn't finite, raises an error. `into` is
  /// overwritten.
  virtual void encodeMessage(const Value& value, std::string& into) = 0;
  virtual std::optional<Value> decodeMessage(std::string_view bytes) = 0;
  /// Whether the bytes are an encoding of this serialiser.
  virtual bool check(std::string_view bytes) = 0;
};

/// Compresses the chunks of large messages.
class Compressor {
 public:
  virtual ~Compressor() = default;
  /// The most bytes that `compress` makes of so many.
  virtual std::size_t bound(std::size_t size) = 0;
  virtual std::string compress(std::string_view bytes) = 0;
  /// Appends to `bytes`; false, with nothing appended, when the chunk isn't valid or holds more than `limit`.
  virtual bool decompress(std::string_view chunk, std::size_t limit, std::string& bytes) = 0;
};

/// The forms in which a host stores packed records.
class Storage {
 public:
  virtual ~Storage() = default;
  /// A byte transform that `decodeBits` reverses.
  virtual std::string encodeBits(std::string_view bytes) = 0;
  virtual std::string decodeBits(std::string_view bytes) = 0;
  /// Reads the stored form that preceded the serialiser's.
  virtual std::optional<Value> unpackOld(std::string_view bytes) = 0;
};

/// The main loop's current tick, the machine's time and the server's.
class Clock {
 public:
  virtual ~Clock() = default;
  /// Milliseconds; nothing where the host has no main loop.
  virtual std::optional<double> nowTick() = 0;
  /// Seconds since the epoch, by the clock of this machine.
  virtual double machineTime() = 0;
  /// Seconds since the epoch.
  virtual double serverTime() = 0;
};

/// Runs a command text, such as `reload()`, in every thread that runs the layer.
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
  /// Nothing when there is no such file.
  virtual std::optional<Attributes> attributes(const std::string& fileName) = 0;
  /// The rows of a GBK table whose first line names the columns; nothing when it can't be read.
  virtual std::optional<std::vector<std::vector<std::string>>> csv(const std::string& fileName) = 0;
};

/// Where a web service listens.
struct WebAddress {
  std::string ip;
  int port = 0;
};

}  // namespace kx::platform
