#pragma once

#include "devices/services/devices/LaserSettingsService.h"
#include "persistence/document/LaserCalibration.h"
#include "persistence/document/MachinePart.h"

namespace Kavrel::Orvo {

// Recorded values of up to four devices.
struct ValuesPart : MachinePart, DataStoragePart, LaserSettings {
  // For a new measurement; the plain constructor gives what older files lack.
  static std::shared_ptr<ValuesPart> CreateNew();

  std::vector<LaserCalibration> LaserCalibrations;  // one for each laser
  std::map<int, QString> Comments;                  // by line of the data-point file
  std::vector<int> Deleted;                         // lines that the user has deleted
  int NumberOfSlots = 0;                            // 0 in files of version 7 and older
  std::map<std::int32_t, double> OffsetX, OffsetY;  // zero offsets by serial number
  bool AutoRecordUsed = false;

  bool IsV7OrOlder = false;  // set while such a measurement is open; not stored
};
void DescribeXml(XmlTable<ValuesPart>& xml);

}  // namespace Kavrel::Orvo
