#pragma once

#include "base/loop.hpp"

#include <cstdio>
#include <limits>

/// One interface to the bytes of a file and of a text in memory. Using a stream that isn't open raises an error.
namespace kx::stream {

class CStream : public Class<CStream> {
 public:
  static constexpr std::int64_t kWhole = std::numeric_limits<std::int64_t>::max();

  virtual bool canRead() const;
  virtual bool canWrite() const;
  virtual bool isValid() const;
  virtual std::int64_t length() const;
  virtual std::int64_t position() const;
  /// Up to so many bytes; nothing at the end.
  virtual std::optional<std::string> read(std::int64_t len);
  /// Writes so many bytes of the buffer, as far as it holds them. False where not all of them have arrived.
  virtual bool write(std::string_view buf, std::int64_t len = kWhole);
  /// The new position, or nothing when the stream can't go there. The origins are those of the stream's kind.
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
  /// As it was when the file was opened.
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
  /// Reads as true while it is open. An open file belongs to one stream and can't be copied.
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
/// position, writing doesn't. From a position outside the text, the nearest place in it is read and written.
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
  /// Overwrites what follows the position, and makes the text longer where the buffer runs past its end.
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
