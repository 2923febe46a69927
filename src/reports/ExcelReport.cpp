#include "reports/ExcelReport.h"

#include "reports/engine/pdf/PdfExport.h"

namespace Kavrel::Orvo {

QString ExcelReport::Save(QString const& name) const {
  m_Content.Save(name + ".xlsx");
  return name + ".xlsx";
}

std::vector<QSizeF> ExcelReport::SaveAsPdf(QString const& name) const {
  return Kavrel::Orvo::SaveAsPdf(m_Content, m_Fonts, name + ".pdf");
}

}  // namespace Kavrel::Orvo
