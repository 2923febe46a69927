#pragma once

#include "gui/controls/results/ResultBoxVM.h"
#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"
#include "programs/shaft/model/IResultAdjustSubVM.h"
#include "programs/shaft/model/ShaftCalcContext.h"
#include "programs/shaft/model/ShaftMeasurementResult.h"

namespace Kavrel::Orvo::Shaft {

// The result of one coupling of a train.
class TrainTableItemVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(int CouplingNumber MEMBER CouplingNumber CONSTANT)
  // Setting it makes this the current coupling of the program.
  NOTIFIED(bool, Selected)
  Q_PROPERTY(bool ThermalCompensation MEMBER ThermalCompensation CONSTANT)
  Q_PROPERTY(bool IsAdjusted MEMBER IsAdjusted CONSTANT)
  Q_PROPERTY(bool IsUncertain MEMBER IsUncertain CONSTANT)
  // LeftResultV, RightResultV, LeftResultH, RightResultH. The InfoText of each is its unit.
  Q_PROPERTY(QVariantList Boxes READ Boxes CONSTANT)
  Q_PROPERTY(int ToleranceValue READ ToleranceValue CONSTANT)
  Q_PROPERTY(QColor ToleranceBrush READ ToleranceBrush CONSTANT)
  Q_PROPERTY(QColor ToleranceTextBrush READ ToleranceTextBrush CONSTANT)
  Q_PROPERTY(bool SetToleranceColor READ SetToleranceColor CONSTANT)

 public:
  TrainTableItemVM(CalcContextCoupling const& coupling, int number, bool isSetupMirrored,
                   UnitAndResolutionHandler const& units);

  int const CouplingNumber;  // from 1
  bool const ThermalCompensation, IsAdjusted;
  // An adjustment at a neighbouring coupling has changed the result.
  bool const IsUncertain;
  ShaftMeasurementResult const ShaftResult;
  ResultBoxVM::Table const ToleranceTable;  // may be null
  ResultBoxVM LeftResultV{ToleranceTable, ResultChannel::Vertical, true};
  ResultBoxVM RightResultV{ToleranceTable, ResultChannel::Vertical, false};
  ResultBoxVM LeftResultH{ToleranceTable, ResultChannel::Horizontal, true};
  ResultBoxVM RightResultH{ToleranceTable, ResultChannel::Horizontal, false};

  // The worst of the four grades.
  int ToleranceValue() const;
  QColor ToleranceBrush() const;
  QColor ToleranceTextBrush() const;
  // The grade has a colour.
  bool SetToleranceColor() const;

 private:
  QVariantList Boxes() {
    return {QVariant::fromValue(&LeftResultV), QVariant::fromValue(&RightResultV), QVariant::fromValue(&LeftResultH),
            QVariant::fromValue(&RightResultH)};
  }
  void UpdateResultBoxVM(ResultBoxVM& box, bool showGap, ShaftMeasurementType resultType,
                         UnitAndResolutionHandler const& units) const;
};

// One row for each coupling of a machine train.
class TrainTableVM : public ViewModelBase, public IResultAdjustSubVM {
  Q_OBJECT
  VIEW("Orvo/Shaft/TrainTable.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Items READ GetItems CONSTANT)

 public:
  TrainTableVM(ShaftDataModel& dataModel, UnitAndResolutionHandler const& units)
      : m_DataModel(dataModel), m_Units(units) {}

  ObjectListModel<TrainTableItemVM> Items;
  // Which result the context holds.
  CalculationObjectType ListFilter = CalculationObjectType::AsLeft;

  void SetContext(std::shared_ptr<ShaftCalcContext> ctx) override { m_Context = std::move(ctx); }
  // Selects the row of the coupling `firstItem`.
  void SetVisibilityAndZoom(int firstItem, int itemCount) override;
  void SetConfig(bool, bool) override {}
  void SetViewMode(ViewMode) override {}
  void SetActiveItem(int) override {}

  // Rebuilds the rows; does nothing without a context.
  void UpdateResult();
  // Removes the rows.
  void Dispose();

 private:
  ObjectListModelBase* GetItems() { return &Items; }

  ShaftDataModel& m_DataModel;
  UnitAndResolutionHandler const& m_Units;
  std::shared_ptr<ShaftCalcContext> m_Context;
  std::vector<Subscription> m_Selections;
};

}  // namespace Kavrel::Orvo::Shaft
