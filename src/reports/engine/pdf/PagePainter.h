#pragma once

#include <QRectF>

#include "reports/engine/PageLayout.h"
#include "reports/engine/TextLayout.h"
#include "reports/engine/pdf/PageEdge.h"
#include "reports/engine/pdf/PdfFonts.h"
#include "reports/engine/pdf/PdfImages.h"

namespace Kavrel::Orvo {

// Draws pages of a sheet as PDF operators. A page's area is measured in the sheet's points, down from its upper left
// corner.
class PagePainter {
 public:
  PagePainter(Workbook const& workbook, ReportFontCollection const& texts, PdfFonts& fonts, PdfImages& images)
      : m_Workbook(workbook), m_Texts(texts), m_Fonts(fonts), m_Images(images) {}

  QByteArray Paint(Worksheet const& sheet, SheetPage const& page, int number, int count);

 private:
  void PaintFills(RowOnPage const& row);
  void PaintBorders(RowOnPage const& row);
  void PaintLine(Border const& border, QPointF from, QPointF to);
  void PaintTexts(RowOnPage const& row);
  void PaintText(QString const& text, RowOnPage const& row, int column, CellFormat const& format);
  void PaintLines(std::vector<TextLine> const& lines, CellFont const& font, double lineHeight, QRectF const& area,
                  HorizontalAlignment horizontal, VerticalAlignment vertical);
  void PaintPictures(RowOnPage const& row);
  void PaintEdge(QString const& text, bool isFooter, EdgeValues const& values);

  double ColumnLeft(int column) const;
  QRectF CellArea(RowOnPage const& row, int column) const;
  // The cell with the empty ones beside it, into which a long text may run.
  QRectF WithEmptyNeighbours(RowOnPage const& row, int column, HorizontalAlignment horizontal) const;

  Workbook const& m_Workbook;
  ReportFontCollection const& m_Texts;
  PdfFonts& m_Fonts;
  PdfImages& m_Images;
  Worksheet const* m_Sheet = nullptr;
  QByteArray m_Content;
};

}  // namespace Kavrel::Orvo
