#include "reports/tables/StraightnessRows.h"

namespace Kavrel::Orvo {

std::vector<ReportColumn<StraightnessReportPointRow>> StraightnessReportPointRow::Columns() {
  using Self = StraightnessReportPointRow;
  return {{"Index", &Self::Index},
          {"Distance", &Self::Distance},
          {"V", &Self::V},
          {"H", &Self::H},
          {"IsReference", &Self::IsReference},
          {"HasToleranceV", &Self::HasToleranceV},
          {"HasToleranceH", &Self::HasToleranceH},
          {"StatusV", &Self::StatusV},
          {"StatusH", &Self::StatusH},
          {"Name", &Self::Name}};
}

std::vector<ReportColumn<StraightnessStatTableRow>> StraightnessStatTableRow::Columns() {
  using Self = StraightnessStatTableRow;
  return {{"Index", &Self::Index}, {"Name", &Self::Name}, {"V", &Self::V}, {"H", &Self::H}};
}

}  // namespace Kavrel::Orvo
