#pragma once

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// One entry of a menu.
class MenuItemBase : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(QString, ComponentName)
  NOTIFIED(QString, Title)
  NOTIFIED(QString, Icon)
  NOTIFIED(bool, IsEnabled, true)
  // The path of its row, relative to the menu.
  Q_PROPERTY(QString ComponentPath READ ComponentPath NOTIFY ComponentNameChanged)

 public:
  explicit MenuItemBase(QString componentName = {}, QString icon = {}, QString title = {})
      : m_ComponentName(std::move(componentName)), m_Title(std::move(title)), m_Icon(std::move(icon)) {}

  QString ComponentPath() const { return "./" + ComponentName(); }
};

}  // namespace Kavrel::Orvo
