#pragma once

#include <memory>

#include "foundation/types/Enumerations.h"
#include "platform/Event.h"
#include "reports/ReportContext.h"

namespace Kavrel::Orvo {

class GenericReportPageVM;
class IReportVM;
class TemplateManager;

// Makes a new report view model over the program's data; called once for each report.
using ReportVMFactory = std::function<std::unique_ptr<IReportVM>(ReportContext const&)>;

// What the report page needs of its program.
class IProgramVM {
 public:
  virtual ~IProgramVM() = default;

  // Asks for a name and finishes the measurement; only then can its report be saved.
  virtual void ShowFinalizeDialog() = 0;
  // The program's data changed.
  Event<> DataModelChanged;
};

// Builds the report pages of the programs. The application has one.
class ReportFactory {
 public:
  explicit ReportFactory(ReportContext context) : Context(std::move(context)) {}

  // Call at start-up. Loads the fonts on a worker thread, so that the first report does not wait for them, and removes
  // the copies of reports that were shared earlier.
  void SetUpReportBackend() const;

  // The page offers all templates of the program type, or those of the given manager. Throws std::out_of_range for a
  // program type without a report.
  std::unique_ptr<GenericReportPageVM> Build(IProgramVM& program, ProgramType programType, ReportVMFactory vm) const;
  std::unique_ptr<GenericReportPageVM> Build(IProgramVM& program, ProgramType programType, ReportVMFactory vm,
                                             std::unique_ptr<TemplateManager> templates) const;
  // The base name of the files of the latest report.
  static QString ProgramTypeToFileName(ProgramType programType);

  ReportContext Context;
};

}  // namespace Kavrel::Orvo
