#pragma once

#include "gui/dialogs/input/InputFieldVM.h"
#include "gui/dialogs/sidebar/SideMenuItems.h"
#include "programs/belt/pages/PulvoPageVM.h"

namespace Kavrel::Orvo::Pulvo {

class PulvoToleranceViewVM;

// The side of the movable machine, the distance between its feet, and a "+" menu for each sheave.
class PreparePageVM : public PulvoPageVM {
  Q_OBJECT
  VIEW("Orvo/Belt/PreparePage.qml")
  // Exactly one of these three is true.
  NOTIFIED_READONLY(bool, IsAutoOriented)
  NOTIFIED_READONLY(bool, IsLeftOriented)
  NOTIFIED_READONLY(bool, IsRightOriented)
  NOTIFIED(bool, VeruButtonsVisible, true)
  Q_PROPERTY(Kavrel::Orvo::InputFieldVM* F2Distance READ GetF2Distance CONSTANT)
  COMMAND(AutoCommand, [this] { SetOrientation({}); })
  COMMAND(LeftCommand, [this] { SetOrientation(true); })
  COMMAND(RightCommand, [this] { SetOrientation(false); })
  COMMAND(MVeruMenuCommand, [this] { Send(PulvoFSMEvent::MVeruMenu); })
  COMMAND(SVeruMenuCommand, [this] { Send(PulvoFSMEvent::SVeruMenu); })
  COMMAND(MeasureCommand, [this] { Send(PulvoFSMEvent::Measure); })

 public:
  PreparePageVM(ApplicationServices const& services, PulvoProgram& owner);

  void OnEnter() override;
  void SetEnteringDistance(bool isEntering);

  PulvoToleranceViewVM& Tolerances() { return *m_Tolerances; }

  InputFieldVM F2Distance;
  SidebarMenuVM MVeruMenu, SVeruMenu;

 private:
  InputFieldVM* GetF2Distance() { return &F2Distance; }
  void FillMenus();
  void LinkInputs(SidebarMenuVM& menu);
  void CloseVeruMenu();
  // No side: the device's inclination decides.
  void SetOrientation(std::optional<bool> isLeft);
  void Update();
  // Like MissingWidthText; also names both widths while they change the offset: the sheaves may have been replaced.
  QString WidthText() const;

  QList<DoubleInputVM*> m_Inputs;
  PulvoToleranceViewVM* m_Tolerances = nullptr;  // an item of MVeruMenu
};

}  // namespace Kavrel::Orvo::Pulvo
