#pragma once

#include "programs/service/Row.h"
#include "programs/service/ServicePage.h"

// The service pages about the display unit itself.
namespace Kavrel::Orvo::Service {

// A row for each file of a folder, except "power" and "uevent". Its value is the file's text, or why it can't be read.
std::vector<std::unique_ptr<Row>> FileContents(QString const& folder);

// The files in which the display unit's system describes its hardware.
class PlatformVM : public ServicePage {
  Q_OBJECT
  VIEW("Orvo/Service/PlatformPage.qml")
  NOTIFIED_READONLY(QString, Folder)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Items READ GetItems CONSTANT)
  COMMAND(UpdateCommand, [this] {
    for (auto const& item : Items) item->Update();
  })

 public:
  using ServicePage::ServicePage;
  void OnEnter() override;

  ObjectListModel<Row> Items;

 private:
  ObjectListModelBase* GetItems() { return &Items; }
};

// Shows the charge while the technician takes the battery through a full cycle.
class BatteryCalibrationVM : public ServicePage {
  Q_OBJECT
  VIEW("Orvo/Service/BatteryCalibration.qml")
  NOTIFIED_READONLY(int, Percent, -1)  // negative without a battery
  NOTIFIED_READONLY(bool, IsCharging)

 public:
  using ServicePage::ServicePage;
  void OnEnter() override;
};

class OrvoRudSetupVM : public ServicePage {
  Q_OBJECT
  VIEW("Orvo/Service/OrvoRudSetup.qml")
  NOTIFIED_READONLY(bool, IsDoNotDisturbEnabled)
  // The parameter "true" switches it on, any other off.
  COMMAND(SetDoNotDisturbCommand, [this](QVariant const& isOn) { SetDoNotDisturb(isOn.toString() == "true"); })
  COMMAND(SetPermissionForDoNotDisturbCommand, [this] { SetPermission(); })

 public:
  using ServicePage::ServicePage;
  void OnEnter() override;

 private:
  void SetDoNotDisturb(bool isOn);
  void SetPermission();
};

}  // namespace Kavrel::Orvo::Service
