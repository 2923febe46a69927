#pragma once

#include <QHash>

#include "reports/engine/ReportImage.h"
#include "reports/engine/pdf/PdfFile.h"

namespace Kavrel::Orvo {

// The pictures of a PDF, each written once however often it is shown. The data of a PNG or JPEG file goes into the
// PDF as it is; only pictures with transparency and other rare kinds are decoded.
class PdfImages {
 public:
  explicit PdfImages(PdfFile& file) : m_File(file) {}

  QByteArray Use(ReportImage const& picture);  // its name
  // The pictures as pages refer to them.
  QByteArray Resources() const { return "<< " + m_Resources + ">>"; }

 private:
  int Write(ReportImage const& picture);

  PdfFile& m_File;
  QHash<QByteArray, QByteArray> m_Names;  // by the pictures' bytes
  QByteArray m_Resources;
};

}  // namespace Kavrel::Orvo
