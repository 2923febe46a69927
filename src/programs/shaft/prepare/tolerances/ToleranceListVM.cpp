#include "programs/shaft/prepare/tolerances/ToleranceListVM.h"

#include "configuration/SettingsManager.h"
#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "persistence/session/SessionManager.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/shaft/prepare/tolerances/AddToleranceDialogVM.h"

namespace Kavrel::Orvo::Shaft {

ToleranceListVM::ToleranceListVM(std::shared_ptr<SimpleShaftToleranceManager> manager,
                                 ApplicationServices const& services)
    : m_Manager(std::move(manager)),
      m_Services(services),
      m_TolerancesChanged(m_Manager->TolerancesChanged.Subscribe([this] { Update(); })),
      m_ManagerChanged(m_Manager->SubscribePropertyChanged([this](auto&, auto) { Update(); })) {
  m_Manager->LoadUserTables();
  Update();
}

bool ToleranceListVM::IsEditable() const { return !m_Services.Sessions.IsLocked(); }

void ToleranceListVM::Update() {
  auto const tableOf = [](auto const& row) { return row->ToleranceTable; };
  auto const offered = m_Manager->FilteredTables();
  for (auto const& table : offered) {
    if (std::ranges::count(ToleranceTables, table, tableOf) > 0) continue;
    ToleranceTables.Add(std::make_unique<ShaftCouplingToleranceTableVM>(*m_Manager, table));
  }
  for (auto const& row : ToleranceTables) row->SetIsSelected(row.get() == SelectedToleranceTable());
  Q_EMIT Updated();
  // Last, so that the view of the selected table is destroyed before its view model.
  for (int i = ToleranceTables.Count() - 1; i >= 0; --i) {
    if (std::ranges::count(offered, tableOf(ToleranceTables.At(i))) == 0) ToleranceTables.RemoveAt(i);
  }
}

ShaftCouplingToleranceTableVM* ToleranceListVM::SelectedToleranceTable() const {
  auto const& current = m_Manager->CurrentTable();
  for (auto const& row : ToleranceTables) {
    if (current && (row->ToleranceTable == current || *row->ToleranceTable == *current)) return row.get();
  }
  return nullptr;
}

void ToleranceListVM::SetSelectedToleranceTable(ShaftCouplingToleranceTableVM* table) {
  if (!table || table == SelectedToleranceTable() || !IsEditable()) return;
  auto const chosen = table->ToleranceTable;
  m_Manager->SetCurrentTable(chosen);
  // The settings have it in capitals since the first version.
  if (chosen->IsStandardTable) m_Services.Settings.SetDefaultToleranceTable(chosen->Name.toUpper());
}

void ToleranceListVM::SetEnabled(bool value) {
  if (value ? IsValid() : IsEditable()) m_Manager->SetEnabled(value);
}

// The dialog's keypad takes the place of the menu in the right sidebar, so the menu comes back however the dialog is
// closed.
void ToleranceListVM::OpenAddDialog() {
  if (!IsEditable()) return;
  LayoutRootViewModel& root = m_Services.Frame.Root;
  auto const restore = [self = QPointer(this), &root, content = QPointer(root.RightSideVM().ContentModel())] {
    if (!self || !root.FocusRingIsShowing()) return;  // the menu was left meanwhile
    root.OpenCloseSidebar(true, LayoutRootViewModel::Right, content);
    root.OpenCloseSidebar(true, LayoutRootViewModel::Left);
  };
  root.OpenCloseSidebar(false, LayoutRootViewModel::Left);
  root.OpenCloseSidebar(false, LayoutRootViewModel::Right);
  PopupWindow& window =
      m_Services.Dialogs.Popups.Show(std::make_unique<AddToleranceDialogVM>(m_Manager, m_Services.Frame.Units));
  connect(&window, &PopupWindow::IsOpenChanged, this, restore, Qt::QueuedConnection);
}

// That the coupling gets when this one is deleted.
ShaftCouplingToleranceTableVM const* ToleranceListVM::TableAfter(ShaftCouplingToleranceTableVM const& deleted) const {
  for (auto const& row : ToleranceTables) {
    if (row.get() != &deleted) return row.get();
  }
  return nullptr;
}

void ToleranceListVM::AskToDelete(ShaftCouplingToleranceTableVM const* table) {
  if (!table || !table->CanBeDeleted() || !IsEditable()) return;
  Lexicon const& texts = m_Services.Lexicon;
  QString body = table->Name() + '\n' + texts["Shaft_Tolerance_Remove_Tolerance_Body"];
  if (auto const* const next = Enabled() && table == SelectedToleranceTable() ? TableAfter(*table) : nullptr)
    body += '\n' + Format(texts["Shaft_Tolerance_Remove_Tolerance_Chosen"], next->Name());
  ConfirmDialogBuilder(m_Services.Dialogs.Popups, Yes::Deletes)
      .Title(texts["Shaft_Tolerance_Remove_Tolerance_Title"])
      .Message(body)
      .OnOk([manager = m_Manager, name = table->ToleranceTable->Name](Dialog&) { manager->DeleteToleranceTable(name); })
      .Show();
}

}  // namespace Kavrel::Orvo::Shaft
