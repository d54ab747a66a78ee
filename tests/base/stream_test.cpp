#include "base/stream.hpp"

#include "support/test_folder.hpp"
#include "support/test_layer.hpp"

#include <gtest/gtest.h>

namespace kx::stream {
namespace {

constexpr std::int64_t kHuge = CStream::kWhole;

struct Stream : testing::Test {
  test::TestLayer layer;
  const test::TestFolder folder;
  const std::string fileName = folder / "file";
};

TEST_F(Stream, TextIsReadAndOverwrittenInPlace) {
  CStringStream text("abcdef");
  EXPECT_EQ(text.seek(1), 2);
  EXPECT_TRUE(text.write("XY"));
  EXPECT_TRUE(text.write("ZYX", 1));
  EXPECT_EQ(text.position(), 2);
  EXPECT_EQ(text.read(2), "ZY");
  EXPECT_EQ(text.seek(5, "begin"), 5);
  EXPECT_EQ(text.read(4), "ef");
  EXPECT_EQ(text.position(), 7);
  EXPECT_FALSE(text.read(4));
  text.write("gh");
  EXPECT_EQ(text.length(), 8);
  EXPECT_EQ(text.seek(0, "end"), 8);
  EXPECT_EQ(text.read(kHuge), "h");

  EXPECT_FALSE(text.seek(1, "set"));
  EXPECT_TRUE(layer.logged("Unknown origin: set"));
  EXPECT_EQ(text.position(), 9);
}

TEST_F(Stream, TextAcceptsAnyPosition) {
  CStringStream text("abc");
  EXPECT_EQ(text.seek(-5, "begin"), -5);
  EXPECT_FALSE(text.read(-1));
  EXPECT_EQ(text.read(1), "a");
  EXPECT_EQ(text.seek(kHuge, "begin"), kHuge);
  EXPECT_FALSE(text.seek(kHuge));
  EXPECT_FALSE(text.read(1));
  EXPECT_TRUE(text.write("d"));
  EXPECT_TRUE(text.write("x", -1));
  EXPECT_EQ(text.length(), 4);
}

TEST_F(Stream, FileKeepsWhatIsWritten) {
  CFileStream file;
  ASSERT_TRUE(file.open(fileName, "wb"));
  EXPECT_TRUE(file.canWrite() && !file.canRead());
  EXPECT_TRUE(file.write("abcdef", 4));
  EXPECT_TRUE(file.write("ef", kHuge));
  EXPECT_THROW(file.read(1), Error);

  ASSERT_TRUE(file.open(fileName));  // closes it first
  EXPECT_TRUE(file.canRead() && !file.canWrite());
  EXPECT_EQ(file.length(), 6);
  EXPECT_EQ(file.read(2), "ab");
  EXPECT_EQ(file.seek(1), 3);
  EXPECT_EQ(file.read(kHuge), "def");
  EXPECT_FALSE(file.read(1));
  EXPECT_FALSE(file.seek(-1, "set"));
  EXPECT_FALSE(file.seek(0, "begin"));
  EXPECT_THROW(file.write("x"), Error);

  ASSERT_TRUE(file.open(fileName, "r+b"));
  EXPECT_EQ(file.read(2), "ab");
  EXPECT_TRUE(file.write("XY"));
  EXPECT_EQ(file.read(9), "ef");
}

TEST_F(Stream, AFolderCanNotBeOpened) { EXPECT_FALSE(CFileStream().open("/tmp")); }

TEST_F(Stream, AWriteFailsIfTheDiskIsFull) {
  CFileStream full;
  ASSERT_TRUE(full.open("/dev/full", "wb"));
  EXPECT_FALSE(full.write("lost"));
  EXPECT_FALSE(full.write(std::string(100'000, 'x')));

  CFileStream file;
  ASSERT_TRUE(file.open(fileName, "wb"));
  EXPECT_TRUE(file.write("kept"));
  EXPECT_EQ(CFileStream(fileName).read(kHuge), "kept");
}

TEST_F(Stream, ClosedStreamsThrow) {
  CFileStream file(fileName + "/none");
  EXPECT_TRUE(layer.logged("Can't open file: " + fileName + "/none"));
  CStringStream text("abc");
  text.close();
  CFileStream closed;
  closed.open(fileName, "wb");
  closed.close();
  for (CStream* stream : std::initializer_list<CStream*>{&file, &text, &closed}) {
    EXPECT_FALSE(stream->isValid());
    EXPECT_THROW(stream->length(), Error);
    EXPECT_THROW(stream->read(1), Error);
    EXPECT_THROW(stream->write("x"), Error);
    EXPECT_THROW(stream->seek(), Error);
    EXPECT_THROW(stream->close(), Error);
  }
}

TEST_F(Stream, OnlyClosedFilesAreCopied) {
  const auto file = std::make_shared<CFileStream>();
  EXPECT_FALSE(std::dynamic_pointer_cast<CFileStream>(file->clone())->isValid());
  file->open(fileName, "wb");
  EXPECT_THROW(file->clone(), Error);
  const auto text = std::make_shared<CStringStream>("abc");
  EXPECT_EQ(std::dynamic_pointer_cast<CStringStream>(text->clone())->read(3), "abc");
}

TEST_F(Stream, BaseOnlyLogs) {
  CStream stream;
  EXPECT_FALSE(stream.read(1));
  EXPECT_FALSE(stream.isValid());
  EXPECT_EQ(layer.count("Notimplemented"), 2);
}

}  // namespace
}  // namespace kx::stream
