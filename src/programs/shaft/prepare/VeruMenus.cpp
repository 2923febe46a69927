#include "programs/shaft/prepare/VeruMenus.h"

#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "gui/dialogs/sidebar/SideMenuItems.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftDistanceValidator.h"
#include "programs/shaft/model/ShaftSetupDatabase.h"
#include "programs/shaft/prepare/FieldManager.h"
#include "programs/shaft/prepare/tolerances/ShaftToleranceMenuItem.h"

namespace Kavrel::Orvo::Shaft {
namespace {

void AddPageItem(SidebarMenuVM& menu, ShaftProgramContext const& context, ShaftFSMEvent event, char const* name,
                 char const* icon, char const* title) {
  menu.AddItem(
      std::make_unique<SidebarCommandVM>([&context, event] { context.Program.SendEvent(event); }, name, icon, title));
}

void AddThermalItem(SidebarMenuVM& menu, ShaftProgramContext const& context, ShaftFSMEvent event) {
  AddPageItem(menu, context, event, "thermalcomp", "ThermalIcon", "PreparePage_VeruMenu_ThermalCompensation");
}

// The name of the type is not stored, so that it follows the type and the language.
StringInputVM& AddNameItem(SidebarMenuVM& menu, ShaftProgramContext const& context, int index) {
  ShaftDataModel const& model = context.DataModel;
  Lexicon const& texts = context.Services.Lexicon;
  auto const machine = model.Machines().at(index);
  auto& item = menu.AddItem(std::make_unique<StringInputVM>(
      [machine, &texts](QString const& name) {
        machine->SetMachineName(name == ShaftSetupDatabase::TypeName(machine->MachineType(), texts) ? "" : name);
      },
      [machine, &texts] { return ShaftSetupDatabase::DisplayName(*machine, texts); }, "name", "NameIcon",
      "PreparePage_VeruMenu_Name",
      model.IsTrain() ? "PreparePage_NameOfTrainMachine"
      : index == 0    ? "PreparePage_NameOfSMachine"
                      : "PreparePage_NameOfMMachine"));
  item.IsProposed =
      machine->MachineName().isEmpty() || machine->MachineName() == ShaftSetupDatabase::ProposedName(index);
  item.SetIsEnabled(!model.IsLocked());
  return item;
}

void AddLockFeetButton(SideBarInputBase& item, ShaftProgramContext const& context) {
  auto* const button = new ButtonInfo(&item);
  button->Name = "lockfeet";
  button->Text = context.Services.Lexicon["Shaft_LockFeet_Title"];
  button->Icon = "Icon.Locked";
  QObject::connect(button, &ButtonInfo::clicked, [&context] { context.Program.SendEvent(ShaftFSMEvent::LockFeet); });
  item.SetButtons({QVariant::fromValue<QObject*>(button)});
}

// The distances cannot be hidden once one is entered, or while the locked feet need them.
void AddSDistancesItem(SidebarMenuVM& menu, ShaftDataModel& model) {
  int const locked = model.LockedFeet().CountOnMachine(0);
  menu.AddItem(std::make_unique<SidebarToggleVM>([&model](bool show) { model.SetShowSDistanceUserChoice(show); },
                                                 [&model] { return model.ShowSDistances(); }, "togglesdistances",
                                                 "Legacy.Icon.Prepare", "Shaft_VeruMenu_ShowSDistances"))
      .SetIsEnabled(!model.IsLocked() && !ShaftDistanceValidator::HasAnyMachineDistance(model, 0) &&
                    (locked == 0 || locked == model.CurrentFootCount(0)));
}

void AskToRemoveMachine(ShaftProgramContext const& context) {
  Lexicon const& texts = context.Services.Lexicon;
  ConfirmDialogBuilder(context.Services.Dialogs.Popups, Yes::Deletes)
      .Title(texts["Shaft_VeruMenu_RemoveMachine_Title"])
      .Message(texts["Shaft_VeruMenu_RemoveMachine_Body"])
      .OnOk([&context](Dialog&) {
        context.Program.SendEvent(ShaftFSMEvent::CloseVeruMenus);
        context.DataModel.RemoveLastMachine();
      })
      .Show();
}

std::unique_ptr<SideMenuItemBase> CouplingTypeItem(std::shared_ptr<ShaftCoupling> const& coupling,
                                                   Lexicon const& texts) {
  QStringList const names{ShaftSetupDatabase::TypeName(TrainItemType::ShortFlex, texts),
                          ShaftSetupDatabase::TypeName(TrainItemType::SpacerShaft, texts)};
  QList const types{TrainItemType::ShortFlex, TrainItemType::SpacerShaft};
  return std::make_unique<RadioButtonInputVM>(
      [=](QString const& name) {
        if (names.contains(name)) coupling->SetCouplingType(types[names.indexOf(name)]);
      },
      [=] { return names.value(types.indexOf(coupling->CouplingType())); }, names, "CouplingSetting",
      "Icon.Shaft.CouplingSetting", "PreparePage_VeruMenu_CouplingType",
      "PreparePage_VeruMenu_CouplingType_Instruction");
}

}  // namespace

void FillMachineMenu(SidebarMenuVM& menu, ShaftProgramContext const& context, int index) {
  ShaftDataModel& model = context.DataModel;
  menu.SetTitle("PreparePage_Machine");
  StringInputVM& name = AddNameItem(menu, context, index);
  if (!model.IsHorizontal() || (model.IsDetachedCardan() && index == 0)) return;

  bool const hasFeet = model.CurrentFootCount(index) > 0;
  if (model.Mode() == ShaftAppMode::Horizontal) AddLockFeetButton(name, context);
  AddPageItem(menu, context, ShaftFSMEvent::MachineChoice, "machinechoice", "Icon.Shaft.MachineSetting",
              "Shaft_MachineChoice_VeruMenu");
  if (index == 0 && hasFeet) AddSDistancesItem(menu, model);
  if (model.IsTrain() && index >= 3 && index == model.MachineCount() - 1 && !model.IsLocked()) {
    menu.AddItem(std::make_unique<SidebarCommandVM>([&context] { AskToRemoveMachine(context); }, "removemachine",
                                                    "Icon.Shaft.Machine.Remove", "Shaft_RemoveMachine_VeruMenu"));
  }
  if (!model.IsDetachedCardan() && hasFeet) AddThermalItem(menu, context, ShaftFSMEvent::ThermalCompMachine);
}

void FillCouplingMenu(SidebarMenuVM& menu, ShaftProgramContext const& context, int index) {
  ShaftDataModel& model = context.DataModel;
  UnitText const& units = context.Services.Frame.Units;
  auto const coupling = model.Couplings().at(index);
  bool const hasAllItems = model.IsHorizontal() && !model.IsDetachedCardan();
  auto const addInput = [&](std::unique_ptr<SideMenuItemBase> item) {
    menu.AddItem(std::move(item)).SetIsEnabled(!model.IsLocked());
  };

  menu.SetTitle("PreparePage_Coupling");
  addInput(std::make_unique<DoubleInputVM>(
      units, [coupling](double speed) { coupling->SetRPM(std::min(speed, FieldManager::MaxSpeed)); },
      [coupling] { return coupling->RPM(); }, Quantity::Frequency, Classification::Small, "rpm", "Icon.Rpm",
      "PreparePage_VeruMenu_RPM", "PreparePage_EnterRPM"));
  addInput(std::make_unique<ShaftToleranceMenuItem>(
      std::shared_ptr<SimpleShaftToleranceManager>(coupling, &coupling->Tolerances()), context.Services));
  if (hasAllItems) AddThermalItem(menu, context, ShaftFSMEvent::ThermalCompCoupling);
  addInput(std::make_unique<DoubleInputVM>(
      units,
      [coupling, &model](double diameter) {
        coupling->SetDiameter(std::min(diameter, FieldManager::MaxDistance));
        model.SetShowGap(model.GapAvailable());
      },
      [coupling] { return coupling->Diameter(); }, Quantity::Length, Classification::Medium, "diameter",
      "Icon.Diameter", "PreparePage_VeruMenu_CouplingDiameter", "PreparePage_CouplingDiameter_Header"));
  if (hasAllItems) addInput(CouplingTypeItem(coupling, context.Services.Lexicon));
}

}  // namespace Kavrel::Orvo::Shaft
