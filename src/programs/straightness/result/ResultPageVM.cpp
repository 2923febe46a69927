#include "programs/straightness/result/ResultPageVM.h"

#include "programs/straightness/result/ResultSummary.h"

namespace Kavrel::Orvo::Straightness {

ResultPageVM::ResultPageVM(StraightnessContext const& context, StraightnessToleranceListVM& tolerances)
    : ResultTable(context, PointTableVM::Listing::ResultOnly),
      ReferenceMode(context),
      m_Context(context),
      m_Tolerances(&tolerances) {
  SetGraphMode(false);
}

// The table reports its active row after each change of the result or the tolerance.
void ResultPageVM::OnEnter() {
  ViewModelBase::OnEnter();
  ResultTable.OnEnter();
  WhileShown(ResultTable.ActiveRowChanged, [this] { Update(); });
  WhileShown(m_Context.Services.Units.UnitAndResolutionSettingsUpdated, [this] { Update(); });
  Update();
}

void ResultPageVM::OnExit() {
  ViewModelBase::OnExit();
  ResultTable.OnExit();
}

void ResultPageVM::SetGraphMode(bool showsGraphs) {
  SetGraphModeSelected(showsGraphs);
  ResultTable.SetShowName(m_Context.Logic.IsBoreCenter() && !showsGraphs);
}

void ResultPageVM::Update() {
  ResultTableRow const* const row = ResultTable.ActiveRow();
  SetDistanceName(row ? NameOf(*row) : QString());
  SetHighlightedV(row ? row->V : NAN);
  SetHighlightedH(row ? row->H : NAN);
  JudgeRows();
  DrawProfile(VGraph, m_Context, true, ResultTable.ActiveIndex());
  DrawProfile(HGraph, m_Context, false, ResultTable.ActiveIndex());

  for (int i = 0; StatItem const& item : CalculateStatistics(m_Context.Logic.CurrentData(), m_Context.Logic.AppMode)) {
    if (i == StatItems.Count()) StatItems.Add(std::make_unique<StatItemVM>(item.Title));
    StatItemVM& line = *StatItems.At(i++);
    line.SetV(item.V);
    line.SetH(item.H);
  }
}

QString ResultPageVM::NameOf(ResultTableRow const& row) const {
  if (!row.Name.isEmpty()) return Format(u"{0}. {1}", row.Number, row.Name);
  UnitAndResolutionHandler const& units = m_Context.Services.Units;
  return Format(u"{0} {1}: {2} {3}", m_Context.Services.Lexicon["Straightness_Table_Number"], row.Number,
                units.ViewString(row.Distance, Quantity::Length, Classification::Medium),
                units.GetDefaultUnitString(Quantity::Length, Classification::Medium));
}

void ResultPageVM::JudgeRows() {
  int outside = 0, judged = 0;
  QStringList references, withoutValue;
  for (auto const& row : ResultTable.Rows) {
    if (row->IsReference) {
      bool const hasValue = !std::isnan(row->V) || !std::isnan(row->H);
      (hasValue ? references : withoutValue) << QString::number(row->Number);
    }
    outside += (!std::isnan(row->V) && !row->VerticalWithinTolerance) ||
               (!std::isnan(row->H) && !row->HorizontalWithinTolerance);
    judged += (!std::isnan(row->V) && ResultTable.UseVerticalTolerance()) ||
              (!std::isnan(row->H) && ResultTable.UseHorizontalTolerance());
  }
  SetMeasuredCount(m_Context.Logic.CurrentData().ValueCount());
  SetPointCount(static_cast<int>(m_Context.DataModel.CurrentData().size()));
  SetIsComplete(m_Context.Logic.IsComplete());
  SetOutsideCount(judged > 0 ? outside : -1);

  bool const isRaw = m_Context.Logic.CurrentData().RefMode == RefMode::Raw, isFinished = m_Context.Logic.IsFinalized();
  bool const lacksSecond = references.size() == 1 && withoutValue.isEmpty() && !isFinished && MeasuredCount() > 2;
  SetHasTilt((isRaw && (isFinished || !ResultTable.RefColumnActive()) && MeasuredCount() > 1) || lacksSecond);
  SetLacksReferencePoints(isRaw && !isFinished && ResultTable.RefColumnActive() && withoutValue.isEmpty());
  // While a distance is missing, measured references may have no value either.
  bool const isNamed = !withoutValue.isEmpty() && !ResultTable.HasInvalidDistance();
  SetReferenceWarning(
      isNamed ? Format(m_Context.Services.Lexicon["Straightness_Result_ReferenceWithoutValue"], withoutValue.join(", "))
              : QString());
  bool const isFull = references.size() == StraightnessMeasurementLogic::MaxRefPoints && !isFinished;
  SetBothReferences(isFull ? references.join(", ") : QString());
}

}  // namespace Kavrel::Orvo::Straightness
