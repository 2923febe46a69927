#pragma once

#include <QPointF>

#include "gui/controls/targets/ITargetOffsetProvider.h"
#include "programs/geometry/model/FlatnessReferenceModel.h"
#include "programs/geometry/model/GeoSectionMeasurementHandler.h"

namespace Kavrel::Orvo {
class DeviceManager;
class DeviceSlot;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::GeoBase {

enum class GeoBaseMeasurementState {
  MissingDistances,
  ConnectDetectors,
  LaserBeamObstructed,
  RegisterValue,
  ResultReady,
  SetReferencePoint,
  WrongDetector
};

// The live side of the program: follows the detectors in the slots "M" and "S", and keeps the zero of the live target.
class GeoBaseMeasurementModel final : public ITargetOffsetProvider {
 public:
  GeoBaseMeasurementModel(GeoBaseDataModel& dataModel, DeviceManager& deviceManager);

  // Call it once the program's slots are declared.
  void Activate();
  void Deactivate() { m_Events.clear(); }

  GeoSectionMeasurementHandler SectionHandler;
  FlatnessReferenceModel ReferenceModel;

  // Null for an empty slot.
  PsdDetectorModel* M() const { return m_M; }
  PsdDetectorModel* S() const { return m_S; }

  double GetOffset(std::int32_t serialNumber, QString const& property) const override;
  bool HasOffsets() const { return !m_Offset.isNull(); }
  void Zero() { SetOffset(Spot()); }
  void ResetOffset() { SetOffset({}); }
  void HalveOffset() { SetOffset((m_Offset + Spot()) / 2); }

  // Relative to the first point of the section; NaN without a reading.
  double GetMeasuredValue(int section, int point) const;
  // Of the movable detector now, relative to the first point of the first section; NaN until that is measured.
  double LiveHeight() const;
  bool AnyPointMeasured() const;
  bool AllPointsMeasured() const;
  // Calculates the heights, and places the reference plane.
  void CalculateResult();

  // The user is moving a reference point.
  bool ReferencePickedUp = false;
  GeoBaseMeasurementState State() const;

 private:
  void OnSlotChanged(DeviceSlot const& slot, IDevice* device);
  void OnValueChanged(int section, int point, double value);
  void RecordDetectors();
  QPointF Spot() const;
  void SetOffset(QPointF offset);

  GeoBaseDataModel& m_DataModel;
  DeviceManager& m_DeviceManager;
  QPointer<PsdDetectorModel> m_M, m_S;
  QPointF m_Offset;
  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo::GeoBase
