#include "programs/values/OffsetBackup.h"

#include "configuration/ConfigManager.h"
#include "devices/services/devices/IDevice.h"
#include "devices/services/functions/Operation.h"

namespace Kavrel::Orvo::Values::OffsetBackup {

struct LaserOffsets {
  std::int32_t SerialNumber = 0;
  double Tilt = 0, Inclinometer = 0;
  QString CalibrationTime;  // of the calibration that the offsets belong to
};

void DescribeXml(XmlTable<LaserOffsets>& xml) {
  xml.Element("SerialNumber", &LaserOffsets::SerialNumber);
  xml.Element("Tilt", &LaserOffsets::Tilt);
  xml.Element("Inclinometer", &LaserOffsets::Inclinometer);
  xml.Element("CalibrationTime", &LaserOffsets::CalibrationTime);
}

namespace {

using Backups = std::vector<LaserOffsets>;
QString const StorageId = QStringLiteral("values.offsetbackups");

QString CalibrationTime(IDevice const& laser) {
  return laser.Function<Operation>()->ZAxis.TimeStamp().toString("yyyy-MM-dd HH:mm:ss");
}

}  // namespace

void Keep(ConfigManager& config, IDevice const& laser, VerticalOffsets const& offsets) {
  if (Find(config, laser)) return;
  auto backups = config.LoadConfig<Backups>(StorageId);
  backups.push_back({laser.SerialNumber(), offsets.Tilt, offsets.Inclinometer, CalibrationTime(laser)});
  config.SaveConfig(StorageId, backups);
}

std::optional<VerticalOffsets> Find(ConfigManager& config, IDevice const& laser) {
  for (LaserOffsets const& backup : config.LoadConfig<Backups>(StorageId)) {
    if (backup.SerialNumber != laser.SerialNumber()) continue;
    if (backup.CalibrationTime == CalibrationTime(laser)) return VerticalOffsets{backup.Tilt, backup.Inclinometer};
    Forget(config, laser.SerialNumber());
  }
  return {};
}

void Forget(ConfigManager& config, std::int32_t serialNumber) {
  auto backups = config.LoadConfig<Backups>(StorageId);
  if (std::erase_if(backups, [&](auto const& backup) { return backup.SerialNumber == serialNumber; }) > 0)
    config.SaveConfig(StorageId, backups);
}

}  // namespace Kavrel::Orvo::Values::OffsetBackup
