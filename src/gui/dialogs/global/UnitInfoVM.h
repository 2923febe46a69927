#pragma once

#include "configuration/SettingsManager.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// The unit of lengths, for the corner of the frame.
class UnitInfoVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Dialogs/UnitInfo.qml")
  NOTIFIED_READONLY(QString, Content)

 public:
  explicit UnitInfoVM(SettingsManager& settings)
      : m_Content(settings.CurrentUnitSystemShortString()),
        m_Settings(settings.SubscribePropertyChanged("CurrentUnitSystemShortString", [this, &settings] {
          SetContent(settings.CurrentUnitSystemShortString());
        })) {}

 private:
  Subscription m_Settings;
};

}  // namespace Kavrel::Orvo
