#include "programs/vibration/VibReportViewModel.h"

#include "configuration/SettingsManager.h"
#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo::Vib {

void VibReportViewModel::DeclareTags(ReportTags& tags) {
  ReportViewModelBase::DeclareTags(tags);
  tags.Value("DETECTORSERIALNUMBERS", [this] { return DetectorSerialNumbers(); });
  tags.Table("tblvalues", [this] { return ValuesTable(true); });
  tags.Table("PlainValues", [this] { return ValuesTable(false); });
  tags.Value("velocityunit", [this] { return VelocityUnit(); });
  tags.Value("accelerationunit", [this] { return AccelerationUnit(); });
}

QString VibReportViewModel::DetectorSerialNumbers() const {
  std::vector<std::int32_t> numbers;
  for (VibDetectorValue const& reading : m_DataModel.DetectorValues()) numbers.push_back(reading.SerialNumber);
  return GetDetectorDisplayName(numbers);
}

ReportTableList VibReportViewModel::ValuesTable(bool hasUnits) const {
  auto const velocity = [&](double value, Classification classification) -> QString {
    return ValueText(value, Quantity::Velocity, classification) + (hasUnits ? ' ' + VelocityUnit() : QString());
  };
  ReportTableList rows;
  for (VibDetectorValue const& reading : m_DataModel.DetectorValues()) {
    QString comment = QString(reading.Notes).replace("\r\n", " ").replace('\n', ' ');
    if (!comment.isEmpty()) comment.prepend(Context.Lexicon["Comments"] + ' ');
    QString const acceleration = ValueText(reading.Acceleration, Quantity::Acceleration, Classification::Medium) +
                                 (hasUnits ? ' ' + AccelerationUnit() : QString());
    rows.push_back({static_cast<int>(rows.size()) + 1, comment, acceleration, QString::number(reading.BDU),
                    velocity(reading.Velocity, Classification::Medium), velocity(reading.OneX, Classification::Small),
                    velocity(reading.TwoX, Classification::Small), velocity(reading.ThreeX, Classification::Small),
                    ValueText(reading.RPM, Quantity::Frequency, Classification::Small), TimeText(reading.TimeStamp)});
  }
  return rows;
}

}  // namespace Kavrel::Orvo::Vib
