#include <gmock/gmock.h>

#include <QRegularExpression>
#include <QTemporaryDir>
#include <ranges>

#include "AlignmentSample.h"
#include "platform/Zip.h"
#include "reports/engine/PageLayout.h"
#include "reports/engine/ReportError.h"
#include "reports/engine/pdf/PdfExport.h"

namespace Kavrel::Orvo {
namespace {

std::vector<std::string> Lines(QString const& text) {
  std::vector<std::string> lines;
  for (QString const& line : text.split('\n', Qt::SkipEmptyParts)) lines.push_back(line.toStdString());
  return lines;
}

// The dark pixels in a part of a picture.
int Ink(QString const& path, QRect const& area) {
  QImage const part = QImage(path).copy(area);
  int ink = 0;
  for (int y = 0; y < part.height(); ++y)
    for (int x = 0; x < part.width(); ++x) ink += qGray(part.pixel(x, y)) < 100;
  return ink;
}

// Reports over the templates of make_templates.py, looked at with other programs.
class FilledReportTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    s_Folder = std::make_unique<QTemporaryDir>();
    ASSERT_EQ(RunScript("make_templates.py", {s_Folder->path()}), "");
  }
  static void TearDownTestSuite() { s_Folder.reset(); }
  static QString Path(QString const& name) { return s_Folder->filePath(name); }

  static inline std::unique_ptr<QTemporaryDir> s_Folder;
  ReportFontCollection const& m_Fonts = ReportFontCollection::OfTheSystem();
};

TEST_F(FilledReportTest, ReadsBackCellByCell) {
  AlignmentSample(s_Folder->path()).Fill(m_Fonts).Save(Path("report.xlsx"));
  QString const expected = ReadFile(TestData("alignment_cells.txt"), 1 << 20);
  EXPECT_THAT(Lines(RunScript("read_workbook.py", {Path("report.xlsx")})), testing::ElementsAreArray(Lines(expected)));
}

// What was written can be read again: formats, merged cells, pictures and the page are the same.
TEST_F(FilledReportTest, SurvivesARoundTrip) {
  Workbook const report = AlignmentSample(s_Folder->path()).Fill(m_Fonts);
  report.Save(Path("report.xlsx"));
  Workbook const again = Workbook::Load(ReadFile(Path("report.xlsx"), 1 << 24), "report.xlsx");
  again.Save(Path("again.xlsx"));
  EXPECT_EQ(Lines(RunScript("read_workbook.py", {Path("report.xlsx")})).size(),
            Lines(RunScript("read_workbook.py", {Path("again.xlsx")})).size());
  Worksheet const &before = report.Sheets.front(), &after = again.Sheets.front();
  ASSERT_EQ(after.Rows.size(), before.Rows.size());
  EXPECT_EQ(after.ColumnWidths, before.ColumnWidths);
  EXPECT_EQ(after.Page.FooterText, before.Page.FooterText);
  for (std::size_t row = 0; row < before.Rows.size(); ++row) {
    EXPECT_NEAR(after.Rows[row].Height, before.Rows[row].Height, 0.01);
    for (std::size_t column = 0; column < before.Rows[row].Cells.size(); ++column) {
      Cell const &a = before.Rows[row].Cells[column], &b = after.Rows[row].Cells[column];
      EXPECT_EQ(report.FormatOf(a), again.FormatOf(b)) << CellName(int(row), int(column)).toStdString();
    }
  }
}

TEST_F(FilledReportTest, BecomesAPdf) {
  AlignmentSample sample(s_Folder->path());
  sample.MeasurementCount = 60;
  SaveAsPdf(sample.Fill(m_Fonts), m_Fonts, Path("report.pdf"));
  auto const textOfPage = [&](int page) {
    QString const number = QString::number(page);
    return OutputOf("pdftotext", {"-layout", "-f", number, "-l", number, Path("report.pdf"), "-"})
        .simplified()
        .toStdString();
  };
  using testing::AllOf, testing::HasSubstr, testing::StartsWith, testing::EndsWith, testing::Not;
  EXPECT_THAT(textOfPage(1), AllOf(StartsWith("Title =Pump <7> & motor"), HasSubstr("Stahlwerk Süd · Zażółć · Насос"),
                                   HasSubstr("Vertical 0.04 −0.12"), EndsWith("=Pump <7> & motor Page 1 / 4")));
  EXPECT_THAT(textOfPage(2), AllOf(StartsWith("Measurements No. Use V1"), HasSubstr("1 ✓ 0.04")));
  EXPECT_THAT(textOfPage(3), AllOf(StartsWith("No. Use V1"), HasSubstr("60 0.04")));
  EXPECT_THAT(textOfPage(4), AllOf(StartsWith("Photos 1 · /media"), Not(HasSubstr("V1")), EndsWith("Page 4 / 4")));

  EXPECT_THAT(OutputOf("pdfinfo", {Path("report.pdf")}).simplified().toStdString(),
              AllOf(StartsWith("Title: Pump 7 Keywords: Horizontal Shaft Alignment Author: Ada & Co Creator: Orvo"),
                    HasSubstr("Pages: 4")));
  for (std::string const& font : Lines(OutputOf("pdffonts", {Path("report.pdf")})) | std::views::drop(2))
    EXPECT_THAT(font, HasSubstr("yes yes yes"));  // embedded, a subset, with its characters

  // Photos are in it byte for byte.
  EXPECT_EQ(OutputOf("pdfimages", {"-all", "-f", "4", Path("report.pdf"), Path("photo")}).toStdString(), "");
  EXPECT_EQ(ReadFile(Path("photo-000.jpg"), 1 << 20), AlignmentSample::Photo(1).Encode());

  // The glyphs are drawn: the title's area has dark pixels.
  EXPECT_EQ(OutputOf("pdftoppm", {"-r", "72", "-l", "1", "-singlefile", "-png", Path("report.pdf"), Path("page")})
                .toStdString(),
            "");
  EXPECT_GT(Ink(Path("page.png"), {40, 50, 60, 30}), 50);
}

// A text that is too long for one row of a spreadsheet is written into several rows.
TEST_F(FilledReportTest, LongTextsHaveEvenLines) {
  AlignmentSample sample(s_Folder->path());
  sample.Notes = QString("shim\n").repeated(70);
  SaveAsPdf(sample.Fill(m_Fonts), m_Fonts, Path("long.pdf"));
  QString const words = OutputOf("pdftotext", {"-bbox", "-f", "2", "-l", "2", Path("long.pdf"), "-"});
  static QRegularExpression const top("yMin=\"([0-9.]+)\"[^>]*>shim<");
  std::vector<double> tops;
  for (auto const& match : top.globalMatch(words)) tops.push_back(match.captured(1).toDouble());
  ASSERT_GT(tops.size(), 50u);
  for (std::size_t i = 2; i < tops.size(); ++i) EXPECT_NEAR(tops[i] - tops[i - 1], tops[1] - tops[0], 0.5) << i;
}

// Their letters change with their neighbours; readers still find the text.
TEST_F(FilledReportTest, SetsNamesInAnyScript) {
  QStringList const names = {"محمد الأحمدي", "राजेश कुमार क्षत्रिय", "สมชาย ใจดี",
                             "ปั๊มน้ำ ฝ่ายไฟฟ้า", "张伟 水泵",        "김민준 펌프"};
  Workbook workbook;
  Worksheet& sheet = workbook.Sheets.emplace_back();
  sheet.ColumnWidths = {400};
  for (QString const& name : names) sheet.Rows.emplace_back().Cells.push_back({name});
  SaveAsPdf(workbook, m_Fonts, Path("names.pdf"));
  static QRegularExpression const marks("[\\x{202a}-\\x{202e}]");  // of the direction
  QStringList found = OutputOf("pdftotext", {Path("names.pdf"), "-"}).remove(marks).split('\n', Qt::SkipEmptyParts);
  for (QString& name : found) name = name.trimmed();
  EXPECT_EQ(found.first(names.size()), names);
  TextRun const run = BreakIntoLines(U"محمد", CellFont(), m_Fonts, 0).at(0).Runs.at(0);
  EXPECT_THAT(run.Glyphs, testing::Not(testing::Contains(run.Font->Font.GlyphOf(U'م'))));  // that of the letter alone
}

TEST_F(FilledReportTest, LeavesOutWhatOfficeProgramsLeaveBehind) {
  TemplateRun run(Workbook::Load(ReadFile(Path("office.xlsx"), 1 << 20), "office.xlsx"), s_Folder->path());
  run.SetValue("FILENAME", QString("M").repeated(40));
  Workbook const report = run.Run();
  Worksheet const& sheet = report.Sheets.front();
  EXPECT_EQ(PageScale(sheet), 1);
  EXPECT_EQ(sheet.Rows.size(), 1);
  EXPECT_EQ(sheet.Page.Size().toSize(), QSize(792, 612));  // Letter
  ASSERT_EQ(sheet.Rows[0].Pictures.size(), 1);
  EXPECT_EQ(sheet.Rows[0].Pictures[0].X, 0);

  // A long text goes on to the page's margin: 40 wide letters from the second column on.
  SaveAsPdf(report, m_Fonts, Path("office.pdf"));
  OutputOf("pdftoppm", {"-r", "72", "-singlefile", "-png", Path("office.pdf"), Path("office")});
  EXPECT_GT(Ink(Path("office.png"), {400, 60, 20, 30}), 10);
}

TEST_F(FilledReportTest, UserTextStaysText) {
  QString const texts[] = {
      "=1+1", "<b>&amp;</b>",      "_x0041_", " two  blanks ", QString("a\x01") + QChar(0xd800) + "b",
      "'=x",  "+cmd|' /C calc'!A0"};
  Workbook workbook;
  workbook.Sheets.emplace_back().Name = "It's <1>";
  Row& row = workbook.Sheets.front().Rows.emplace_back();
  for (QString const& text : texts) row.Cells.push_back({text});
  workbook.Save(Path("texts.xlsx"));
  EXPECT_THAT(Lines(RunScript("read_workbook.py", {Path("texts.xlsx")})),
              testing::IsSupersetOf({"A1 s '=1+1'", "B1 s '<b>&amp;</b>'", "C1 s '_x0041_'", "D1 s ' two  blanks '",
                                     "E1 s 'a\xef\xbf\xbd"
                                     "b'",
                                     "F1 s \"'=x\"", "G1 s \"+cmd|' /C calc'!A0\""}));
}

TEST_F(FilledReportTest, RefusesWhatIsNoTemplate) {
  QByteArray const good = ReadFile(Path("alignment.xlsx"), 1 << 20);
  for (QByteArray const& bad : {QByteArray(), QByteArray("no archive"), good.left(good.size() / 2)})
    EXPECT_THROW(Workbook::Load(bad, "bad.xlsx"), ReportError);

  ZipWriter rowless;  // its row has the number 0
  rowless.Add("xl/workbook.xml", R"(<workbook xmlns:r="r"><sheets><sheet name="a" r:id="1"/></sheets></workbook>)");
  rowless.Add("xl/_rels/workbook.xml.rels", R"(<r><r Id="1" Target="a.xml"/></r>)");
  rowless.Add("xl/a.xml", R"(<s><sheetData><row r="0"><c r="A1"><v>1</v></c></row></sheetData></s>)");
  rowless.Write(Path("rowless.xlsx"));
  EXPECT_THROW(Workbook::Load(ReadFile(Path("rowless.xlsx"), 1 << 20), "rowless.xlsx"), ReportError);

  try {
    Workbook::Load(ReadFile(Path("dated.xlsx"), 1 << 20), "dated.xlsx");
    ADD_FAILURE();
  } catch (ReportError const& error) {
    EXPECT_STREQ(error.what(),
                 "dated.xlsx, sheet \"Sheet\", cell B2: dates, percentages and other formatted numbers must be written "
                 "as text");
  }
}

}  // namespace
}  // namespace Kavrel::Orvo
