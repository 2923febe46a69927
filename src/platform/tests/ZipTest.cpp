/*
 * Writes small archives into a temporary folder and reads them back through ZipReader, both from a
 * file and from bytes in memory. Further tests cover refused input, entries that would land
 * outside the target folder, and torn or altered archives, with FileError as the expected failure.
 * PathBelow, which joins a folder and an entry name, is tested on its own at the end.
 */
#include "platform/Zip.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

namespace Kavrel::Orvo {
namespace {

class ZipTest : public testing::Test {
 protected:
  QString Path(QString const& name) const { return m_Folder.filePath(name); }

  // data.xml (compressible), Media/photo.jpg (from a file), empty.txt
  void WriteSample() {
    WriteFileSafely(Path("photo.jpg"), m_Photo);
    ZipWriter writer;
    writer.Add("data.xml", m_Data, "Values");
    writer.AddFile("Media/photo.jpg", Path("photo.jpg"));
    writer.Add("empty.txt", {});
    writer.Write(Path("sample.zip"));
  }

  // Each test gets its own fixture and so its own folder, which is removed with it. Tests can
  // therefore reuse file names.
  QTemporaryDir m_Folder;
  // 100,003 bytes, nearly all equal, so that a compressed size below 1000 proves that compression
  // took place.
  QByteArray const m_Data = QByteArray(100'000, 'x') + "end";
  QByteArray const m_Photo = "\xff\xd8 a photo";
};

TEST_F(ZipTest, KeepsOrderCommentsAndContent) {
  WriteSample();
  // The second round extracts into the same folder as the first, so existing files must be
  // overwritten without an error.
  for (ZipReader const& reader : {ZipReader(Path("sample.zip")), ZipReader(ReadFile(Path("sample.zip"), 10'000))}) {
    ASSERT_EQ(reader.Entries().size(), 3);
    EXPECT_EQ(reader.Entries()[0].Name, "data.xml");
    EXPECT_EQ(reader.Entries()[0].Comment, "Values");
    EXPECT_EQ(reader.Entries()[0].Size, m_Data.size());
    EXPECT_LT(reader.Entries()[0].CompressedSize, 1000);
    EXPECT_EQ(reader.Entries()[2].Name, "empty.txt");
    // The second argument is the largest size accepted: exactly the entry's size passes, one byte
    // less throws. A leading slash in the name is ignored.
    EXPECT_EQ(reader.Read(u"/data.xml", m_Data.size()), m_Data);
    EXPECT_THROW(reader.Read(u"data.xml", m_Data.size() - 1), FileError);
    EXPECT_THROW(reader.Read(u"meta.xml", 100), FileError);
    reader.ExtractAll(Path("out"));
    EXPECT_EQ(ReadFile(Path("out/Media/photo.jpg"), 100), m_Photo);
    EXPECT_EQ(QDir(Path("out")).entryList(QDir::Files), QStringList({"data.xml", "empty.txt"}));
  }
}

TEST_F(ZipTest, RefusesWhatCannotBeWritten) {
  ZipWriter writer;
  // An archive without entries is refused.
  EXPECT_THROW(writer.Write(Path("none.zip")), FileError);
  writer.Add("a", "1");
  EXPECT_THROW(writer.Add("a", "2"), FileError);
  // Adding a missing file does not fail yet; the error comes from Write.
  writer.AddFile("b", Path("missing.csv"));
  WriteFileSafely(Path("kept.zip"), "older");
  EXPECT_THROW(writer.Write(Path("kept.zip")), FileError);
  EXPECT_EQ(ReadFile(Path("kept.zip"), 100), "older");
  // Neither a partial archive nor a temporary file may remain beside the old one, which keeps its
  // content.
  EXPECT_EQ(QDir(m_Folder.path()).entryList(QDir::Files), QStringList("kept.zip"));
}

TEST_F(ZipTest, ExtractsNothingWhenAnEntryLeavesTheFolder) {
  ZipWriter writer;
  writer.Add("good.txt", "1");
  // From the folder out, this climbs to its parent. The good entry comes first on purpose: its
  // absence afterwards shows that names are checked before anything is written.
  writer.Add("a/../../bad.txt", "2");
  writer.Write(Path("evil.zip"));
  EXPECT_THROW(ZipReader(Path("evil.zip")).ExtractAll(Path("out")), FileError);
  EXPECT_FALSE(QFile::exists(Path("bad.txt")));
  EXPECT_FALSE(QFile::exists(Path("out/good.txt")));
}

TEST_F(ZipTest, DamagedArchiveIsAnError) {
  WriteSample();
  QByteArray const whole = ReadFile(Path("sample.zip"), 10'000);
  auto const readAll = [this](QByteArray const& content) {
    WriteFileSafely(Path("torn.zip"), content);
    ZipReader const reader(Path("torn.zip"));
    // Opening alone would miss damage inside an entry, so each one is read in full.
    for (auto const& entry : reader.Entries()) reader.Read(entry.Name, 1'000'000);
  };
  EXPECT_NO_THROW(readAll(whole));
  for (qsizetype const length : {qsizetype(0), qsizetype(10), whole.size() / 2, whole.size() - 1}) {
    EXPECT_THROW(readAll(whole.left(length)), FileError) << length;
  }
  QByteArray flipped = whole;
  // Changes one letter of the content and leaves the length and structure intact, so only a check
  // of the content can notice. It relies on the photo's text standing uncompressed in the archive.
  flipped[flipped.indexOf("a photo")] = 'A';
  EXPECT_THROW(readAll(flipped), FileError);
}

TEST(PathBelow, StaysInTheFolder) {
  struct Case {
    QString Name, Expected;
  } const cases[] = {
      {"a/b.txt", "/x/a/b.txt"}, {"/a", "/x/a"}, {"a/../b", "/x/b"}, {"..a", "/x/..a"}, {"a//b/", "/x/a/b"}};
  for (auto const& [name, expected] : cases) EXPECT_EQ(PathBelow("/x", name), expected);
  // The last name would resolve to /x/a, inside the folder, but is refused because it leaves the
  // folder on the way. By contrast, "..a" above is an ordinary name.
  for (QString const name : {"", "/", ".", "..", "../y", "a/../../y", "/../x/a"}) {
    EXPECT_THROW(PathBelow("/x", name), FileError) << name.toStdString();
  }
}

}  // namespace
}  // namespace Kavrel::Orvo
