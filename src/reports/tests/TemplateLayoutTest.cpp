#include <gtest/gtest.h>

#include <QDir>

#include "foundation/texts/Lexicon.h"
#include "reports/ReportTags.h"
#include "reports/engine/PageLayout.h"
#include "reports/engine/SheetGeometry.h"
#include "reports/tests/TemplateSample.h"
#include "testing/TestData.h"

namespace Kavrel::Orvo {
namespace {

// What a page of any report must look like, however long its tables, names and notes are.
class TemplateLayoutTest : public testing::TestWithParam<int> {
 protected:
  void Check(Workbook const& workbook) {
    for (Worksheet const& sheet : workbook.Sheets) {
      auto const pages = BreakIntoPages(sheet);
      for (std::size_t page = 0; page < pages.size(); ++page) CheckPage(workbook, sheet, pages[page], page == 0);
      for (std::size_t row = 0; row < sheet.Rows.size(); ++row)
        for (std::size_t column = 0; column < sheet.Rows[row].Cells.size(); ++column)
          CheckCell(workbook, sheet, static_cast<int>(row), static_cast<int>(column));
    }
  }

 private:
  void CheckPage(Workbook const& workbook, Worksheet const& sheet, SheetPage const& page, bool isFirst) {
    int rows = 0;
    bool hasHeading = isFirst, hasPicture = false, hasSignature = false;
    for (RowOnPage const& place : page) {
      Row const& row = sheet.Rows[place.Row];
      bool isShown = false, isHeading = row.IsTableHead;
      for (Cell const& cell : row.Cells) {
        if (IsEmpty(cell.Value)) continue;
        isShown = true;
        isHeading |= workbook.FormatOf(cell).Font.Size > 11;
        hasPicture |= IsPicture(cell.Value);
        hasSignature |= CellText(cell.Value) == "Signature";
      }
      if (!isShown) continue;
      if (isHeading)
        hasHeading |= rows == 0;
      else
        ++rows;
    }
    EXPECT_TRUE(hasHeading) << "a page begins without a heading";
    EXPECT_TRUE(rows > 1 || hasPicture) << "a row is alone";
    EXPECT_TRUE(rows > 2 || !hasSignature) << "the signature is alone";
  }

  void CheckCell(Workbook const& workbook, Worksheet const& sheet, int row, int column) {
    Cell const& cell = sheet.Rows[row].Cells[column];
    QString const text = CellText(cell.Value);
    if (text.isEmpty()) return;
    CellFormat const& format = workbook.FormatOf(cell);
    QSizeF const size = CellSize(sheet, row, column);
    double const width = TextWidthOf(size, format);
    auto const lines = BreakIntoLines(text.toStdU32String(), format.Font, m_Fonts, format.Wraps ? width : 0);
    EXPECT_LE(static_cast<double>(lines.size()) * LineHeight(format.Font), size.height() + 1) << text.toStdString();
    EXPECT_TRUE(format.Wraps || lines[0].Width < width / 0.7) << "hard to read: " << text.toStdString();
  }

  ReportFontCollection const& m_Fonts = ReportFontCollection::OfTheSystem();
};

TEST_P(TemplateLayoutTest, EveryPageIsWhole) {
  Lexicon const texts(AssetsFolder() + "/texts");
  QString const folder = AssetsFolder() + "/templates";
  for (QString const& file : QDir(folder).entryList({"*.xlsx"}, QDir::Files)) {
    for (bool const isLong : {false, true}) {
      SCOPED_TRACE(file.toStdString() + (isLong ? ", long texts" : ""));
      TemplateSample sample;
      sample.Rows = GetParam();
      sample.Translate = TranslationFunction(texts);
      if (isLong) {
        sample.IsSecondCase = true;
        sample.Name = QString("Cooling water pump ").repeated(6).left(100);
        sample.Notes = (QString("The shims were replaced. ").repeated(10) + '\n').repeated(60).trimmed();
        sample.Photos = 3;
      }
      Check(sample.Fill(folder, file, ReportFontCollection::OfTheSystem()));
    }
  }
}
INSTANTIATE_TEST_SUITE_P(Rows, TemplateLayoutTest, testing::Values(0, 1, 8, 9, 12, 40));

}  // namespace
}  // namespace Kavrel::Orvo
