#include "programs/shaft/report/ShaftTemplateManager.h"

#include "devices/bus/catalogue/DetectorDatabase.h"
#include "programs/shaft/model/ShaftDataModel.h"

namespace Kavrel::Orvo::Shaft {

std::vector<ExcelTemplate> ShaftTemplateManager::GetTemplates(ProgramType program) const {
  bool const isLowestTier = m_DataModel.DetectorTier() == DetectorDatabase::OrvoBaxTier;
  bool const isTrain = m_DataModel.IsTrain() && m_DataModel.MachineCount() > 0;
  auto templates = TemplateManager::GetTemplates(program);
  std::erase_if(templates, [&](ExcelTemplate const& report) {
    return (isLowestTier && !report.FileName.contains("default")) ||
           (isTrain && report.FileName.contains("many") != (m_DataModel.CouplingCount() > 2));
  });
  return templates;
}

}  // namespace Kavrel::Orvo::Shaft
