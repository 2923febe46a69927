#include "platform/RuntimeDevice.h"

#include "platform/Files.h"

namespace Kavrel::Orvo {

static RuntimeDeviceType TypeOf(QString const& product) {
  if (product == "msm8996") return RuntimeDeviceType::OrvoPasRev2;
  if (product == "rq17") return RuntimeDeviceType::OrvoRudRev1;
  return RuntimeDeviceType::ThirdParty;
}

RuntimeDevice::RuntimeDevice(Host const& host)
    : DeviceType(TypeOf(host.SystemProperty("ro.product.device"))), m_Host(host) {}

QString RuntimeDevice::SystemVersion() const {
  if (IsOrvoPas()) return m_Host.SystemProperty("ro.build.id");
  if (IsOrvoRud()) return m_Host.SystemProperty("ro.amobile.software.version").section('.', 0, 0).mid(1);  // "V2.3.1"
  return "-1";
}

QString RuntimeDevice::PlatformDevicePath() const {
  return IsOrvoPas() ? "/sys/class/i2c-dev/i2c-10/device/10-0031" : "/mockwren";
}

QString RuntimeDevice::PlatformProperty(QString const& name) const {
  constexpr qint64 Limit = 64 * 1024;  // bytes
  try {
    return QString::fromUtf8(ReadFile(PathBelow(PlatformDevicePath(), name), Limit)).trimmed();
  } catch (FileError const&) {
    return {};
  }
}

void RuntimeDevice::SetPlatformProperty(QString const& name, QString const& value) const {
  try {
    WriteFile(PathBelow(PlatformDevicePath(), name), value.toUtf8());
  } catch (FileError const&) {
  }
}

}  // namespace Kavrel::Orvo
