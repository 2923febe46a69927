#pragma once

#include "reports/TemplateManager.h"

namespace Kavrel::Orvo::Shaft {

class ShaftDataModel;

// Offers the templates that fit the measurement: only those named "default" for the lowest detector tier, and for a
// train those named "many" exactly when it has more than two couplings.
class ShaftTemplateManager : public TemplateManager {
 public:
  ShaftTemplateManager(QString const& folder, ShaftDataModel const& dataModel)
      : TemplateManager(folder), m_DataModel(dataModel) {}

  std::vector<ExcelTemplate> GetTemplates(ProgramType program) const override;

 private:
  ShaftDataModel const& m_DataModel;
};

}  // namespace Kavrel::Orvo::Shaft
