/*
 * Drives a details popup from opening to closing. ShowMeasurementDetails picks the view model for
 * the measurement's method and hands it to the popups. From then on a change of the total quality
 * calls the subclass's Refresh, which fills the rows through ShowQuality and can redraw the errors
 * through ShowErrors. The measurement is held weakly, so its users lock it first and do nothing
 * once it is gone. Removing a value runs from AskToRemove through a confirmation to Remove.
 */
#include "programs/shaft/details/MeasurementDetailsVM.h"

#include "foundation/texts/Lexicon.h"
#include "gui/controls/results/IconSelector.h"
#include "gui/dialogs/Dialogs.h"
#include "persistence/session/SessionManager.h"
#include "platform/CompositeFormat.h"
#include "programs/framework/Alerts.h"
#include "programs/shaft/details/DetailGraphs.h"
#include "programs/shaft/details/MethodDetails.h"
#include "programs/shaft/model/MethodFacts.h"
#include "programs/shaft/model/ShaftMeasurementInstance.h"
#include "programs/shaft/model/ShaftMeasurementResult.h"

namespace Kavrel::Orvo::Shaft {

MeasurementDetailsVM::MeasurementDetailsVM(ApplicationServices const& services, MeasurementDetails const& details,
                                           char const* title, char const* cannotRemoveMessage)
    : m_Services(services),
      m_Item(details.Item),
      m_Result(details.Result),
      m_Title(title),
      m_CannotRemoveMessage(cannotRemoveMessage),
      m_IsHorizontal(details.Horizontal),
      m_ResultEnds(Shaft::ResultEnds(details.Type, details.Mirrored)),
      m_Symbols(IconSelector::TableSymbols(details.Type, details.ShowGap, details.Horizontal, details.Mirrored)) {
  // Handles later changes only. The override of Refresh cannot be reached while the base is being
  // constructed, so subclasses make the first call at the end of their own constructors.
  WhileShown(details.Item->Quality(), ShaftQualityModel::PROPERTY_TOTALQUALITY, [this] {
    if (auto const item = m_Item.lock()) Refresh(*item);
  });
}

void MeasurementDetailsVM::OnExit() {
  ViewModelBase::OnExit();
  m_Item.reset();
}

void MeasurementDetailsVM::SetResult(std::optional<ResultValues> const& result) {
  m_Result = result;
  NotifyPropertyChanged("Result");
}

// Titles and graphs are matched by position, so both lists grow together. Only the address of the
// graph is kept: it must live as long as this object, as a member of the subclass does.
void MeasurementDetailsVM::AddGraph(char const* title, PlotVM& graph) {
  m_GraphTitles << m_Services.Lexicon[title];
  m_Graphs << QVariant::fromValue(&graph);
}

void MeasurementDetailsVM::ShowQuality(ShaftMeasurementInstance const& item, std::vector<Figure> const& figures,
                                       std::optional<double> valuesPerSecond) {
  QVariantList rows;
  auto const add = [&](QString const& label, double value, bool isPercent, bool isTotal) {
    rows << QVariantMap{{"Label", label}, {"Value", value}, {"IsPercent", isPercent}, {"IsTotal", isTotal}};
  };
  for (Figure const& figure : figures) add(m_Services.Lexicon[figure.Key], figure.Percent, true, false);
  add(m_Services.Lexicon["SweepDetails_Quality_Total"], item.Quality().TotalQuality(), true, true);
  // An empty optional leaves the row out, while NaN still adds a row.
  if (valuesPerSecond) add("Speed (values/s)", *valuesPerSecond, false, false);
  SetQuality(rows);
}

std::vector<DetectorValuePairWithOffsetAngleError> MeasurementDetailsVM::MPValues() const {
  if (auto const item = m_Item.lock()) return item->Quality().ValuesWithOffsetAngleError();
  return {};
}

void MeasurementDetailsVM::ShowErrors(PlotVM& graph) {
  // Fetched once, so that the table and the graph show the same values. A value without an index
  // is listed as 0.
  auto const values = MPValues();
  QVariantList rows;
  for (DetectorValuePairWithOffsetAngleError const& value : values) {
    rows << QVariantMap{{"Index", value.Index.value_or(0)},
                        {"Angle", static_cast<double>(value.Angle())},
                        {"OffsetError", value.OffsetError},
                        {"AngleError", value.AngleError}};
  }
  SetValuesWithError(rows);
  graph.Show(DetailGraphs(m_Services.Units, m_Services.Lexicon).Errors(values));
}

// An expired measurement counts as locked, so after OnExit the delete command is disabled and
// nothing can be removed.
bool MeasurementDetailsVM::IsLocked() const { return m_Item.expired() || m_Services.Sessions.IsLocked(); }

void MeasurementDetailsVM::AskToRemove(QVariant const& index) {
  bool isNumber = false;
  int const number = index.toInt(&isNumber);
  // Without a message the method does not support removal, as for a sweep. IsLocked also proves
  // that the measurement still exists, which the unchecked lock below relies on.
  if (!isNumber || !m_CannotRemoveMessage || IsLocked()) return;
  if (!m_Item.lock()->CanRemoveValue(number)) {
    return ShowAlert(m_Services, "MultiPointDetails_Values_CannotRemove_Title", m_CannotRemoveMessage);
  }
  ConfirmDialogBuilder(m_Services.Dialogs.Popups, Yes::Deletes)
      .Title(m_Services.Lexicon["MultiPointDetails_Values_Remove_Title"])
      .Message(Format(m_Services.Lexicon["MultiPointDetails_Values_Remove_Body"], number))
      .OnOk([self = QPointer(this), number](Dialog&) {
        // The popup may be destroyed while the question is open, hence the QPointer.
        if (self) self->Remove(number);
      })
      .Show();
}

// The old result no longer holds. It is cleared first, so that the opener can set the new one when it is notified.
void MeasurementDetailsVM::Remove(int index) {
  // Asked again, because the measurement may have gone or the session may have been locked since
  // the question was shown.
  if (IsLocked()) return;
  auto const item = m_Item.lock();
  SetResult({});
  TryToStore(m_Services, [&] { item->ValuesCollection().Remove(index); });
}

bool HasMeasurementDetails(ShaftMeasurementInstance const& item) { return FactsOf(item.Method()).HasDetails; }

MeasurementDetailsVM* ShowMeasurementDetails(ApplicationServices const& services, MeasurementDetails const& details) {
  if (!details.Item || !HasMeasurementDetails(*details.Item)) return nullptr;
  std::unique_ptr<MeasurementDetailsVM> vm;
  // Methods without details have already returned null, so the last branch is left for multipoint.
  if (details.Item->Method() == MeasurementMethod::Sweep)
    vm = std::make_unique<SweepDetailsViewVm>(services, details);
  else if (details.Item->Method() == MeasurementMethod::UncoupledSweep)
    vm = std::make_unique<UncoupledSweepDetailsViewVm>(services, details);
  else
    vm = std::make_unique<MultiPointDetailsViewVm>(services, details);
  // Taken before the move empties `vm`. The returned pointer does not own the view model.
  MeasurementDetailsVM* const shown = vm.get();
  PopupWindow& popup = services.Dialogs.Popups.Show(std::move(vm));
  // At once, not after the fade: the program may end with the popup.
  QObject::connect(&popup, &PopupWindow::IsOpenChanged, shown, &MeasurementDetailsVM::OnExit);
  return shown;
}

}  // namespace Kavrel::Orvo::Shaft
