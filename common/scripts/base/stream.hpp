#pragma once

#include "base/loop.hpp"

#include <cstdio>
#include <limits>

/// Streams of bytes, in files or in memory. Using a stream that isn't open throws.
namespace kx::stream {

class CStream : public Class<CStream> {
 public:
  static constexpr std::int64_t kWhole = std::numeric_limits<std::int64_t>::max();

  virtual bool canRead() const;
  virtual bool canWrite() const;
  virtual bool isValid() const;
  virtual std::int64_t length() const;
  virtual std::int64_t position() const;
  /// Reads up to `len` bytes; nothing at the end.
  virtual std::optional<std::string> read(std::int64_t len);
  /// Writes up to `len` bytes of the buffer. False if not all of them could be written.
  virtual bool write(std::string_view buf, std::int64_t len = kWhole);
  /// Returns the new position, or nothing if the stream can't go there. The valid origins depend on the type of stream.
  virtual std::optional<std::int64_t> seek(std::int64_t offset = 0, std::string_view origin = "cur");
  virtual void close();
};

/// Positions count from 0; the origins are "set", "cur" and "end".
class CFileStream : public Class<CFileStream, CStream> {
 public:
  CFileStream() = default;
  explicit CFileStream(const std::string& fileName);

  void initialize();
  bool open(const std::string& fileName, const std::string& mode = "rb");

  bool canRead() const override;
  bool canWrite() const override;
  bool isValid() const override;
  /// The length at the time of opening.
  std::int64_t length() const override;
  std::int64_t position() const override;
  std::optional<std::string> read(std::int64_t len) override;
  bool write(std::string_view buf, std::int64_t len = kWhole) override;
  std::optional<std::int64_t> seek(std::int64_t offset = 0, std::string_view origin = "cur") override;
  void close() override;

 private:
  struct Close {
    void operator()(std::FILE* file) const { std::fclose(file); }
  };
  /// Converts to true while it is open. An open file can't be copied.
  struct File : std::unique_ptr<std::FILE, Close> {
    using unique_ptr::unique_ptr;
    Value toValue() const { return *this != nullptr; }
    static File fromValue(const Value& value);
  };

  File mFp;
  std::string mMode;
  std::int64_t mLength = 0;
  KX_FIELDS(CFileStream, mFp, mMode, mLength)
};

/// Positions count from 1; the origins are "begin", "cur" and "end", which is the last byte. Reading moves the
/// position, writing doesn't. A position outside the text is clamped on access.
class CStringStream : public Class<CStringStream, CStream> {
 public:
  CStringStream() = default;
  explicit CStringStream(std::string stringBuffer);

  void initialize();
  bool open(std::string stringBuffer);

  bool canRead() const override;
  bool canWrite() const override;
  bool isValid() const override;
  std::int64_t length() const override;
  std::int64_t position() const override;
  std::optional<std::string> read(std::int64_t len) override;
  /// Overwrites the text at the position, and extends it if necessary.
  bool write(std::string_view buf, std::int64_t len = kWhole) override;
  std::optional<std::int64_t> seek(std::int64_t offset = 0, std::string_view origin = "cur") override;
  void close() override;

 private:
  std::size_t place() const;

  std::optional<std::string> mBuffer;
  std::int64_t mPos = 0;
  KX_FIELDS(CStringStream, mBuffer, mPos)
};

}  // namespace kx::stream
