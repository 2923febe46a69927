#pragma once

#include "reports/engine/Workbook.h"
#include "reports/engine/fonts/ReportFontCollection.h"

namespace Kavrel::Orvo {

// A filled report. It never changes, so it can be saved on any thread.
class ExcelReport {
 public:
  ExcelReport(Workbook content, ReportFontCollection const& fonts) : m_Content(std::move(content)), m_Fonts(fonts) {}

  // Each adds the ending to the full path that it is given, replaces an older file and returns the new one's path.
  // Throws FileError.
  QString Save(QString const& name) const;
  QString SaveAsPdf(QString const& name) const;

 private:
  Workbook m_Content;
  ReportFontCollection const& m_Fonts;
};

}  // namespace Kavrel::Orvo
