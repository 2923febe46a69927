#pragma once

#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"
#include "programs/geometry/model/FlatnessReferenceModel.h"

namespace Kavrel::Orvo::GeoBase {

// One point of the grid in the result table.
class ResultPointVM : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(QString, MeasurementPoint)
  // Against the reference plane, in mm.
  NOTIFIED(double, Value, NAN)
  NOTIFIED(bool, IsReference)
  // The reference point that the user is moving.
  NOTIFIED(bool, IsPickedUp)
  NOTIFIED(bool, PossibleAsRefPoint, true)

 public:
  // 0 for the label "A".
  int AlphabeticIndex() const { return MeasurementPoint().front().unicode() - u'A'; }
};

// The values of all points, row by row. A tap picks up a reference point, and a second one puts it on another point.
class ResultTableVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* ResultPoints READ GetResultPoints CONSTANT)
  NOTIFIED(bool, CanSetCustomRef)

 public:
  ResultTableVM(GeoBaseDataModel const& model, FlatnessReferenceModel& reference)
      : m_Model(model), m_Reference(reference) {}

  // Also puts back a point that was picked up.
  void PopulateResultTable();
  Q_INVOKABLE void OnResultPointClicked(int index);
  bool IsPickedUp() const { return m_PickedUp >= 0; }
  Event<> OnReferencePointClicked;

  ObjectListModel<ResultPointVM> ResultPoints;

 private:
  ObjectListModelBase* GetResultPoints() { return &ResultPoints; }
  void PickUp(int index);
  GeoBaseDataModel::ReferencePoints ReferenceMovedTo(int index) const;

  GeoBaseDataModel const& m_Model;
  FlatnessReferenceModel& m_Reference;
  int m_PickedUp = -1;
};

}  // namespace Kavrel::Orvo::GeoBase
