#include "updates/firmware/SwdlFileParser.h"

#include "testing/Fuzz.h"
#include "testing/Printers.h"
#include "updates/firmware/SwdlSteps.h"
#include "updates/firmware/tests/SwdlSample.h"

namespace Kavrel::Orvo {
namespace {

int ErrorOf(QByteArray const& xml) try {
  SwdlFileParser::Parse(xml);
  return 0;
} catch (SwdlError const& error) {
  return error.ErrorCode;
}

TEST(SwdlFileParserTest, ReadsImagesMetadataAndSummary) {
  SwdlSample const radio{.Id = "7", .Version = "9", .Type = "radio", .Address = 0x4000, .Length = 10}, node;
  QByteArray xml = SwdlXml({radio, node, radio});
  xml.replace("</application>\n<app", "</application>\n<!-- next -->\n<app").replace("\"4096\"", "\"0X 1000 \"");
  SwdlFile const file = SwdlFileParser::Parse(xml);

  EXPECT_EQ(file.Product, "Detector");
  EXPECT_EQ(file.FwId, "05-0012");
  EXPECT_EQ(file.FwVersion, "3.1.0");
  EXPECT_EQ(file.FwLength, 10 + 1300 + 10 + 3 * 256);
  ASSERT_EQ(file.Applications.size(), 3U);
  EXPECT_EQ(file.Applications[0].Id, "00-0000");
  SwdlApplication const& application = file.Applications[1];
  EXPECT_EQ(application.Metadata, node.Metadata());
  EXPECT_EQ(application.Metadata.first(20), QByteArray::fromHex("0100 0102 00100000 00000080 14050000 00000080"));
  ASSERT_EQ(application.Sectors.size(), 3U);
  EXPECT_EQ(application.Sectors[2].Address, 0x1400U);
  EXPECT_EQ(application.Sectors[2].Data, node.Image().sliced(1024));
}

TEST(SwdlFileParserTest, RefusesTheWholeFileForOneFault) {
  struct {
    QByteArray Old, New;
    int Code;
  } const cases[] = {
      {"<swdlfile>", "<?xml version=\"1.0\"?><swdlfile>", -1},
      {"swdlfile", "swdlfiles", -1},
      {"</data>", "", -3},
      {"external", "cpuflash", -12},
      {"<date>2026</date>", "", -13},
      {"sectors=\"3\"", "sectors=\"4\"", -21},
      {"sectors=\"3\"", "sectors=\"2\"", -21},
      {"</sector>\n</data>", "A</sector>\n</data>", -21},
      {"</sector>\n</data>", "GG</sector>\n</data>", -21},
      {"0x200", "0x100", -21},
      {"\"4096\"", "\"0xFFFFFF00\"", -21},
      {"\"4096\"", "\"-4096\"", -31},
      {"0x80000000", "0x180000000", -31},
      {"</checksum>", "x</checksum>", -31},
      {"cpuram", "rom", -51},
      {"Main", QByteArray(207, 'n'), 0},  // the texts end at byte 256
      {"Main", QByteArray(208, 'n'), -42},
      {"Main", QByteArray(300, 'n'), -61},
  };
  for (auto const& [before, after, code] : cases) {
    EXPECT_EQ(ErrorOf(SwdlXml({SwdlSample()}).replace(before, after)), code) << after.toStdString();
  }
  EXPECT_EQ(ErrorOf(SwdlXml({})), -1);
  EXPECT_EQ(ErrorOf(SwdlXml({{.Length = 0}})), -13);
  EXPECT_EQ(ErrorOf("<swdlfile>" + QByteArray("<a>").repeated(100'000)), -1);
  QByteArray manyAttributes = "<swdlfile";
  for (int i = 0; i < 300'000; ++i) manyAttributes += " a" + QByteArray::number(i) + "=''";
  EXPECT_NE(ErrorOf(manyAttributes + "/>"), 0);  // at once, not after minutes

  QByteArray const whole = SwdlXml({{.Length = 3}, {.Length = 5}}).trimmed();
  for (qsizetype size = 0; size < whole.size(); ++size) EXPECT_NE(ErrorOf(whole.first(size)), 0) << size;
}

FUZZ(SwdlFileContent) {
  if (ErrorOf(bytes.toByteArray()) != 0) return;
  SwdlFile const file = SwdlFileParser::Parse(bytes.toByteArray());
  qint64 stored = 0;
  for (auto const& step : StoreSteps(file, 4096, 128)) stored += step.Length;
  if (stored < file.FwLength) std::abort();
}

}  // namespace
}  // namespace Kavrel::Orvo
