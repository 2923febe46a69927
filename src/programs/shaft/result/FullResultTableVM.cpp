#include "programs/shaft/result/FullResultTableVM.h"

#include <numeric>

#include "gui/controls/results/IconSelector.h"
#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "persistence/session/FinishingClock.h"
#include "platform/CompositeFormat.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/shaft/details/MeasurementDetailsVM.h"
#include "programs/shaft/model/ShaftCalcContext.h"
#include "programs/shaft/model/ShaftDataModel.h"

namespace Kavrel::Orvo::Shaft {

bool FullResultTableVM::IsHorizontal() const { return m_DataModel.IsHorizontal(); }
QString FullResultTableVM::IconVertical() const { return IconSelector::IconVerticalAxis(IsHorizontal()); }
QString FullResultTableVM::IconHorizontal() const { return IconSelector::IconHorizontalAxis(IsHorizontal()); }

void FullResultTableVM::Dispose() {
  m_RowChanges.clear();
  // The rows are deleted later, perhaps after the data model.
  for (auto const& row : Items) row->Instance.reset();
  Items.Clear();
}

void FullResultTableVM::UpdateResult() {
  if (!m_Context || m_CouplingIndex >= std::ssize(m_Context->Couplings())) return;
  CalcContextCoupling const& coupling = m_Context->Couplings()[m_CouplingIndex];
  auto const& history = m_Context->FullResultCouplingsList().at(m_CouplingIndex);
  auto const& table = coupling.Meta->Tolerances().CurrentTable();

  m_RowChanges.clear();
  std::vector<std::unique_ptr<FullResultTableItemVM>> rows;
  for (auto entry = history.rbegin(); entry != history.rend(); ++entry) {
    auto const& measurement = entry->Measurement;
    if (measurement && measurement->ValuesCount() == 0 && !measurement->HasManualEntry()) continue;  // not begun yet
    auto* const row =
        rows.emplace_back(std::make_unique<FullResultTableItemVM>(*entry, ResultOf(*entry), table.get())).get();
    if (row->MeasurementTime) row->MeasurementTime = ByFinishingClock(m_DataModel.Session(), *row->MeasurementTime);
    m_RowChanges.push_back(row->SubscribePropertyChanged("Use", [this] { UpdateUse(); }));
    m_RowChanges.push_back(row->SubscribePropertyChanged("IsExpanded", [this, row] {
      if (row->IsExpanded()) CollapseOthers(*row);
    }));
  }
  Items.Reset(std::move(rows));
  UpdateUse();
}

// The headings are those of the average. A manual entry is shown as offset and angle on every type of coupling.
void FullResultTableVM::UpdateHeadings(bool hasManualEntry) {
  CalcContextCoupling const& coupling = m_Context->Couplings()[m_CouplingIndex];
  auto const type = hasManualEntry ? ShaftMeasurementType::OffsetAngle : coupling.Meta->MountedResultType();
  SetSymbols(IconSelector::TableSymbols(type, coupling.ShowGap() && !hasManualEntry, IsHorizontal(),
                                        m_DataModel.SetupIsMirrored()));
  SetResultEnds(Shaft::ResultEnds(type, m_DataModel.SetupIsMirrored()));
}

ShaftMeasurementResult FullResultTableVM::ResultOf(CalcContainer const& container) const {
  CalcContextCoupling const& coupling = m_Context->Couplings()[m_CouplingIndex];
  bool const isManual = container.Measurement && container.Measurement->HasManualEntry();
  bool const isSpacer = !isManual && coupling.Meta->MountedResultType() == ShaftMeasurementType::AngleAngle;
  return ShaftMeasurementResult(m_Context->ResultOf(container), isSpacer && m_DataModel.SetupIsMirrored());
}

void FullResultTableVM::UpdateUse() {
  bool const anyChosen = std::ranges::any_of(Items, [](auto const& row) { return row->Use(); });
  std::vector<ShaftMeasurementResult> used;
  std::vector<double> qualities;
  bool hasManualEntry = false;
  for (auto const& row : Items) {
    row->SetAutoSelected(!anyChosen && row.get() == Items.At(0));
    if (!row->Use() && !row->AutoSelected()) continue;
    used.push_back(row->ShaftResult);
    hasManualEntry |= row->Instance && row->Instance->HasManualEntry();
    if (row->QualityAvailable && !std::isnan(row->Quality)) qualities.push_back(row->Quality);
  }
  UpdateHeadings(hasManualEntry);
  Average.reset();
  PeakToPeak.reset();
  // A manual entry at a spacer shaft is an offset and an angle; its measurements are two angles. They have no average.
  auto const noValue = [](auto) { return NAN; };
  if (!ValidateQuantities(used)) used = {AggregateResults(used, noValue, ShaftMeasurementType::OffsetAngle, false)};
  if (!used.empty()) {
    Average = Shaft::Average(used, ShaftMeasurementType::OffsetAngle, false);
    PeakToPeak = Shaft::PeakToPeak(used, ShaftMeasurementType::OffsetAngle, false);
  }
  SetAverageQuality(qualities.empty() ? NAN : std::reduce(qualities.begin(), qualities.end()) / qualities.size());
  Q_EMIT StatisticsChanged();
}

bool FullResultTableVM::IsNewestUnused() const {
  auto const* const newest = Items.At(0);
  return newest && newest->Instance && !newest->Use() && !newest->AutoSelected();
}

void FullResultTableVM::CollapseOthers(FullResultTableItemVM const& expanded) {
  for (auto const& row : Items) row->SetIsExpanded(row.get() == &expanded);
}

void FullResultTableVM::ShowDetails(FullResultTableItemVM const* row) {
  if (!row || !row->DetailsAvailable) return;
  CalcContextCoupling const& coupling = m_Context->Couplings().at(m_CouplingIndex);
  auto const* const details =
      ShowMeasurementDetails(*m_Services, {row->Instance, row->Values, coupling.Meta->MountedResultType(),
                                           coupling.ShowGap(), IsHorizontal(), m_DataModel.SetupIsMirrored()});
  ActiveDetailsView = row;
  connect(details, &QObject::destroyed, this, [this] { ActiveDetailsView.clear(); });
}

void FullResultTableVM::AskToDelete(FullResultTableItemVM const* row) {
  if (!row || m_DataModel.IsLocked()) return;
  auto const show = [&](auto&& dialog, char const* header, char const* body) {
    Lexicon const& texts = m_Services->Lexicon;
    dialog.Title(texts[header]).Message(Format(texts[body], row->Index())).Show();
  };
  PopupStack& popups = m_Services->Dialogs.Popups;
  if (row->IsUncertain || !row->Instance)
    return show(AlertDialogBuilder(popups), "ResultPage_FullResultTable_Delete_UncertainDataHeader",
                "ResultPage_FullResultTable_Delete_UncertainDataBody");
  if (!row->IsAdjusted && row->Instance->AdjustmentCollection().Count() > 0)
    return show(AlertDialogBuilder(popups), "ResultPage_FullResultTable_Delete_AlertHeader",
                "ResultPage_FullResultTable_Delete_AlertBody");
  // The rows may be replaced while the question is open.
  auto const remove = [this, instance = row->Instance, isAdjustment = row->IsAdjusted](Dialog&) {
    isAdjustment ? m_DataModel.RemoveAdjustment(*instance) : m_DataModel.RemoveMeasurement(*instance);
  };
  show(ConfirmDialogBuilder(popups, Yes::Deletes).OnOk(remove),
       row->IsAdjusted ? "ResultPage_FullResultTable_DeleteAdjustment_ConfirmationHeader"
                       : "ResultPage_FullResultTable_Delete_ConfirmationHeader",
       row->IsAdjusted ? "ResultPage_FullResultTable_DeleteAdjustment_ConfirmationBody"
                       : "ResultPage_FullResultTable_Delete_ConfirmationBody");
}

}  // namespace Kavrel::Orvo::Shaft
