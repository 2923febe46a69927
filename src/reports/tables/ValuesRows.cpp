#include "reports/tables/ValuesRows.h"

namespace Kavrel::Orvo {

std::vector<ReportColumn<SavedValueRow>> SavedValueRow::Columns() {
  using Self = SavedValueRow;
  return {{"PointNumber", &Self::PointNumber},
          {"Index", &Self::Index},
          {"IndexLabel", &Self::IndexLabel},
          {"Label", &Self::Label},
          {"V", &Self::V},
          {"H", &Self::H},
          {"Incl", &Self::Incl},
          {"TiltX", &Self::TiltX},
          {"TiltY", &Self::TiltY},
          {"TiltZ", &Self::TiltZ},
          {"IncZY", &Self::IncZY},
          {"IncZX", &Self::IncZX},
          {"FirstRowForIndex", &Self::FirstRowForIndex},
          {"Comment", &Self::Comment}};
}

std::vector<ReportColumn<ValueDataRow>> ValueDataRow::Columns() {
  using Self = ValueDataRow;
  return {{"Index", &Self::Index}, {"Comment", &Self::Comment}};
}

std::vector<ReportColumn<DeviceRow>> DeviceRow::Columns() {
  using Self = DeviceRow;
  return {{"SlotName", &Self::SlotName},
          {"DeviceName", &Self::DeviceName},
          {"SerialNumber", &Self::SerialNumber},
          {"ElapsedCalibrationTime", &Self::ElapsedCalibrationTime},
          {"IsLaser", &Self::IsLaser}};
}

}  // namespace Kavrel::Orvo
