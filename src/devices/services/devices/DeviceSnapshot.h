#pragma once

#include "devices/services/devices/DetectorInfo.h"
#include "devices/services/devices/IDevice.h"

namespace Kavrel::Orvo {

// A device at the time of a reading: `snapshot->Function<Battery>()`. It reads the live device, which must outlive it,
// so take what you need within the same frame.
class DeviceSnapshot {
 public:
  explicit DeviceSnapshot(IDevice const& device) : m_Device(device), m_Timestamp(QDateTime::currentDateTimeUtc()) {}

  IDevice const* operator->() const { return &m_Device; }
  QDateTime const& Timestamp() const { return m_Timestamp; }

  // What a measurement stores of the device. Throws for the kinds that no measurement stores.
  DetectorInfo CreateDeviceInfo(QString const& slotName) const;

 private:
  IDevice const& m_Device;
  QDateTime m_Timestamp;
};

}  // namespace Kavrel::Orvo
