#pragma once

#include "reports/ReportTable.h"

// The table rows of values reports. Texts are already in the user's units.
namespace Kavrel::Orvo {

// The reading of one slot in one recorded value.
struct SavedValueRow {
  int PointNumber = 0, Index = 0;
  QString IndexLabel{}, Label{};
  QString V{}, H{}, Incl{}, TiltX{}, TiltY{}, TiltZ{}, IncZY{}, IncZX{};
  bool FirstRowForIndex = false;
  QString Comment{};

  static std::vector<ReportColumn<SavedValueRow>> Columns();
};

// The comment of one recorded value; the index counts from 1.
struct ValueDataRow {
  int Index = 0;
  QString Comment{};

  static std::vector<ReportColumn<ValueDataRow>> Columns();
};

// The device in one slot.
struct DeviceRow {
  QString SlotName{}, DeviceName{}, SerialNumber{}, ElapsedCalibrationTime{};
  bool IsLaser = false;

  static std::vector<ReportColumn<DeviceRow>> Columns();
};

}  // namespace Kavrel::Orvo
