#pragma once

#include <thread>

#include "reports/page/GenericReportPageVM.h"
#include "reports/tests/SavedReports.h"

namespace Kavrel::Orvo {

// The text of the report that the page shows, once it is complete. For tests of a program without a window; `folder` is
// the data folder.
inline std::string ShownReport(GenericReportPageVM const& page, FrameLoop& frames, QString const& folder) {
  for (; page.ReportIsRendering(); std::this_thread::yield()) frames.Step();
  if (page.HasFailed()) throw std::runtime_error("no report was made");
  QDir const data(folder);
  return PdfText(data.filePath(data.entryList({"generate_*_report.pdf"}).value(0)));
}

}  // namespace Kavrel::Orvo
