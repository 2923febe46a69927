#pragma once

#include <QDateTime>
#include <optional>

#include "foundation/NotifyPropertyChangedBase.h"

namespace Kavrel::Orvo {

// Base of the programs' data models.
class BaseDataModel : public NotifyPropertyChangedBase {
  Q_OBJECT

 public:
  // The data changed; the program stores the measurement soon after.
  Event<> DataModelChanged;

  // For reports.
  std::optional<QDateTime> MeasurementDate;
  QString FileName;

 protected:
  void OnDataModelChanged() { DataModelChanged(); }
};

}  // namespace Kavrel::Orvo
