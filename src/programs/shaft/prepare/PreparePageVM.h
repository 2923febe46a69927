#pragma once

#include "gui/dialogs/sidebar/SidebarMenuVM.h"
#include "gui/framework/focus/FocusManager.h"
#include "programs/shaft/prepare/FieldManager.h"
#include "programs/shaft/prepare/MountingQuestion.h"
#include "programs/shaft/prepare/SetupItemVM.h"
#include "programs/shaft/prepare/SetupPageVM.h"

namespace Kavrel::Orvo::Shaft {

// Where the user describes the setup: distances and speeds in fields, all else in the "+" menus.
class PreparePageVM : public SetupPageVM, public IFocusFinder {
  Q_OBJECT
  VIEW("Orvo/Shaft/PreparePage.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Fields READ GetFields CONSTANT)
  // The machines and couplings in sight.
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Items READ GetItems CONSTANT)
  Q_PROPERTY(bool IsTrain READ IsTrain CONSTANT)
  Q_PROPERTY(bool CanMirror READ CanMirror CONSTANT)
  // False while a "+" menu or the keypad is open.
  NOTIFIED(bool, ShowVeruButtons, true)
  NOTIFIED_READONLY(bool, ShowThermalIcon)
  // Targets are stored, but not used.
  NOTIFIED_READONLY(bool, ThermalIsOff)
  // Without and with the distances of machine 0.
  NOTIFIED_READONLY(bool, AllDistancesEntered)
  NOTIFIED_READONLY(bool, AllSDistancesEntered)
  // The measurement is finished, or all couplings are measured.
  NOTIFIED_READONLY(bool, LeadsToResult)
  // The next page needs a distance of the machines in sight: to measure, those between the units and the coupling; for
  // the result, all.
  NOTIFIED_READONLY(bool, NeedsDistance)
  // Without it the results get no grade.
  NOTIFIED_READONLY(bool, NeedsSpeed)
  // Distances are missing, but only of machines out of sight.
  NOTIFIED_READONLY(bool, NeedsOtherMachines)
  // Says that the user can go on; empty before.
  NOTIFIED_READONLY(QString, Message)

  // With the index in Items.
  COMMAND(VeruMenuButtonCommand,
          [this](QVariant const& index) { m_Context.Program.SendEvent(ShaftFSMEvent::VeruMenuButton, index.toInt()); })
  // Moves the three machines in sight by one: "L" towards the first machine, else towards the last.
  COMMAND(
      NavigateCommand, [this](QVariant const& side) { Navigate(side); },
      [this](QVariant const& side) { return CanNavigate(side); })
  COMMAND(NextFocusCommand, [this] { NextFocus(); })
  COMMAND(EnterDistancesCommand, [this] { EnterDistances(); })
  COMMAND(
      AddMachineCommand, [this] { AddMachine(); }, [this] { return CanEdit(); })
  COMMAND(
      MirrorCommand, [this] { Mirror(); }, [this] { return CanEdit(); })
  COMMAND(MeasureCommand, [this] { Measure(); })
  COMMAND(ResultCommand, [this] { Send(ShaftFSMEvent::Result); })

 public:
  explicit PreparePageVM(ShaftProgramContext const& context);

  void OnEnter() override;
  void OnExit() override;
  void SetFindResponder(Find find) override;

  bool IsTrain() const;
  bool CanMirror() const;
  // Filled again for the data model's CurrentVeruMenuItem.
  SidebarMenuVM& VeruMenu();

  MountingQuestion Mounting;
  FieldManager FieldMngr;
  ObjectListModel<SetupItemVM> Items;

 private:
  ObjectListModelBase* GetFields() { return &FieldMngr; }
  ObjectListModelBase* GetItems() { return &Items; }
  void ShowMissingDistances();
  void Update();
  void UpdateItems();
  void ChooseResponder();
  void OnFocusChanged(QQuickItem* element);
  void JoinFocusGroups();
  void NextFocus();
  void EnterDistances();
  void Measure();
  bool CanEdit() const;
  bool CanNavigate(QVariant const& side) const;
  void Navigate(QVariant const& side);
  void AddMachine();
  void Mirror();

  SidebarMenuVM m_VeruMenu;
  Find m_FindResponder;
  // Next also leads through the fields of machine 0.
  bool m_SDistanceInputFlowActive = false;
};

}  // namespace Kavrel::Orvo::Shaft
