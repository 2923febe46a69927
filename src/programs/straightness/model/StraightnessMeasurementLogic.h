#pragma once

#include <span>

#include "programs/straightness/model/ResultCalculation.h"
#include "programs/straightness/model/StraightnessMeasurementFSM.h"

namespace Kavrel::Orvo::Straightness {

// Keeps the result of the chosen reference mode up to date, and selects the measurement's devices when they appear.
class StraightnessMeasurementLogic {
 public:
  static constexpr char const* MODULE = "StraightnessMeasurementLogic";
  static constexpr std::size_t MaxRefPoints = 2;

  StraightnessMeasurementLogic(StraightnessDataModel& dataModel, DeviceManager& deviceManager,
                               StraightnessConfigurationManager& configuration, StraightnessAppMode mode);
  void TearDown() { m_Events.clear(); }

  StraightnessAppMode const AppMode;
  bool IsBoreCenter() const { return AppMode == StraightnessAppMode::BoreCenter; }
  StraightnessMeasurementFSM MeasurementFSM;

  StraightnessResult const& CurrentData() const { return m_CurrentData; }
  Event<> DataUpdated;
  bool HasData() const { return m_CurrentData.MeasuredCount > 0; }
  // A new zero would not fit the values that are taken already. Those of an old job do not fit anyway.
  bool CanZero() const { return !m_DataModel.HasValueOfLastDay(); }
  bool IsFinalized() const { return m_DataModel.IsLocked(); }

  // Every point has a reading, or every bore a centre.
  bool IsComplete() const;

  bool DistancesReady() const { return Calculation().DistancesReady(); }
  // It is a finite number, and no other point is less than 1 mm away.
  bool ValidateDistanceInput(QUuid const& id, double distance) const;
  bool CanDeletePoint(QUuid const& id) const;
  void DeletePoint(QUuid const& id);
  Event<int> PointDeleted;  // with the number of points left
  // In time order; empty for an unknown point.
  std::span<StraightnessMeasurementPointValue const> MeasuredValuesForPoint(QUuid const& id) const;
  bool CanClearPoint(QUuid const& id) const { return m_DataModel.IsMeasured(id); }
  // A point that loses its result is no reference point any more.
  void ClearPoint(QUuid const& id);
  void RemoveValue(QUuid const& id, QUuid const& valueId);

  Orvo::RefMode RefMode() const { return m_DataModel.RefMode(); }
  bool CanChangeRefMode() const { return !IsFinalized(); }
  void SetReference(Orvo::RefMode mode);
  bool IsRefPoint(QUuid const& id) const { return std::ranges::count(m_DataModel.RefPoints(), id) > 0; }
  bool TrySetRefPoint(QUuid const& id);
  bool TryUnsetRefPoint(QUuid const& id);
  RefOffset GetRefOffsetForDistance(double distance) const { return Calculation().GetRefOffsetForDistance(distance); }

  // Records what a slot holds now, until there are readings. From then on the slot waits for no stored device.
  void SetSelected(DeviceSlot const& slot);

 private:
  ResultCalculation Calculation() const {
    return {m_DataModel.CurrentData(), m_DataModel.RefPoints(), RefMode(), AppMode};
  }
  void Recalculate();

  StraightnessDataModel& m_DataModel;
  BoreFits m_BoreFits;
  StraightnessResult m_CurrentData;
  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo::Straightness
