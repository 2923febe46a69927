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

  // The version of the display unit's operating system, as its updates are numbered; "-1" on other devices.
  QString SystemVersion() const;
  // The folder with the files of the platform's properties.
  QString PlatformDevicePath() const;
  // The content of the file of that name; empty without such a file.
  QString PlatformProperty(QString const& name) const;
  // Writes the file. A property that cannot be written stays as it is.
  void SetPlatformProperty(QString const& name, QString const& value) const;

 private:
  Host const& m_Host;
};

}  // namespace Kavrel::Orvo
