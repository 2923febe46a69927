#pragma once

#include "programs/vibration/VibDataModel.h"
#include "reports/ReportViewModelBase.h"

namespace Kavrel::Orvo::Vib {

// The tags of the vibration report.
class VibReportViewModel : public ReportViewModelBase {
 public:
  VibReportViewModel(ReportContext const& context, VibDataModel const& dataModel)
      : ReportViewModelBase(context), m_DataModel(dataModel) {}

  void DeclareTags(ReportTags& tags) override;

  // Of all readings; empty without one.
  QString DetectorSerialNumbers() const;
  // Number, comment, acceleration, bearing value, velocity, 1x, 2x, 3x, speed, date and time of each reading. With
  // their units, velocities and accelerations are no numbers for a spreadsheet.
  ReportTableList ValuesTable(bool hasUnits) const;

 private:
  QString VelocityUnit() const { return UnitText(Quantity::Velocity, Classification::Small); }
  QString AccelerationUnit() const { return UnitText(Quantity::Acceleration, Classification::Medium); }

  VibDataModel const& m_DataModel;
};

}  // namespace Kavrel::Orvo::Vib
