#pragma once

#include "foundation/ThreadHelper.h"
#include "reports/ExcelReport.h"
#include "reports/IReportVM.h"
#include "reports/TemplateManager.h"

namespace Kavrel::Orvo {

// What all reports share. Everything outlives the generators and their work.
struct ReportServices {
  FrameLoop& Frames;
  ThreadHelper& Threads;
  ReportFontCollection const& Fonts;
  Orvo::Lexicon const& Lexicon;
  UnitAndResolutionHandler const& Units;
  QString ProductName, MakerAddress;  // named in the saved files
};

// Makes one report from a template and a view model. The template is read and the result laid out beside the main
// thread; the data is read on it, in one go, so that a report shows one moment; then come the pictures, one by one.
class ReportGenerator {
 public:
  static constexpr char const* MODULE = "ReportGenerator";

  // Included templates are named from the folder.
  ReportGenerator(ReportServices const& services, ExcelTemplate report, QString folder, std::unique_ptr<IReportVM> vm);

  // Ends with the finished Report, or with an exception that says what is wrong. The generator must live on until then.
  Routine Create();

  std::shared_ptr<ExcelReport const> const& Report() const { return m_Report; }
  // Whether the template has a place for photos, so that the user can choose some; also while the report shows none.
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
