#pragma once

#include "programs/geometry/model/ConfigurationKeys.h"
#include "programs/geometry/model/GeoBaseDataModel.h"
#include "reports/TemplateManager.h"

namespace Kavrel::Orvo::GeoBase {

// The measurement decides whether the user may choose a template.
class GeoTemplateManager : public TemplateManager {
 public:
  GeoTemplateManager(QString const& folder, GeoBaseDataModel const& dataModel)
      : TemplateManager(folder), m_DataModel(dataModel) {}

  bool CanSelectReportLayout() const override {
    return m_DataModel.TryGetApplicationConfiguration(ConfigurationKeys::ReportLayout);
  }

 private:
  GeoBaseDataModel const& m_DataModel;
};

}  // namespace Kavrel::Orvo::GeoBase
