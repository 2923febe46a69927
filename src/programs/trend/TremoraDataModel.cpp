#include "programs/trend/TremoraDataModel.h"

#include "persistence/session/SessionManager.h"

namespace Kavrel::Orvo::Tremora {

static std::shared_ptr<TremoraPart> GetSessionPart(Session& session) {
  auto part = session.GetPart<TremoraPart>();
  if (!part) session.AddPart(part = TremoraPart::CreateNew());
  return part;
}

TremoraDataModel::TremoraDataModel(SessionManager& sessions, ConfigManager& config, FrameLoop const& frames)
    : BaseDataModel(sessions),
      m_Frames(frames),
      m_Part(GetSessionPart(*sessions.CurrentSession())),
      m_Storage(*m_Part, *sessions.CurrentSession(), STORAGEPATH),
      m_ToleranceStore(config) {
  for (int* const index : {&m_Part->GraphIntervalStartIndex, &m_Part->GraphIntervalEndIndex}) {
    *index = std::min(*index, XAxisMax());
  }
  // A damaged file may hold any number.
  for (float* const interval : {&m_Part->WantedSampleInterval, &m_Part->UsedSampleInterval}) {
    if (!(*interval > 0) || std::isinf(*interval)) *interval = 1;
  }
  m_Tolerances.TrySetTableByName("Kavrel");
}

void TremoraDataModel::SetSM(double value) {
  Change([&] { return SetField(m_Part->Coupling.SM, value, "SM"); });
  if (m_IsSCProposed) StoreSC(SM() > 0 ? SM() / 2 : NAN);
}

void TremoraDataModel::SetSC(double value) {
  if (!IsSameValue(value, SC())) m_IsSCProposed = false;
  StoreSC(value);
}

void TremoraDataModel::StoreSC(double value) {
  Change([&] { return SetField(m_Part->Coupling.SC, value, "SC"); });
}

void TremoraDataModel::ProposeSC() {
  bool const isUnset = std::isnan(SC()) || SC() == 0;
  if (!isUnset || !(SM() > 0)) return;
  m_IsSCProposed = true;
  StoreSC(SM() / 2);
}

void TremoraDataModel::SetStartTemperature(double value) {
  if (IsSameValue(value, StartTemperature())) return;
  Change([&] {
    m_Part->StartTemperature = value;
    m_Part->IsStartTemperatureNew = m_Part->AreValuesCopied;
  });
}

QDateTime TremoraDataModel::MeasurementStartDate() const {
  return m_Part->MeasurementStartDate.value_or(QDateTime::currentDateTime());
}

void TremoraDataModel::StartRecording() {
  if (m_AutoRecord) return;
  Change([&] {
    bool const isFirst = !HasRecording();
    m_Storage.Clear();
    // The temperatures belong to the recording that was erased. Before the first recording, they may have been entered
    // for it, and in a copy, the start temperature may have been.
    if (!isFirst && !m_Part->IsStartTemperatureNew) m_Part->StartTemperature = NAN;
    if (!isFirst) m_Part->StopTemperature = NAN;
    m_Part->Detectors.clear();
    m_Part->AreValuesCopied = m_Part->IsStartTemperatureNew = false;
    m_Part->GraphIntervalStartIndex = m_Part->GraphIntervalEndIndex = -1;
    BeginNow();
    m_Part->MeasurementStopDate.reset();
    m_Part->UsedSampleInterval = m_Part->WantedSampleInterval;
    SetField(m_AutoRecord, true, "AutoRecord");
  });
}

void TremoraDataModel::StopRecording() {
  if (!m_AutoRecord) return;
  QDateTime const end = QDateTime::currentDateTime();
  // The clock may have been set meanwhile: without a battery of its own, it starts in 1970.
  QDateTime const start = end.addMSecs(std::llround(-1000 * m_Recorded.Since(m_Frames.Time())));
  if (std::abs(MeasurementStartDate().secsTo(start)) >= 60) Change(m_Part->MeasurementStartDate, start);
  SetMeasurementStopDate(end);
  SetField(m_AutoRecord, false, "AutoRecord");
}

void TremoraDataModel::BeginNow() {
  NextAutoRecMeasurementTime = m_Frames.Time();
  m_Recorded.Next(m_Frames.Time());
  m_Part->MeasurementStartDate = QDateTime::currentDateTime();
}

std::set<int> TremoraDataModel::ListOfDetectorSerials() const {
  std::set<int> serials;
  if (m_Part->AreValuesCopied) return serials;
  for (DetectorInfo const& detector : Detectors()) serials.insert(detector.SerialNumber);
  return serials;
}

void TremoraDataModel::AddPoint(DataPoint const& point) {
  if (IsLocked()) return;
  m_Storage.AddPoint(point);
  UpdateNeeded();
  // This also syncs the new line to the disk: an empty battery must not cost the last half minute.
  m_Sessions.AutoSave(0);
}

double TremoraDataModel::RatioOf(int index, double unset) const {
  return XAxisMax() > 1 && index > 0 ? (index - 1.0) / (XAxisMax() - 1) : unset;
}

double TremoraDataModel::GetOffset(std::int32_t serialNumber, QString const& property) const {
  auto const detector = std::ranges::find(Detectors(), serialNumber, &DetectorInfo::SerialNumber);
  auto const* const stored =
      detector != Detectors().end() ? detector->StaticProperties.Get("offset." + property) : nullptr;
  auto const* const offset = stored ? std::get_if<double>(&stored->Value()) : nullptr;
  return offset ? *offset : 0;
}

}  // namespace Kavrel::Orvo::Tremora
