/*
 * Reads and writes bytes either through a C file handle or in a string in memory, behind one
 * interface whose base versions log an error and return a failure value. `open` has to come first:
 * it sets the handle or buffer that `isValid` tests, and `close` goes through `initialize` back to
 * the unopened state. The C library keeps the position in a file, while the string stream keeps
 * its own and turns it into an offset in the text only on access.
 */
#include "base/stream.hpp"

#include "base/log.hpp"

#include <algorithm>
#include <filesystem>

namespace kx::stream {

static void notImplemented() { log::error(tr("Notimplemented")); }

bool CStream::canRead() const { return notImplemented(), false; }
bool CStream::canWrite() const { return notImplemented(), false; }
bool CStream::isValid() const { return notImplemented(), false; }
std::int64_t CStream::length() const { return notImplemented(), 0; }
std::int64_t CStream::position() const { return notImplemented(), 0; }
std::optional<std::string> CStream::read(std::int64_t) { return notImplemented(), std::nullopt; }
bool CStream::write(std::string_view, std::int64_t) { return notImplemented(), false; }
std::optional<std::int64_t> CStream::seek(std::int64_t, std::string_view) { return notImplemented(), std::nullopt; }
void CStream::close() { notImplemented(); }

static void requireOpen(const CStream& stream) {
  if (!stream.isValid()) throw Error("the stream isn't open");
}

// A negative `len` becomes 0, because the cast alone would turn -1 into a huge size and select the
// whole buffer. `substr` cuts a `len` beyond the end, so `kWhole` selects everything. The result
// is a view into `buf`.
static std::string_view firstBytes(std::string_view buf, std::int64_t len) {
  return buf.substr(0, static_cast<std::size_t>(std::max<std::int64_t>(len, 0)));
}

static std::optional<std::int64_t> unknownOrigin(std::string_view origin) {
  log::error(tr("Unknown origin: %s", origin));
  return {};
}

CFileStream::File CFileStream::File::fromValue(const Value& value) {
  if (value.isTrue()) throw Error(": an open file can't be copied");
  return {};
}

CFileStream::CFileStream(const std::string& fileName) { open(fileName); }

void CFileStream::initialize() {
  mFp.reset();
  mMode.clear();
  mLength = 0;
}

// Gives up the previous file first, so after a failure the stream is closed and not still on the
// old file.
bool CFileStream::open(const std::string& fileName, const std::string& mode) {
  initialize();
  std::error_code unknown;
  // On Linux, `fopen` can open a directory for reading, and only later calls fail. With an error
  // code, the test doesn't throw.
  if (!std::filesystem::is_directory(fileName, unknown)) mFp.reset(std::fopen(fileName.c_str(), mode.c_str()));
  if (mFp == nullptr) {
    log::error(tr("Can't open file: %s", fileName));
    return false;
  }
  // Unbuffered, so that `write` can report errors and `close` has nothing left to write.
  if (mode.find_first_of("wa+") != std::string::npos) std::setvbuf(mFp.get(), nullptr, _IONBF, 0);
  // The length is the offset of the end; -1, for a file that can't be positioned, becomes 0.
  fseeko(mFp.get(), 0, SEEK_END);
  mLength = std::max<std::int64_t>(ftello(mFp.get()), 0);
  std::rewind(mFp.get());
  mMode = mode;
  return true;
}

bool CFileStream::canRead() const {
  requireOpen(*this);
  return mMode.find('r') != std::string::npos;
}

bool CFileStream::canWrite() const {
  requireOpen(*this);
  return mMode.find_first_of("w+") != std::string::npos;
}

bool CFileStream::isValid() const { return mFp != nullptr; }

std::int64_t CFileStream::length() const {
  requireOpen(*this);
  return mLength;
}

std::int64_t CFileStream::position() const {
  requireOpen(*this);
  return ftello(mFp.get());
}

/// A file that is open for reading and writing must be repositioned between the two.
static void changeDirection(std::FILE* file, const std::string& mode) {
  if (mode.find('+') != std::string::npos) fseeko(file, 0, SEEK_CUR);
}

std::optional<std::string> CFileStream::read(std::int64_t len) {
  if (!isValid() || !canRead()) throw Error(tr("Do not read a invalid or write-only stream"));
  changeDirection(mFp.get(), mMode);
  // Grows the result in blocks, so that a large `len` such as `kWhole` doesn't reserve that much
  // memory at once. For 100000 bytes the first block takes 65536 and leaves 34464; the second
  // makes `len` negative, which ends the loop.
  constexpr std::int64_t kChunk = 1 << 16;
  std::string bytes;
  while (len > 0) {
    const std::size_t had = bytes.size();
    const auto wanted = static_cast<std::size_t>(std::min(len, kChunk));
    bytes.resize(had + wanted);
    const std::size_t got = std::fread(bytes.data() + had, 1, wanted, mFp.get());
    bytes.resize(had + got);
    len = got < wanted ? 0 : len - kChunk;
  }
  if (bytes.empty()) return {};
  return bytes;
}

bool CFileStream::write(std::string_view buf, std::int64_t len) {
  if (!isValid() || !canWrite()) throw Error(tr("Do not write a invalid or read-only stream"));
  changeDirection(mFp.get(), mMode);
  const std::string_view bytes = firstBytes(buf, len);
  return std::fwrite(bytes.data(), 1, bytes.size(), mFp.get()) == bytes.size();
}

std::optional<std::int64_t> CFileStream::seek(std::int64_t offset, std::string_view origin) {
  requireOpen(*this);
  const int from = origin == "set" ? SEEK_SET : origin == "cur" ? SEEK_CUR : origin == "end" ? SEEK_END : -1;
  if (from == -1) return unknownOrigin(origin);
  if (fseeko(mFp.get(), offset, from) != 0) return {};
  return position();
}

void CFileStream::close() {
  requireOpen(*this);
  initialize();
}

CStringStream::CStringStream(std::string stringBuffer) { open(std::move(stringBuffer)); }

void CStringStream::initialize() {
  mBuffer.reset();
  mPos = 0;
}

bool CStringStream::open(std::string stringBuffer) {
  mBuffer = std::move(stringBuffer);
  mPos = 1;
  return true;
}

bool CStringStream::canRead() const {
  requireOpen(*this);
  return true;
}

bool CStringStream::canWrite() const {
  requireOpen(*this);
  return true;
}

bool CStringStream::isValid() const { return mBuffer.has_value(); }

std::int64_t CStringStream::length() const {
  requireOpen(*this);
  return static_cast<std::int64_t>(mBuffer->size());
}

std::int64_t CStringStream::position() const {
  requireOpen(*this);
  return mPos;
}

/// The nearest valid offset in the text, from 0.
std::size_t CStringStream::place() const {
  // With 5 bytes of text, positions -3 and 1 both give offset 0, and 6 and 99 give 5, the end. A
  // larger offset would make `substr` and `replace` throw.
  return static_cast<std::size_t>(std::clamp<std::int64_t>(mPos, 1, length() + 1) - 1);
}

std::optional<std::string> CStringStream::read(std::int64_t len) {
  if (!isValid()) throw Error("Do not read a invalid or write-only stream");
  const std::string_view bytes = firstBytes(std::string_view(*mBuffer).substr(place()), len);
  if (bytes.empty()) return {};
  // Counts from the clamped place, as `mPos` may lie outside the text. Reading 3 bytes of "abcde"
  // at position 2 moves it to 1 + 1 + 3 = 5.
  mPos = static_cast<std::int64_t>(place() + 1 + bytes.size());
  return std::string(bytes);
}

bool CStringStream::write(std::string_view buf, std::int64_t len) {
  if (!isValid()) throw Error("Do not write a invalid or read-only stream");
  const std::string_view bytes = firstBytes(buf, len);
  // Replaces no more than what is left of the text, so "XY" at position 3 of "abc" gives "abXY".
  mBuffer->replace(place(), bytes.size(), bytes);
  return true;
}

std::optional<std::int64_t> CStringStream::seek(std::int64_t offset, std::string_view origin) {
  requireOpen(*this);
  if (origin != "begin" && origin != "cur" && origin != "end") return unknownOrigin(origin);
  // The target isn't clamped here, as `place` does that on access. Offset 1 from "end" is the
  // position behind the last byte, where `write` appends.
  const std::int64_t from = origin == "begin" ? 0 : origin == "cur" ? mPos : length();
  std::int64_t target = 0;
  if (__builtin_add_overflow(from, offset, &target)) return {};
  return mPos = target;
}

void CStringStream::close() {
  requireOpen(*this);
  initialize();
}

}  // namespace kx::stream
