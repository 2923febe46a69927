#pragma once

#include <QSizeF>

#include "reports/engine/Workbook.h"
#include "reports/engine/fonts/ReportFontCollection.h"

namespace Kavrel::Orvo {

// A filled report. It never changes, so it can be saved on any thread.
class ExcelReport {
 public:
  ExcelReport(Workbook content, ReportFontCollection const& fonts) : m_Content(std::move(content)), m_Fonts(fonts) {}

  // Each adds the ending to the full path that it is given, and replaces an older file. Throws FileError.
  // Returns the path of the new file.
  QString Save(QString const& name) const;
  // Returns the sizes of the pages in points.
  std::vector<QSizeF> SaveAsPdf(QString const& name) const;

 private:
  Workbook m_Content;
  ReportFontCollection const& m_Fonts;
};

}  // namespace Kavrel::Orvo
