#include "programs/service/pages/DisplayUnitPages.h"

#include <QDir>

#include "platform/Files.h"
#include "platform/RuntimeDevice.h"

namespace Kavrel::Orvo::Service {

std::vector<std::unique_ptr<Row>> FileContents(QString const& folder) {
  constexpr qint64 Limit = 64 * 1024;  // bytes
  std::vector<std::unique_ptr<Row>> rows;
  for (QFileInfo const& file : QDir(folder).entryInfoList(QDir::Files, QDir::Name)) {
    if (file.fileName() == "power" || file.fileName() == "uevent") continue;
    rows.push_back(std::make_unique<Row>(file.fileName(), [path = file.filePath()] {
      try {
        return QString::fromUtf8(ReadFile(path, Limit)).trimmed();
      } catch (FileError const& error) {
        return QString::fromUtf8(error.what());
      }
    }));
  }
  return rows;
}

void PlatformVM::OnEnter() {
  SetFolder(RuntimeDevice(Services.Host).PlatformDevicePath());
  Items.Reset(FileContents(Folder()));
}

void BatteryCalibrationVM::OnEnter() {
  auto const show = [this](BatteryCharge const& charge) {
    SetPercent(charge.Percent);
    SetIsCharging(charge.IsCharging);
  };
  show(Services.Host.BatteryState().value_or(BatteryCharge{-1}));
  WhileShown(Services.Host.BatteryChanged, show);
}

void OrvoRudSetupVM::OnEnter() { SetIsDoNotDisturbEnabled(Services.Host.GetDoNotDisturbStatus()); }

void OrvoRudSetupVM::SetDoNotDisturb(bool isOn) {
  Services.Host.SetDoNotDisturb(isOn);
  SetIsDoNotDisturbEnabled(isOn);
}

void OrvoRudSetupVM::SetPermission() { Services.Host.SetPermissionForDoNotDisturb(); }

}  // namespace Kavrel::Orvo::Service
