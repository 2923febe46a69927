// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include "gui/controls/devices/DeviceListWidgetVM.h"
#include "gui/dialogs/sidebar/SidebarMenuVM.h"

namespace Kavrel::Orvo {

class DeviceSuperSystem;

// The page of the detectors and lasers that are in reach, which no menu lists. It replaces the device slots.
class DeviceListSettingsVM : public SideMenuItemBase {
  Q_OBJECT
  VIEW("Orvo/System/DeviceListSettings.qml")
  // Null unless the page is shown.
  Q_PROPERTY(Kavrel::Orvo::DeviceListWidgetVM* DeviceList READ DeviceList NOTIFY DeviceListChanged)

 public:
  DeviceListSettingsVM(DeviceSuperSystem& devices, Lexicon const& lexicon);

  DeviceListWidgetVM* DeviceList() const { return m_DeviceList.get(); }
  Q_SIGNAL void DeviceListChanged();

  void OnEnter() override;
  void OnExit() override;

 private:
  DeviceSuperSystem& m_Devices;
  Lexicon const& m_Lexicon;
  QScopedPointer<DeviceListWidgetVM, QScopedPointerDeleteLater> m_DeviceList;
};

}  // namespace Kavrel::Orvo
