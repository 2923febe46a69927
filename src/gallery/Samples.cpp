#include "gallery/Samples.h"

#include "gui/controls/progress/BlockingProgressVM.h"
#include "gui/dialogs/global/AppSettingsDialogVM.h"
#include "gui/dialogs/global/PowerMenuVM.h"
#include "gui/dialogs/input/GenericNumericInput.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

Samples::Samples(Frame& frame, Lexicon const& lexicon, FrameLoop& frames)
    : m_Root(frame.Root),
      m_Dialogs(frame, lexicon, frames),
      m_Recording(frame.Units, [this] { Clear(); }),
      m_Machine(frame.Units, [this] { Clear(); }) {
  m_Root.SetMenuVM(&m_Menu);
  auto const keep = [](auto const&) {};
  m_Recording.SetTitle("ValuesPage_AutoRecord_Header");
  m_Recording.AddItem(std::make_unique<DoubleInputVM>(
      frame.Units, keep, [] { return 10; }, Quantity::Time, Classification::Small, "interval", "Icon.Interval",
      "ValuesPage_AutoRecord_Interval", "ValuesPage_AutoRecord_Interval"));
  m_Recording.AddItem(std::make_unique<DoubleInputVM>(
      frame.Units, keep, [] { return 60; }, Quantity::Time, Classification::Medium, "duration", "Icon.Duration",
      "ValuesPage_AutoRecord_Duration", "ValuesPage_AutoRecord_Duration"));

  m_Machine.AddItem(std::make_unique<SidebarCommandVM>([] {}, "removemachine", "Icon.Shaft.Machine.Remove",
                                                       "Shaft_RemoveMachine_VeruMenu"));
  m_Machine.AddItem(std::make_unique<SidebarToggleVM>(
      keep, [] { return true; }, "togglesdistances", "Icon.Prepare", "Shaft_VeruMenu_ShowSDistances"));
  m_Machine.AddItem(std::make_unique<StringInputVM>(
      keep, [] { return "Pump-2"; }, "name", "Icon.Edit", "PreparePage_VeruMenu_Name", ""));
  m_Machine.AddItem(std::make_unique<RadioButtonInputVM>(
      keep, [] { return "Spacer shaft"; }, QStringList{"Short flex", "Spacer shaft"}, "couplingsetting",
      "Icon.Shaft.CouplingSetting", "PreparePage_VeruMenu_CouplingType",
      "PreparePage_VeruMenu_CouplingType_Instruction"));
}

void Samples::Show(SidebarMenuVM& menu, int item) {
  m_Root.SetTitleAreaIsVisible(false);
  menu.OpenIn(m_Root);
  menu.Select(menu.MenuItems.At(item));
}

void Samples::ProvideTo(QQmlEngine& engine) {
  m_Dialogs.ProvideTo(engine);
  Provide(engine, *this);
}

Samples* Samples::create(QQmlEngine* engine, QJSEngine*) { return Provided<Samples>(engine); }

void Samples::OpenMainMenu() {
  m_Menu.SetIsOpen(true);
  if (MenuItemVM* const view = m_Menu.Child(u"view")) view->SetIsOpen(true);
}

void Samples::Ask() {
  ConfirmDialogBuilder(m_Dialogs.Popups, Yes::Deletes)
      .Title("Remove the last machine?")
      .Message("Its values and those of its coupling are removed too.")
      .Show();
}

void Samples::Alert() {
  AlertDialogBuilder(m_Dialogs.Popups)
      .Title("This display unit is not approved for use in explosive atmospheres")
      .Message(
          "The display unit and the detectors that are connected belong to different zones. Read the safety manual "
          "before you take them into a classified area.")
      .Suppress(false)
      .Show();
}

void Samples::Choose() {
  DialogBuilder(m_Dialogs.Popups)
      .Title("The file is there already")
      .Message("Gearbox 3, north hall")
      .AddButton("Replace", {}, "Icon.File.Replace")
      .AddButton("Keep both", {}, "Icon.Copy")
      .AddButton("Skip", {}, "Icon.File.Skip")
      .Show();
}

void Samples::AskForNumber() {
  GenericNumericInput::Dialog(
      m_Dialogs.Popups, [](int) {}, "How many points?", "Add");
}

void Samples::ShowProgress() {
  auto progress = std::make_unique<BlockingProgressVM>();
  progress->SetLabel("Taking values");
  progress->SetProgress(62);
  progress->SetAbortCommand(&m_Abort);
  m_Dialogs.Popups.Show(std::move(progress));
}

void Samples::ShowSettings() {
  std::vector<std::pair<QString, bool>> const settings{{"Apply", true}, {"Apply", false}, {"Apply", true}};
  m_Dialogs.Popups.Show(std::make_unique<AppSettingsDialogVM>("Flatness", settings, [](auto const&, bool) {}));
}

void Samples::ShowPowerMenu() { m_Dialogs.Popups.Show(std::make_unique<PowerMenuVM>()); }

void Samples::ShowFields() { m_Dialogs.Popups.Show(std::make_unique<SampleTolerance>()); }

void Samples::Clear() {
  m_Menu.SetIsOpen(false);
  m_Dialogs.Popups.CloseAll();
  m_Dialogs.MessageArea.SetActiveMessager(nullptr);
  m_Root.CloseSidebar(LayoutRootViewModel::Left);
  m_Root.CloseSidebar(LayoutRootViewModel::Right);
  m_Root.SetTitleAreaIsVisible(true);
}

}  // namespace Kavrel::Orvo
