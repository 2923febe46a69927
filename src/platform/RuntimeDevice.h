#pragma once

#include "platform/Host.h"

namespace Kavrel::Orvo {

enum class RuntimeDeviceType { OrvoPasRev2, OrvoRudRev1, ThirdParty };

// What the application runs on: one of the maker's display units, or any other device.
class RuntimeDevice {
 public:
  explicit RuntimeDevice(Host const& host);

  RuntimeDeviceType const DeviceType;
  bool IsOrvoPas() const { return DeviceType == RuntimeDeviceType::OrvoPasRev2; }
  bool IsOrvoRud() const { return DeviceType == RuntimeDeviceType::OrvoRudRev1; }
  bool IsThirdParty() const { return DeviceType == RuntimeDeviceType::ThirdParty; }

  // Of the display unit's operating system, as its updates count; "-1" on other devices.
  QString SystemVersion() const;
  // The folder of the files below.
  QString PlatformDevicePath() const;
  // A fact that the display unit's system keeps in a file of that name; empty when there is none.
  QString PlatformProperty(QString const& name) const;

 private:
  Host const& m_Host;
};

}  // namespace Kavrel::Orvo
