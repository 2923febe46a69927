#pragma once

#include "reports/ReportTable.h"

// The table rows of straightness reports. Texts are already in the user's units.
namespace Kavrel::Orvo {

// One measured point; the index counts from 1.
struct StraightnessReportPointRow {
  int Index = 0;
  QString Distance{}, V{}, H{};
  bool IsReference = false, HasToleranceV = false, HasToleranceH = false, StatusV = false, StatusH = false;
  QString Name{};

  bool operator==(StraightnessReportPointRow const& other) const {
    return Index == other.Index && Distance == other.Distance && V == other.V && H == other.H;
  }
  static std::vector<ReportColumn<StraightnessReportPointRow>> Columns();
};

// One statistic, such as the maximum.
struct StraightnessStatTableRow {
  int Index = 0;
  QString Name{}, V{}, H{};

  bool operator==(StraightnessStatTableRow const&) const = default;
  static std::vector<ReportColumn<StraightnessStatTableRow>> Columns();
};

}  // namespace Kavrel::Orvo
