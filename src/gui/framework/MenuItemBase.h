#pragma once

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// One entry of a menu.
class MenuItemBase : public ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("View models come from C++")
  NOTIFIED(QString, ComponentName)
  NOTIFIED(QString, Title)
  NOTIFIED(QString, Icon)
  NOTIFIED(bool, IsEnabled, true)

 public:
  using ViewModelBase::ViewModelBase;
};

}  // namespace Kavrel::Orvo
