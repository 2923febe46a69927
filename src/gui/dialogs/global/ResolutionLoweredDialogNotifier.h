#pragma once

#include "configuration/SettingsManager.h"
#include "gui/dialogs/popups/PopupStack.h"

namespace Kavrel::Orvo {

// Between Start and Stop, shows a message when a connected device has lowered the shown resolution.
class ResolutionLoweredDialogNotifier {
 public:
  ResolutionLoweredDialogNotifier(SettingsManager& settings, UnitAndResolutionHandler const& units, PopupStack& popups)
      : m_Settings(settings), m_Units(units), m_Popups(popups) {}

  void Start();
  void Stop() { m_Lowered.Reset(); }

 private:
  void Show(PredefinedResolutions before);

  SettingsManager& m_Settings;
  UnitAndResolutionHandler const& m_Units;
  PopupStack& m_Popups;
  Subscription m_Lowered;
};

}  // namespace Kavrel::Orvo
