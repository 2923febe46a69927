#pragma once

#include "devices/services/devices/IDevice.h"
#include "gui/framework/MenuItemBase.h"

namespace Kavrel::Orvo {

// An entry that a page or a live view adds to the menu of a device's slot.
class ContextMenuItemVM : public MenuItemBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::Command* Command READ GetCommand CONSTANT)
  NOTIFIED_READONLY(bool, IsVisible)

 public:
  // `show` decides for which device, or null, the entry is offered.
  ContextMenuItemVM(QString const& componentName, QString const& title, QString const& icon,
                    std::function<void(IDevice&)> action, std::function<bool(IDevice const*)> show)
      : Show(std::move(show)), m_Command([this, action = std::move(action)] {
          if (m_Device) action(*m_Device);
        }) {
    SetComponentName(componentName);
    SetTitle(title);
    SetIcon(icon);
  }

  std::function<bool(IDevice const*)> const Show;
  // The device that the entry acts on.
  IDevice* Device() const { return m_Device; }
  void SetDevice(IDevice* device) {
    m_Device = device;
    SetIsVisible(Show(device));
  }

 private:
  Kavrel::Orvo::Command* GetCommand() { return &m_Command; }

  IDevice* m_Device = nullptr;
  DelegateCommand m_Command;
};

}  // namespace Kavrel::Orvo
