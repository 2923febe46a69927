#include "reports/ReportFactory.h"

#include <QDir>

#include "foundation/AssetsManager.h"
#include "foundation/ThreadHelper.h"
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
  switch (programType) {
    case ProgramType::Shaft:
    case ProgramType::Vertical:
    case ProgramType::Train:
    case ProgramType::DetachedCardan:
      return "generate_shaft_report";
    case ProgramType::Values:
      return "generate_values_report";
    case ProgramType::Vib:
      return "generate_vib_report";
    case ProgramType::Pulvo:
      return "generate_pulvo_report";
    case ProgramType::Tremora:
      return "generate_tremora_report";
    case ProgramType::Twist:
    case ProgramType::BasicFlatness:
      return "generate_geo_report";
    case ProgramType::Straightness:
    case ProgramType::BoreCenter:
      return "generate_straightness_report";
    default:
      throw std::out_of_range(("programType: " + EnumName(programType) + " has no report").toStdString());
  }
}

}  // namespace Kavrel::Orvo
