#pragma once

#include <QDateTime>
#include <memory>
#include <optional>

#include "gui/controls/results/ResultValues.h"
#include "gui/framework/ViewModelBase.h"
#include "programs/shaft/model/ShaftMeasurementResult.h"

namespace Kavrel::Orvo {
class ShaftCouplingToleranceTable;
}

namespace Kavrel::Orvo::Shaft {

struct CalcContainer;
class ShaftMeasurementInstance;

// For ShaftResultRow. Without a table no value has a grade.
ResultValues ToResultValues(ShaftMeasurementResult const& result, ShaftCouplingToleranceTable const* table = nullptr);

// One measurement or adjustment of a coupling, or a result that an adjustment at its neighbour has changed.
class FullResultTableItemVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QString Index READ Index CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ResultValues Values MEMBER Values CONSTANT)
  Q_PROPERTY(double Quality MEMBER Quality CONSTANT)
  Q_PROPERTY(bool QualityAvailable MEMBER QualityAvailable CONSTANT)
  Q_PROPERTY(int PointCount MEMBER PointCount CONSTANT)
  Q_PROPERTY(bool IsAdjusted MEMBER IsAdjusted CONSTANT)
  Q_PROPERTY(bool IsUncertain MEMBER IsUncertain CONSTANT)
  Q_PROPERTY(bool DetailsAvailable MEMBER DetailsAvailable CONSTANT)
  Q_PROPERTY(bool DetailsIsEnabled MEMBER DetailsIsEnabled CONSTANT)
  Q_PROPERTY(bool NoInstance READ NoInstance CONSTANT)
  Q_PROPERTY(bool ShowPointsLabel READ ShowPointsLabel CONSTANT)
  Q_PROPERTY(QString MethodIcon READ MethodIcon CONSTANT)
  Q_PROPERTY(QString MeasurementTimeAsString READ MeasurementTimeAsString CONSTANT)
  Q_PROPERTY(bool Use READ Use WRITE SetUse NOTIFY UseChanged)
  // The row is used because no row is chosen.
  NOTIFIED(bool, AutoSelected)
  NOTIFIED(bool, IsExpanded)

 public:
  FullResultTableItemVM(CalcContainer const& container, ShaftMeasurementResult const& result,
                        ShaftCouplingToleranceTable const* table);

  // Null for an uncertain row.
  std::shared_ptr<ShaftMeasurementInstance> Instance;
  ShaftMeasurementResult ShaftResult;
  ResultValues Values;
  int Num;
  bool IsAdjusted;
  bool IsUncertain;
  // A state after live adjustment was read, not measured: it has no method, points or quality.
  std::optional<MeasurementMethod> Method;
  std::optional<QDateTime> MeasurementTime;
  int PointCount = 0;
  double Quality = qQNaN();
  bool QualityAvailable = false;
  bool DetailsAvailable = false;
  bool DetailsIsEnabled = false;

  // The number, with "*" for an adjustment and "!" for an uncertain result.
  QString Index() const;
  bool NoInstance() const { return !Instance; }
  // A word is shown in place of the number of points.
  bool ShowPointsLabel() const { return !Instance || Method == MeasurementMethod::Manual; }
  QString MethodIcon() const;
  QString MeasurementTimeAsString() const;
  bool Use() const;
  void SetUse(bool value);

  Q_SIGNAL void UseChanged();
};

}  // namespace Kavrel::Orvo::Shaft
