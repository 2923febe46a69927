#include "programs/straightness/model/StraightnessMeasurementLogic.h"

#include "foundation/Log.h"
#include "programs/framework/ProgramSlots.h"

namespace Kavrel::Orvo::Straightness {

StraightnessMeasurementLogic::StraightnessMeasurementLogic(StraightnessDataModel& dataModel,
                                                           DeviceManager& deviceManager,
                                                           StraightnessConfigurationManager& configuration,
                                                           StraightnessAppMode mode)
    : AppMode(mode), MeasurementFSM(dataModel, deviceManager, configuration, mode), m_DataModel(dataModel) {
  m_Events.push_back(dataModel.DataUpdated.Subscribe([this] { Recalculate(); }));
  m_Events.push_back(deviceManager.NewDevicesDiscovered.Subscribe([this](DeviceSlot& slot, auto const& serialNumbers) {
    SelectIfPending(slot, serialNumbers, m_DataModel.PendingDevices);
  }));
  Recalculate();
}

void StraightnessMeasurementLogic::Recalculate() {
  m_CurrentData = Calculation().CalculateResult(m_BoreFits);
  DataUpdated();
}

bool StraightnessMeasurementLogic::IsComplete() const {
  auto const count = std::ssize(m_DataModel.CurrentData());
  return count > 0 && m_CurrentData.MeasuredCount == count && (!IsBoreCenter() || DistancesReady());
}

bool StraightnessMeasurementLogic::ValidateDistanceInput(QUuid const& id, double distance) const {
  auto const isInTheWay = [&](auto const& point) { return IsSameDistance(point.Distance, distance) && point.Id != id; };
  return std::isfinite(distance) && std::ranges::none_of(m_DataModel.CurrentData(), isInTheWay);
}

bool StraightnessMeasurementLogic::CanDeletePoint(QUuid const& id) const {
  StraightnessResultPoint const* const point = m_CurrentData.Find(id);
  return !IsFinalized() && point && !point->IsUnmeasured();
}

void StraightnessMeasurementLogic::DeletePoint(QUuid const& id) {
  if (IsRefPoint(id)) TryUnsetRefPoint(id);
  if (m_DataModel.DeletePoint(id)) PointDeleted(static_cast<int>(m_DataModel.CurrentData().size()));
}

std::span<StraightnessMeasurementPointValue const> StraightnessMeasurementLogic::MeasuredValuesForPoint(
    QUuid const& id) const {
  if (auto const* const point = m_DataModel.Find(id)) return point->Values;
  return {};
}

void StraightnessMeasurementLogic::ClearPoint(QUuid const& id) {
  // Without a filter, the user can clear the point while its next value is still being taken.
  if (MeasurementFSM.IsAcquiring() && MeasurementFSM.AcquiredPoint() == id)
    MeasurementFSM.SendEvent(StraightnessMeasurementEvent::AbortAcquire);
  if (CanClearPoint(id)) m_DataModel.ClearValuesForPoint(id);
}

void StraightnessMeasurementLogic::RemoveValue(QUuid const& id, QUuid const& valueId) {
  m_DataModel.RemoveValueForPoint(id, valueId);
}

void StraightnessMeasurementLogic::SetReference(Orvo::RefMode mode) {
  if (m_DataModel.SetRefMode(mode)) Recalculate();
}

bool StraightnessMeasurementLogic::TrySetRefPoint(QUuid const& id) {
  auto const refuse = [](QStringView why) {
    Log::Error(MODULE, why);
    return false;
  };
  if (RefMode() != RefMode::RefPoint)
    return refuse(u"Attempted to set reference point in other ref mode than RefPoint");
  if (m_DataModel.RefPoints().size() >= MaxRefPoints) {
    return refuse(u"Attempted to set reference point when 2 reference points were already set");
  }
  if (std::ranges::count(m_DataModel.CurrentData(), id, &StraightnessMeasurementPoint::Id) != 1) {
    return refuse(u"Attempted to set reference point to guid that does not exist");
  }
  if (IsRefPoint(id)) return refuse(u"Attempted to set reference point that already is reference point");
  if (!m_DataModel.SetRefPoint(id)) return false;
  Log::Debug(MODULE, u"Set point at distance {0} as reference point", m_DataModel.Find(id)->Distance);
  Recalculate();
  return true;
}

bool StraightnessMeasurementLogic::TryUnsetRefPoint(QUuid const& id) {
  if (!IsRefPoint(id)) {
    Log::Error(MODULE, u"Attempted to unset a reference point that is not a reference point");
    return false;
  }
  if (!m_DataModel.UnsetRefPoint(id)) return false;
  if (auto const* const point = m_DataModel.Find(id)) {
    Log::Debug(MODULE, u"Unset point at distance {0} as reference point", point->Distance);
  }
  Recalculate();
  return true;
}

void StraightnessMeasurementLogic::SetSelected(DeviceSlot const& slot) {
  m_DataModel.PendingDevices.erase(slot.Specification.Name);
  if (m_DataModel.HasReadings()) return;  // they stay those of the stored devices
  if (slot.Specification.Name == LaserSlotName)
    m_DataModel.SetLaser(slot.Selected());
  else
    m_DataModel.SetDevice(slot.Selected());
}

}  // namespace Kavrel::Orvo::Straightness
