#pragma once

#include "app/KeyListener.h"
#include "foundation/ThreadHelper.h"
#include "gui/dialogs/global/PowerMenuVM.h"
#include "gui/dialogs/popups/Dialog.h"
#include "gui/dialogs/popups/PopupStack.h"
#include "persistence/files/Storage.h"

namespace Kavrel::Orvo {

// Warns once in each discharge when the battery is low, and opens the power menu on the display unit's power key.
class PowerManager {
 public:
  static constexpr char const* MODULE = "Power";

  static constexpr int LowBatteryPercent = 9;
  // A battery that is fuller by more than this was charged, while the display unit slept.
  static constexpr int ChargedPercent = 10;
  static constexpr Qt::Key PowerButton = Qt::Key_F11;

  PowerManager(Host& host, KeyListener& keys, FrameLoop& frames, PopupStack& popups, Storage const& storage,
               ThreadHelper& background);

 private:
  void BatteryChangedHandler(BatteryCharge const& battery);
  void OnKeyDown(int key);
  Routine TakeScreenShot();

  Host& m_Host;
  PopupStack& m_Popups;
  Storage const& m_Storage;
  ThreadHelper& m_Background;

  bool m_ShallShowLowBatteryDialog = true;
  int m_LastPercent = 100;
  QPointer<Dialog> m_LowBatteryDialog;
  QPointer<PowerMenuVM> m_PowerMenu;
  bool m_ScreenShotRequested = false;
  Subscription m_ScreenShotRequest;
  Subscription m_BatteryChanged;
  Subscription m_KeyDown;
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo
