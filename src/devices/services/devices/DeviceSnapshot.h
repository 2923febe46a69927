#pragma once

#include "devices/services/devices/DetectorInfo.h"
#include "devices/services/devices/IDevice.h"

namespace Kavrel::Orvo {

// A unit at the time of a reading: `snapshot->Function<Battery>()`. It reads the living unit, which must outlast it,
// so take what you need in the same turn.
class DeviceSnapshot {
 public:
  explicit DeviceSnapshot(IDevice const& device) : m_Device(device), m_Timestamp(QDateTime::currentDateTimeUtc()) {}

  IDevice const* operator->() const { return &m_Device; }
  QDateTime const& Timestamp() const { return m_Timestamp; }

  // What a measurement stores of the unit. Throws for the kinds that no measurement stores.
  DetectorInfo CreateDeviceInfo(QString const& slotName) const;

 private:
  IDevice const& m_Device;
  QDateTime m_Timestamp;
};

}  // namespace Kavrel::Orvo
