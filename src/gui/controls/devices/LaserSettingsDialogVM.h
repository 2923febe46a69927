#pragma once

#include "devices/services/devices/LaserSettingsService.h"
#include "gui/dialogs/popups/PopupStack.h"

namespace Kavrel::Orvo {

// The settings that all laser transmitters of the measurement follow, opened from one of them.
class LaserSettingsDialogVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Controls/LaserSettingsDialog.qml")
  Q_PROPERTY(QString Title MEMBER Title CONSTANT)
  Q_PROPERTY(bool ShakeWarningEnabled READ ShakeWarningEnabled NOTIFY SettingsChanged)
  Q_PROPERTY(bool TempWarningEnabled READ TempWarningEnabled NOTIFY SettingsChanged)
  // By the names of DeviceFilter and DeviceView.
  Q_PROPERTY(QString FilterLevel READ FilterLevel NOTIFY SettingsChanged)
  Q_PROPERTY(QString DeviceView READ DeviceView NOTIFY SettingsChanged)
  Q_PROPERTY(bool ShakeWarningSettingsAccessible READ ShakeWarningSettingsAccessible CONSTANT)
  Q_PROPERTY(bool DeviceIsOnline READ DeviceIsOnline NOTIFY DeviceIsOnlineChanged)
  // With true or false.
  COMMAND(SetShakeWarningCommand, [this](QVariant const& value) { SetShakeWarning(value); })
  COMMAND(SetTempWarningCommand, [this](QVariant const& value) { SetTempWarning(value); })
  // With a name.
  COMMAND(SetFilterLevelCommand, [this](QVariant const& value) { SetFilterLevel(value); })
  COMMAND(SetDeviceViewCommand, [this](QVariant const& value) { SetDeviceView(value); })

 public:
  LaserSettingsDialogVM(IDevice& device, LaserSettingsService& laserSettings, PopupStack& popups);

  QString const Title;
  bool ShakeWarningEnabled() const { return Settings().ShakeWarningEnabled; }
  bool TempWarningEnabled() const { return Settings().TempWarningEnabled; }
  QString FilterLevel() const;
  QString DeviceView() const;
  bool ShakeWarningSettingsAccessible() const { return m_LaserSettings.ShakeWarningSettingsAccessible; }
  bool DeviceIsOnline() const { return m_Device.IsOnline(); }

  Q_SIGNAL void SettingsChanged();
  Q_SIGNAL void DeviceIsOnlineChanged();

 private:
  LaserSettings Settings() const { return m_LaserSettings.Storage.GetLaserSettings(); }
  void SetShakeWarning(QVariant const& value);
  void SetTempWarning(QVariant const& value);
  void SetFilterLevel(QVariant const& value);
  void SetDeviceView(QVariant const& value);
  void Alert(char const* message, QString const& first, QString const& second);

  IDevice& m_Device;
  LaserSettingsService& m_LaserSettings;
  PopupStack& m_Popups;
  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo
