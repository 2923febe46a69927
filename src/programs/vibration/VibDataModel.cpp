#include "programs/vibration/VibDataModel.h"

#include "persistence/session/SessionManager.h"

namespace Kavrel::Orvo::Vib {

VibDataModel::VibDataModel(SessionManager& sessions, VibMeasurementModel& measurementModel)
    : BaseDataModel(sessions),
      m_Part(sessions.CurrentSession()->GetPart<VibPart>()),
      m_ReadingArrived(measurementModel.ReadingArrived.Subscribe([this](auto const& probe) { Append(probe); })) {
  if (!m_Part) sessions.CurrentSession()->AddPart(m_Part = VibPart::CreateNew());
}

VibDetectorValue const* VibDataModel::LastDetectorValue() const {
  return DetectorValues().empty() ? nullptr : &DetectorValues().back();
}

// The number that the measurement's file keeps. Otherwise a reading could change when it is opened again.
static double Rounded(double value, int decimals) {
  double const factor = std::pow(10, decimals);
  return std::round(value * factor) / factor;
}

void VibDataModel::Append(VibDetectorModel const& probe) {
  VibDeviceData const& data = probe.DataMeasure;
  VibDetectorValue const reading{.SerialNumber = probe.SerialNumber(),
                                 .Velocity = Rounded(data.Velocity(), 3),
                                 .Acceleration = Rounded(data.Acceleration(), 3),
                                 .RPM = Rounded(data.RPM(), 3),
                                 .OneX = Rounded(data.OneX(), 1),
                                 .TwoX = static_cast<float>(data.TwoX()),
                                 .ThreeX = static_cast<float>(data.ThreeX()),
                                 .BDU = data.BDU(),
                                 .Notes = {},
                                 .TimeStamp = data.TimeStamp().toLocalTime()};
  bool const isAdded = Change([&] {
    m_Part->DetectorValues.push_back(reading);
    m_Part->AreValuesCopied = false;
  });
  if (isAdded) PointsChanged();
}

// Readings before the newest may be copied.
std::set<int> VibDataModel::ListOfDetectorSerials() const {
  if (m_Part->AreValuesCopied || DetectorValues().empty()) return {};
  return {LastDetectorValue()->SerialNumber};
}

QList<VibDetectorValue*> VibDataModel::PointsCollection() const {
  QList<VibDetectorValue*> readings;
  for (VibDetectorValue& reading : m_Part->DetectorValues) readings << &reading;
  return readings;
}

void VibDataModel::DeletePoint(int index) {
  auto& readings = m_Part->DetectorValues;
  if (index < 0 || index >= std::ssize(readings)) return;
  if (Change([&] { readings.erase(std::next(readings.begin(), index)); })) PointsChanged();
}

QString VibDataModel::GetComment(int index) const {
  auto const& readings = DetectorValues();
  return index >= 0 && index < std::ssize(readings) ? std::next(readings.begin(), index)->Notes : QString();
}

void VibDataModel::SetComment(int index, QString const& comment) {
  if (VibDetectorValue* const reading = PointsCollection().value(index)) Change(reading->Notes, comment);
}

}  // namespace Kavrel::Orvo::Vib
