#pragma once

#include "foundation/ThreadHelper.h"
#include "reports/ExcelReport.h"
#include "reports/IReportVM.h"
#include "reports/TemplateManager.h"

namespace Kavrel::Orvo {

// The services that all reports use. They outlive the generators and their background work.
struct ReportServices {
  FrameLoop& Frames;
  ThreadHelper& Threads;
  ReportFontCollection const& Fonts;
  Orvo::Lexicon const& Lexicon;
  UnitAndResolutionHandler const& Units;
  QString ProductName, MakerAddress;  // named in the saved files
};

// Makes one report from a template and a view model. The data is read on the main thread within one frame, so that all
// values of a report belong together; then the pictures are made, one by one. Reading the template and the layout run
// on a worker thread.
class ReportGenerator {
 public:
  static constexpr char const* MODULE = "ReportGenerator";

  // Included templates are named from the folder.
  ReportGenerator(ReportServices const& services, ExcelTemplate report, QString folder, std::unique_ptr<IReportVM> vm);

  // Sets Report, or throws an exception that names the fault. The generator must exist until the routine has ended.
  Routine Create();

  std::shared_ptr<ExcelReport const> const& Report() const { return m_Report; }
  // Whether the template can show photos, so that the user can choose some. Also true while the report shows none.
  bool ContainsPhoto() const { return m_ContainsPhoto; }

 private:
  Workbook Fill(TemplateRun& run);
  using Pictures = std::vector<std::pair<Cell*, PictureMaker>>;
  Routine PreparePictures(Workbook& workbook, Pictures& pictures);
  Routine PreparePicture(Cell& cell, Pictures& pictures);

  ReportServices const m_Services;
  ExcelTemplate const m_Template;
  QString const m_Folder;
  std::unique_ptr<IReportVM> const m_Vm;
  ReportTags m_Tags;
  std::shared_ptr<ExcelReport const> m_Report;
  bool m_ContainsPhoto = false;
};

}  // namespace Kavrel::Orvo
