#include "reports/ReportFactory.h"

#include <QDir>

#include "foundation/AssetsManager.h"
#include "foundation/ThreadHelper.h"
#include "foundation/types/ProgramTypeExtensions.h"
#include "platform/EnumName.h"
#include "reports/engine/fonts/ReportFontCollection.h"
#include "reports/page/GenericReportPageVM.h"

namespace Kavrel::Orvo {

QString PackagedTemplateFolder() { return AssetsManager::GetFilePath("templates"); }

void ReportFactory::SetUpReportBackend() const {
  Context.Background.RunAsync([] { ReportFontCollection::OfTheSystem(); });
  QDir(SharedReportsFolder(Context.Storage)).removeRecursively();
}

std::unique_ptr<GenericReportPageVM> ReportFactory::Build(IProgramVM& program, ProgramType programType,
                                                          ReportVMFactory vm) const {
  return Build(program, programType, std::move(vm), std::make_unique<TemplateManager>(Context.TemplateFolder));
}

std::unique_ptr<GenericReportPageVM> ReportFactory::Build(IProgramVM& program, ProgramType programType,
                                                          ReportVMFactory vm,
                                                          std::unique_ptr<TemplateManager> templates) const {
  return std::make_unique<GenericReportPageVM>(Context, program, programType, std::move(vm), std::move(templates));
}

QString ReportFactory::ProgramTypeToFileName(ProgramType programType) {
  if (char const* const name = FactsOf(programType).ReportName) return name;
  throw std::out_of_range(("programType: " + EnumName(programType) + " has no report").toStdString());
}

}  // namespace Kavrel::Orvo
