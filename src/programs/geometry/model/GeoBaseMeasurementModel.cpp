#include "programs/geometry/model/GeoBaseMeasurementModel.h"

#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/devices/DeviceManager.h"

namespace Kavrel::Orvo::GeoBase {

GeoBaseMeasurementModel::GeoBaseMeasurementModel(GeoBaseDataModel& dataModel, DeviceManager& deviceManager)
    : SectionHandler(dataModel), ReferenceModel(dataModel), m_DataModel(dataModel), m_DeviceManager(deviceManager) {}

void GeoBaseMeasurementModel::Activate() {
  m_Events.push_back(m_DeviceManager.DeviceSelected.Subscribe(
      [this](DeviceSlot& slot, IDevice* device) { OnSlotChanged(slot, device); }));
  for (auto* const event : {&m_DeviceManager.DeviceUpdated, &m_DeviceManager.DeviceStateChanged})
    m_Events.push_back(event->Subscribe([this](IDevice&) { SectionHandler.OnDetectorUpdated(m_M); }));
  m_Events.push_back(m_DataModel.SectionMeasurementChanged.Subscribe(
      [this](int section, int point, double value) { OnValueChanged(section, point, value); }));
  // The target shows how far the spot has moved since the first point was measured, as the list does. Before that, it
  // shows where the spot is; also when the first point is measured again and the beam may be another one.
  m_Events.push_back(SectionHandler.PointChanged.Subscribe([this] {
    bool const isFirst = SectionHandler.ActivePoint() == 0;
    if (isFirst && (m_DataModel.IsTwist() || m_DataModel.WasInterrupted))
      ResetOffset();
    else if (SectionHandler.ActivePoint() >= 0)
      SetOffset({m_Offset.x(), m_DataModel.Sections()[SectionHandler.ActiveSection()].Offset});
  }));
  for (auto const& slot : m_DeviceManager.Slots()) OnSlotChanged(*slot, slot->Selected());
}

void GeoBaseMeasurementModel::OnSlotChanged(DeviceSlot const& slot, IDevice* device) {
  QPointer<PsdDetectorModel>& role = slot.Specification.Name == "M" ? m_M : m_S;
  if (role) m_DataModel.RemoveDetector(role->SerialNumber());
  role = dynamic_cast<PsdDetectorModel*>(device);
  RecordDetectors();
  SectionHandler.SetLaser(m_S ? m_S->SerialNumber() : 0);
  SectionHandler.OnDetectorUpdated(m_M);
}

void GeoBaseMeasurementModel::RecordDetectors() {
  for (PsdDetectorModel const* const detector : {M(), S()})
    if (detector) m_DataModel.AddDetector(detector->SerialNumber(), detector->LaserType());
}

void GeoBaseMeasurementModel::OnValueChanged(int section, int point, double value) {
  if (m_M && !std::isnan(value)) {
    m_DataModel.CheckSectionDetector(m_M->SerialNumber(), section);
    if (m_S) m_DataModel.SetSectionLaser(m_S->SerialNumber(), section);
    RecordDetectors();
  }
  if (point == 0 && !std::isnan(value)) SetOffset({Spot().x(), value});
}

// An axis without a value counts as 0; a zero of NaN would hide all later values.
QPointF GeoBaseMeasurementModel::Spot() const {
  if (!m_M) return {};
  auto const orZero = [](double value) { return std::isnan(value) ? 0 : value; };
  return {orZero(m_M->DataView.Psd0X()), orZero(m_M->DataView.Psd0Y())};
}

void GeoBaseMeasurementModel::SetOffset(QPointF offset) {
  m_Offset = offset;
  OffsetChanged();
}

double GeoBaseMeasurementModel::GetOffset(std::int32_t, QString const& property) const {
  return property == Property::Psd0Y ? m_Offset.y() : property == Property::Psd0X ? m_Offset.x() : 0;
}

double GeoBaseMeasurementModel::GetMeasuredValue(int section, int point) const {
  GeoSection const& listed = m_DataModel.Sections().at(section);
  double const reading = listed.Points.at(point).MeasuredVValue;
  return reading - (point == 0 ? reading : listed.Offset);
}

double GeoBaseMeasurementModel::LiveHeight() const {
  GeoSection const& section = m_DataModel.Sections().front();
  bool const isComparable = ReadinessOf(m_M) >= Readiness::Silent && section.Points[0].IsMeasured() &&
                            section.SerialNumber == m_M->SerialNumber();
  return isComparable ? m_M->DataView.Psd0Y() - section.Offset : NAN;
}

bool GeoBaseMeasurementModel::AnyPointMeasured() const {
  return std::ranges::any_of(m_DataModel.Sections(), [](GeoSection const& section) {
    return std::ranges::any_of(section.Points, &GeoMeasurementPoint::IsMeasured);
  });
}

bool GeoBaseMeasurementModel::AllPointsMeasured() const {
  return std::ranges::all_of(m_DataModel.Sections(), [](auto const& section) { return section.FirstUnmeasured() < 0; });
}

void GeoBaseMeasurementModel::CalculateResult() {
  m_DataModel.CalculateResult();
  ReferenceModel.Recalculate(AllPointsMeasured());
}

GeoBaseMeasurementState GeoBaseMeasurementModel::State() const {
  using enum GeoBaseMeasurementState;
  MeasurementState const status = SectionHandler.MeasurementStatus();
  if (SectionHandler.DifferentDetectorChoosen()) return WrongDetector;
  if (!m_DataModel.DistancesValid()) return MissingDistances;
  if (AllPointsMeasured()) return ReferencePickedUp ? SetReferencePoint : ResultReady;
  if (SectionHandler.Active() && status == MeasurementState::Obstacles) return LaserBeamObstructed;
  return status == MeasurementState::DetectorsMissing ? ConnectDetectors : RegisterValue;
}

}  // namespace Kavrel::Orvo::GeoBase
