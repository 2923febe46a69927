#pragma once

#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo::GeoBase {

// One point in the list of the measurement page.
class MeasurementListPointRowObject : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(QString, PointId)
  // Relative to the first point of the section; NaN without a reading.
  NOTIFIED(double, MeasuredVValue, NAN)
  NOTIFIED(bool, IsCurrentlyMeasured)
  // A tap measures it again.
  NOTIFIED(bool, CanPress)
};

class MeasurementListSectionRowObject : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS
  // "A-D"
  NOTIFIED(QString, SectionPath)
  NOTIFIED(bool, IsSelected)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* PointRows READ GetPointRows CONSTANT)

 public:
  ObjectListModel<MeasurementListPointRowObject> PointRows;

 private:
  ObjectListModelBase* GetPointRows() { return &PointRows; }
};

}  // namespace Kavrel::Orvo::GeoBase
