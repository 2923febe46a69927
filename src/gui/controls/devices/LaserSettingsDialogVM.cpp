#include "gui/controls/devices/LaserSettingsDialogVM.h"

#include "devices/services/devices/DeviceMarketInfo.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {

static QString TitleOf(IDevice const& device, Lexicon const& texts) {
  QString const name = DeviceMarketInfo::GetDeviceProductName(device, texts);
  QString const title = texts["LiveDevice_Laser_Settings_Header"] + " - " + name;
  return device.IsDemo() ? title : title + ' ' + QString::number(device.SerialNumber());
}

static char const* FilterText(DeviceFilter filter) {
  switch (filter) {
    case DeviceFilter::Medium:
      return "LiveDevice_Laser_Settings_Filter_Medium";
    case DeviceFilter::High:
      return "LiveDevice_Laser_Settings_Filter_High";
    default:
      return "LiveDevice_Laser_Settings_Filter_Low";
  }
}

static char const* ViewText(DeviceView view) {
  switch (view) {
    case DeviceView::LaserTilt:
      return "LiveDevice_Laser_Settings_View_SpiritLevels";
    case DeviceView::LaserTiltLowRes:
      return "LiveDevice_Laser_Settings_View_MeasurementValues";
    case DeviceView::LaserTiltRing:
      return "LiveDevice_Laser_Settings_View_CrossView";
    case DeviceView::LaserConfig:
      return "LiveDevice_Laser_Settings_View_Status";
    case DeviceView::LaserSystemInfo:
      return "LiveDevice_Laser_Settings_View_SystemInfo";
    default:
      return nullptr;
  }
}

LaserSettingsDialogVM::LaserSettingsDialogVM(IDevice& device, LaserSettingsService& laserSettings, PopupStack& popups)
    : Title(TitleOf(device, popups.Texts)), m_Device(device), m_LaserSettings(laserSettings), m_Popups(popups) {
  m_Events.push_back(m_LaserSettings.Storage.LaserSettingsChanged.Subscribe([this] { Q_EMIT SettingsChanged(); }));
  m_Events.push_back(m_Device.StateChanged.Subscribe([this](IDevice&) { Q_EMIT DeviceIsOnlineChanged(); }));

  Lexicon const& texts = m_Popups.Texts;
  auto const warningFailed = [this, &texts](char const* message) {
    return [this, &texts, message](std::int32_t laser, bool isEnabled) {
      Alert(message, texts[isEnabled ? "LiveDevice_Laser_Settings_Enabled" : "LiveDevice_Laser_Settings_Disabled"],
            QString::number(laser));
    };
  };
  m_Events.push_back(
      m_LaserSettings.SetShakeWarningFailed.Subscribe(warningFailed("LiveDevice_Laser_Settings_Set_Shake_Fail")));
  m_Events.push_back(
      m_LaserSettings.SetTempWarningFailed.Subscribe(warningFailed("LiveDevice_Laser_Settings_Set_Temp_Fail")));
  m_Events.push_back(
      m_LaserSettings.SetFilterLevelFailed.Subscribe([this, &texts](std::int32_t laser, DeviceFilter filter) {
        Alert("LiveDevice_Laser_Settings_Set_Filter_Fail", QString::number(laser), texts[FilterText(filter)]);
      }));
  // Names the view that the lasers keep.
  m_Events.push_back(m_LaserSettings.SetDeviceViewFailed.Subscribe([this, &texts](std::int32_t laser,
                                                                                  Orvo::DeviceView) {
    char const* const kept = ViewText(Settings().DeviceView);
    Alert("LiveDevice_Laser_Settings_Set_DisplayView_Failed", QString::number(laser), kept ? texts[kept] : QString());
  }));
}

QString LaserSettingsDialogVM::FilterLevel() const { return EnumName(Settings().FilterLevel); }
QString LaserSettingsDialogVM::DeviceView() const { return EnumName(Settings().DeviceView); }

void LaserSettingsDialogVM::SetShakeWarning(QVariant const& value) {
  if (value.typeId() == QMetaType::Bool) m_LaserSettings.SetShakeWarnings(value.toBool());
}

void LaserSettingsDialogVM::SetTempWarning(QVariant const& value) {
  if (value.typeId() == QMetaType::Bool) m_LaserSettings.SetTempWarnings(value.toBool());
}

void LaserSettingsDialogVM::SetFilterLevel(QVariant const& value) {
  if (auto const filter = EnumFromName<DeviceFilter>(value.toString())) m_LaserSettings.SetFilterLevels(*filter);
}

void LaserSettingsDialogVM::SetDeviceView(QVariant const& value) {
  if (auto const view = EnumFromName<Orvo::DeviceView>(value.toString())) m_LaserSettings.SetDeviceView(*view);
}

void LaserSettingsDialogVM::Alert(char const* message, QString const& first, QString const& second) {
  AlertDialogBuilder(m_Popups).Message(Format(m_Popups.Texts[message], first, second)).Show();
}

}  // namespace Kavrel::Orvo
