#include "programs/straightness/tolerances/StraightnessToleranceListVM.h"

#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "persistence/session/SessionManager.h"
#include "programs/straightness/tolerances/StraightnessToleranceCreationVM.h"

namespace Kavrel::Orvo::Straightness {

QString ToleranceValues(StraightnessToleranceSO const& tolerance, UnitAndResolutionHandler const& units) {
  auto const text = [&](double limit) { return units.LimitString(limit, Quantity::Length); };
  QStringList parts;
  if (tolerance.Vertical()) parts << "V: " + text(tolerance.Vertical()->Max) + '/' + text(tolerance.Vertical()->Min);
  if (tolerance.Horizontal())
    parts << "H: " + text(tolerance.Horizontal()->Max) + '/' + text(tolerance.Horizontal()->Min);
  if (!parts.isEmpty()) parts << '(' + units.GetDefaultUnitString(Quantity::Length, Classification::Small) + ')';
  return parts.join(' ');
}

StraightnessToleranceListVM::StraightnessToleranceListVM(StraightnessContext const& context)
    : m_Services(context.Services), m_Service(context.Tolerances), m_IsBoreCenter(context.Logic.IsBoreCenter()) {
  m_Events.push_back(m_Service.ToleranceListUpdated.Subscribe([this] { UpdateList(); }));
  m_Events.push_back(m_Services.Units.UnitAndResolutionSettingsUpdated.Subscribe([this] { UpdateList(); }));
  m_Events.push_back(m_Service.SessionToleranceChanged.Subscribe([this] { UpdateSelection(); }));
  m_Events.push_back(m_Services.Sessions.SubscribePropertyChanged(
      "IsLocked", [this] { SetCanSetTolerance(m_Service.CanSetSessionTolerance()); }));
  UpdateList();
}

void StraightnessToleranceListVM::UpdateList() {
  std::vector<TolerancePtr> all = m_Service.Get();
  std::sort(all.begin() + 1, all.end(), [](TolerancePtr const& a, TolerancePtr const& b) {
    return QString::localeAwareCompare(a->Name.toCaseFolded(), b->Name.toCaseFolded()) < 0;
  });
  std::vector<std::unique_ptr<StraightnessToleranceVM>> rows;
  for (TolerancePtr const& tolerance : all)
    rows.push_back(std::make_unique<StraightnessToleranceVM>(*tolerance, m_Services.Units));
  Tolerances.Reset(std::move(rows));
  UpdateSelection();
}

void StraightnessToleranceListVM::UpdateSelection() {
  SetSelectedName(m_Service.GetSessionTolerance().Name);
  SetSelectedValues(ToleranceValues(m_Service.GetSessionTolerance(), m_Services.Units));
  auto const row = std::ranges::find(Tolerances, SelectedName(), [](auto const& one) { return one->Name; });
  SetSelectedIndex(row == Tolerances.end() ? -1 : static_cast<int>(row - Tolerances.begin()));
  SetCanSetTolerance(m_Service.CanSetSessionTolerance());
}

void StraightnessToleranceListVM::Open() {
  m_Services.Frame.Root.CloseSidebar(LayoutRootViewModel::Right);
  m_Services.Dialogs.Popups.Show(*this);
}

void StraightnessToleranceListVM::ShowAddDialog() {
  m_Services.Dialogs.Popups.Show(
      std::make_unique<StraightnessToleranceCreationVM>(m_Service, m_Services.Units, m_IsBoreCenter));
}

void StraightnessToleranceListVM::Choose(QString const& name) {
  if (TolerancePtr const tolerance = m_Service.GetTolerance(name)) m_Service.SetSessionTolerance(tolerance, true);
}

void StraightnessToleranceListVM::AskToDelete(QString const& name) {
  QString message = name + '\n' + m_Services.Lexicon["Straightness_Tolerance_Remove_Body"];
  if (name == m_Service.GetSessionTolerance().Name && m_Service.CanSetSessionTolerance())
    message += '\n' + m_Services.Lexicon["Straightness_Tolerance_Remove_Chosen"];
  ConfirmDialogBuilder(m_Services.Dialogs.Popups, Yes::Deletes)
      .Title(m_Services.Lexicon["Straightness_Tolerance_Remove_Title"])
      .Message(message)
      .OnOk([this, name](Dialog&) { m_Service.Delete(name); })
      .Show();
}

}  // namespace Kavrel::Orvo::Straightness
