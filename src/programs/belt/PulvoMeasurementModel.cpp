#include "programs/belt/PulvoMeasurementModel.h"

#include "devices/services/detectors/DetectorModel.h"
#include "devices/services/devices/Readiness.h"
#include "programs/belt/PulvoDataModel.h"

namespace Kavrel::Orvo::Pulvo {
namespace {

// "2024-03-01T14:07:09.1230000+01:00"
QString LocalTimestamp() {
  QDateTime const now = QDateTime::currentDateTime();
  QString const offset = now.offsetFromUtc() == 0
                             ? QStringLiteral("+00:00")
                             : now.toOffsetFromUtc(now.offsetFromUtc()).toString(Qt::ISODate).right(6);
  return now.toString(u"yyyy-MM-ddTHH:mm:ss.zzz") + "0000" + offset;
}

}  // namespace

PulvoMeasurementModel::PulvoMeasurementModel(DeviceManager& devices, PulvoDataModel& dataModel, FrameLoop const& frames)
    : m_Slot(devices, [this](IDevice* device) { SetDetector(device); }),
      m_DataModel(dataModel),
      m_Frames(frames),
      m_DataChanged(dataModel.DataModelChanged.Subscribe([this] { Calculate(); })) {
  Calculate();
}

void PulvoMeasurementModel::SetState(PulvoFSMState state) {
  m_State = state;
  if (!IsMeasure()) return;
  m_DataModel.FirstDetectorValueInMeasurementState = true;
  if (!m_DataModel.DetectorValues().empty()) m_IsSideKnown = false;
}

void PulvoMeasurementModel::SetDetector(IDevice* device) {
  auto* const detector = dynamic_cast<PulvoDetectorModel*>(device);
  if (detector == m_Detector) return;  // a slot also reports the device that it is about to release
  m_Detector = detector;
  m_IsSideKnown = false;
  m_LastReading = 0;
  m_PropertiesUpdated.Reset();
  if (m_Detector) m_PropertiesUpdated = m_Detector->PropertiesUpdated.Subscribe([this] { OnDetectorUpdated(); });
  OnDetectorUpdated();
}

PulvoMeasurementState PulvoMeasurementModel::MeasurementState() const {
  Readiness const readiness = ReadinessOf(m_Detector);
  return readiness < Readiness::NoBeam    ? PulvoMeasurementState::DetectorMissing
         : readiness == Readiness::NoBeam ? PulvoMeasurementState::Obstructed
                                          : PulvoMeasurementState::Ready;
}

bool PulvoMeasurementModel::MustAsk() const {
  return IsMeasure() && m_DataModel.AsksBeforeReading() && MeasurementState() == PulvoMeasurementState::Ready;
}

void PulvoMeasurementModel::OnDetectorUpdated() {
  bool const isComplete = MeasurementState() == PulvoMeasurementState::Ready;
  if (!isComplete) m_DataModel.LoseReading();
  if (MeasurementState() != PulvoMeasurementState::DetectorMissing && !MustAsk()) {
    PulvoDeviceData const& data = m_Detector->DataView;
    // The stored readings belong to the present side, and the device may be in the user's hand.
    bool const isPreparing = IsPrepare() && m_DataModel.DetectorValues().empty();
    bool const decidesSide = isPreparing || (IsMeasure() && isComplete && !m_IsSideKnown);
    if (decidesSide && m_DataModel.FollowInclinometer(data.InclinometerXY())) m_IsSideKnown = isComplete;
    // News of the battery or of the connection are no reading.
    if (std::exchange(m_LastReading, m_Detector->ReadingNumber()) != m_Detector->ReadingNumber()) {
      PulvoDetectorValue const value{m_Detector->SerialNumber(), data.Psd0Y(), data.Psd1Y(), data.Psd2Y(),
                                     m_Detector->Temperature(), data.InclinometerXY(), LocalTimestamp()};
      if (IsMeasure())
        m_DataModel.UpdateDetectorValues(value, m_Frames.Time());
      else if (isComplete)
        m_DataModel.ReadAfterwards(value, m_Frames.Time());
    }
  }
  DetectorPropertiesUpdated();
}

void PulvoMeasurementModel::Calculate() {
  m_Result.MovableIsLeftOfStationary = m_DataModel.IsLeft();
  // With a distance of 0 every correction would be 0.
  m_Result.DistanceFeets = m_DataModel.DistanceF1F2() > 0 ? m_DataModel.DistanceF1F2() : NAN;
  m_Result.SetDiscThickness(m_DataModel.SheaveWidthM(), m_DataModel.SheaveWidthS());
  m_AsFound = m_Result;
  if (auto const& values = m_DataModel.DetectorValues(); !values.empty()) {
    m_AsFound.SetPSDValues(values.front().Psd0Y, values.front().Psd1Y, values.front().Psd2Y);
    m_Result.SetPSDValues(values.back().Psd0Y, values.back().Psd1Y, values.back().Psd2Y);
  }
  MeasurementModelChanged();
}

}  // namespace Kavrel::Orvo::Pulvo
