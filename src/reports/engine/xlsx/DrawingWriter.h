#pragma once

#include <QHash>

#include "reports/engine/Workbook.h"
#include "reports/engine/xlsx/PartsWriter.h"

namespace Kavrel::Orvo {

// Writes the pictures of sheets; each file once, however often it is shown.
class DrawingWriter {
 public:
  explicit DrawingWriter(PartsWriter& parts) : m_Parts(parts) {}

  // The element by which the sheet shows its pictures; nothing without pictures.
  QString Write(Workbook const& workbook, Worksheet const& sheet, int number);

 private:
  QString MediaFile(ReportImage const& picture);

  PartsWriter& m_Parts;
  QHash<QByteArray, QString> m_Files;  // by the pictures' bytes
};

}  // namespace Kavrel::Orvo
