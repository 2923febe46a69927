#include "programs/indexing/laser/OffsetBackup.h"

#include "configuration/ConfigManager.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo::Indexing::OffsetBackup {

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

QString StorageId(SpiritLevelDirection direction) { return "laser.offsetbackups." + EnumName(direction).toLower(); }

QString CalibrationTime(IDevice const& laser, SpiritLevelDirection direction) {
  return LaserAxis(laser, direction).Calibration.TimeStamp().toString("yyyy-MM-dd HH:mm:ss");
}

}  // namespace

void Keep(ConfigManager& config, IDevice const& laser, SpiritLevelDirection direction, AxisValues const& offsets) {
  if (Find(config, laser, direction)) return;
  auto backups = config.LoadConfig<Backups>(StorageId(direction));
  backups.push_back({laser.SerialNumber(), offsets.Tilt, offsets.Inclinometer, CalibrationTime(laser, direction)});
  config.SaveConfig(StorageId(direction), backups);
  config.WaitForDisk();  // the caller overwrites the laser's offsets next
}

std::optional<AxisValues> Find(ConfigManager& config, IDevice const& laser, SpiritLevelDirection direction) {
  for (LaserOffsets const& backup : config.LoadConfig<Backups>(StorageId(direction))) {
    if (backup.SerialNumber != laser.SerialNumber()) continue;
    if (backup.CalibrationTime == CalibrationTime(laser, direction))
      return AxisValues{backup.Tilt, backup.Inclinometer};
    Forget(config, laser.SerialNumber(), direction);
  }
  return {};
}

void Forget(ConfigManager& config, std::int32_t serialNumber, SpiritLevelDirection direction) {
  auto backups = config.LoadConfig<Backups>(StorageId(direction));
  if (std::erase_if(backups, [&](auto const& backup) { return backup.SerialNumber == serialNumber; }) > 0)
    config.SaveConfig(StorageId(direction), backups);
}

}  // namespace Kavrel::Orvo::Indexing::OffsetBackup
