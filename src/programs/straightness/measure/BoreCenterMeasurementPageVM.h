#pragma once

#include "programs/straightness/measure/BaseMeasurementPageVM.h"

namespace Kavrel::Orvo::Straightness {

// One reading of the active bore, in system units and degrees.
class StraightnessMeasurementValueRowVm : public QObject {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(double Angle MEMBER Angle CONSTANT)
  Q_PROPERTY(double V MEMBER V CONSTANT)
  Q_PROPERTY(double Deviation MEMBER Deviation CONSTANT)

 public:
  explicit StraightnessMeasurementValueRowVm(BoreCenterResultPointValue const& value)
      : Id(value.Id), Angle(value.Inclinometer), V(value.RawV), Deviation(value.Deviation) {}

  QUuid const Id;
  double const Angle, V, Deviation;
};

// Several readings for each bore, at different angles of the detector.
class BoreCenterMeasurementPageVM : public BaseMeasurementPageVM {
  Q_OBJECT
  VIEW("Orvo/Straightness/BoreCenterMeasurementPage.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* MeasuredValues READ GetMeasuredValues CONSTANT)
  // An index into MeasuredValues; -1 without readings.
  NOTIFIED_READONLY(int, SelectedValue, -1)
  // A bore that was begun must be completed or cleared before another one is chosen.
  NOTIFIED_READONLY(bool, ResultTableEnabled, true)
  // The row of the bore to measure next, counted from 0, once the active one has its centre; otherwise -1.
  NOTIFIED_READONLY(int, NextRow, -1)
  // Of the active bore, whose number counts from 1.
  NOTIFIED_READONLY(int, ActiveResultTableRowIndex)
  NOTIFIED_READONLY(QString, ActiveResultTableRowName)
  NOTIFIED_READONLY(double, ActiveResultTableRowDistance, NAN)
  // The centre; NaN until the angles are spread widely enough.
  NOTIFIED_READONLY(double, CurrentVerticalResult, NAN)
  NOTIFIED_READONLY(double, CurrentHorizontalResult, NAN)
  COMMAND(
      RemoveValueCommand, [this] { RemoveValue(); }, [this] { return SelectedValue() >= 0; })

 public:
  explicit BoreCenterMeasurementPageVM(StraightnessContext const& context) : BaseMeasurementPageVM(context) {}

  void OnEnter() override;

  Q_INVOKABLE void SelectValue(int index);

  // By angle.
  ObjectListModel<StraightnessMeasurementValueRowVm> MeasuredValues;

 private:
  ObjectListModelBase* GetMeasuredValues() { return &MeasuredValues; }
  void UpdateStatus(State state) override;
  void ShowActivePoint() override;
  // A warning is acknowledged by a tap on the laser's view.
  bool ShowsLaser(LiveDeviceSlotVM const&) const override {
    return Logic().MeasurementFSM.CurrentState() == State::Active_Idle_Warning;
  }
  void ListReadings(std::vector<BoreCenterResultPointValue> values);
  std::vector<double> Angles() const;
  void RemoveValue();

  // The bore that had its centre when its row was tapped, until it loses it.
  QUuid m_ChosenAgain;
};

}  // namespace Kavrel::Orvo::Straightness
