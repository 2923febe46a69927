#pragma once

#include "platform/FrameLoop.h"
#include "platform/Host.h"

namespace Kavrel::Orvo {

// A Linux machine with simulated devices: it knows its battery, disk and memory, scales pictures and opens files with
// the desktop's programs. Everything else is reported as not available.
class LinuxHost : public Host {
 public:
  explicit LinuxHost(FrameLoop& loop, QString powerSupplyFolder = QStringLiteral("/sys/class/power_supply"));
  ~LinuxHost() override;

  bool ResizeImage(QString const& path, QString const& saveToPath, int maxSize) override;
  bool Open(SharedFile const& file) override;
  std::optional<BatteryCharge> BatteryState() const override;
  std::optional<qint64> FreeSpace(QString const& path) const override;
  int GetMemoryInfoTotalPss() const override;
  QString SystemProperty(QString const& name) const override;

 private:
  void ReportBattery();

  FrameLoop& m_Loop;
  QString m_PowerSupplyFolder;
  FrameLoop::Ticket m_Watch;
  std::optional<BatteryCharge> m_Reported;
};

}  // namespace Kavrel::Orvo
