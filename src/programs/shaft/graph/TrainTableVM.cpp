/*
 * Shows the result of each coupling of a train as a row with four boxes, and ties the selected row
 * to the current coupling of the program. A row takes its values when it is built, so a new
 * calculation appears only once UpdateResult has built new rows from the context. Each row has a
 * subscription in m_Selections that refers back to it, so the subscriptions are dropped before the
 * rows.
 */
#include "programs/shaft/graph/TrainTableVM.h"

#include "gui/controls/results/IconSelector.h"
#include "programs/shaft/model/ShaftDataModel.h"

namespace Kavrel::Orvo::Shaft {

// The boxes take ToleranceTable in their initialisers, so it must stay declared before them. A
// mirrored setup is passed on only for an AngleAngle result.
TrainTableItemVM::TrainTableItemVM(CalcContextCoupling const& coupling, int number, bool isSetupMirrored,
                                   UnitAndResolutionHandler const& units)
    : CouplingNumber(number),
      ThermalCompensation(coupling.ThermalCompensationEnabled && coupling.HasThermalCompensation),
      IsAdjusted(coupling.IsAdjusted()),
      IsUncertain(coupling.IsCompensated()),
      ShaftResult(coupling.CalcResult(), isSetupMirrored && coupling.ResultType() == ShaftMeasurementType::AngleAngle),
      ToleranceTable(coupling.Meta->Tolerances().CurrentTable()) {
  bool const showGap = coupling.ShowGap() && coupling.InstanceMethod() != MeasurementMethod::Manual;
  for (ResultBoxVM* const box : {&LeftResultV, &RightResultV, &LeftResultH, &RightResultH}) {
    UpdateResultBoxVM(*box, showGap, coupling.ResultType(), units);
  }
}

void TrainTableItemVM::UpdateResultBoxVM(ResultBoxVM& box, bool showGap, ShaftMeasurementType resultType,
                                         UnitAndResolutionHandler const& units) const {
  bool const isHorizontal = box.ResultChannel == ResultChannel::Horizontal, isMirrored = ShaftResult.SetupIsMirrored;
  Shaft::ShaftResult const& result = isHorizontal ? ShaftResult.H : ShaftResult.V;
  FormattedResult const& value = box.IsLeft ? result.Result1 : result.Result2;
  int const grade = box.IsLeft ? result.ToleranceGrading1 : result.ToleranceGrading2;
  // Only the left box can show an offset. An OffsetAngle result with showGap gives an offset on
  // the left and a gap on the right; an AngleAngle result without it gives two angles.
  bool const isOffset = box.IsLeft && resultType == ShaftMeasurementType::OffsetAngle;
  auto const type = isOffset ? CalculationType::Offset : showGap ? CalculationType::Gap : CalculationType::Angle;
  Sign const sign = SignOf(box.IsLeft ? result.ConvertedResult1(units) : result.ConvertedResult2(units));

  box.SetResult(value.ToString(units));
  box.SetInfoText(units.GetDefaultUnitString(value.Quantity, value.Classification));
  // No picture without a value: it would show aligned shafts.
  box.SetResultIcon(std::isnan(value.Value) ? "" : IconSelector::GetResultBoxIcon(true, sign, type, resultType));
  box.SetIconScaleY(IconSelector::ResultIconFlipY(true, resultType, isHorizontal, isMirrored) ? -1 : 1);
  box.SetIconScaleX(IconSelector::ResultIconFlipX(true, resultType, isHorizontal, box.IsLeft, isMirrored) ? -1 : 1);
  box.SetToleranceValue(grade);
  box.SetToleranceIcon(IconSelector::GetToleranceIcon(grade));
}

// A lower grade is worse: 3, 1, 2 and 3 give 1.
int TrainTableItemVM::ToleranceValue() const {
  return std::min({LeftResultV.ToleranceValue(), RightResultV.ToleranceValue(), LeftResultH.ToleranceValue(),
                   RightResultH.ToleranceValue()});
}

QColor TrainTableItemVM::ToleranceBrush() const {
  return ToleranceTable ? ToleranceTable->GradingBackground(ToleranceValue()) : QColor(255, 255, 255, 0);
}

QColor TrainTableItemVM::ToleranceTextBrush() const {
  return ToleranceTable ? ToleranceTable->GradingForeground(ToleranceValue()) : QColor(Qt::black);
}

bool TrainTableItemVM::SetToleranceColor() const {
  return ToleranceTable && !ToleranceTable->NoToleranceColor(ToleranceValue());
}

// An index outside the list deselects every row.
void TrainTableVM::SetVisibilityAndZoom(int firstItem, int) {
  // By index: selecting a row can make the page rebuild the table.
  for (int i = 0; i < Items.Count(); ++i) Items.At(i)->SetSelected(i == firstItem);
}

void TrainTableVM::UpdateResult() {
  if (!m_Context) return;
  m_Selections.clear();
  std::vector<std::unique_ptr<TrainTableItemVM>> rows;
  for (CalcContextCoupling const& coupling : m_Context->Couplings()) {
    int const index = static_cast<int>(rows.size());
    // Each row has its own allocation, so the reference held by the callback stays valid while the
    // vector grows.
    auto& row = *rows.emplace_back(
        std::make_unique<TrainTableItemVM>(coupling, index + 1, m_DataModel.SetupIsMirrored(), m_Units));
    // Set before the subscription, so that building the table does not itself change the current
    // coupling.
    row.SetSelected(index == m_DataModel.CurrentCouplingIndex());
    m_Selections.push_back(row.SubscribePropertyChanged("Selected", [this, &row, index] {
      // Deselecting a row can call this too; only the row that has become selected may set the
      // current coupling.
      if (!row.Selected()) return;
      SetVisibilityAndZoom(index, 0);
      m_DataModel.SetCurrentCouplingIndex(index);
    }));
  }
  Items.Reset(std::move(rows));
}

// m_Context is kept, so UpdateResult can fill the table again.
void TrainTableVM::Dispose() {
  m_Selections.clear();
  Items.Clear();
}

}  // namespace Kavrel::Orvo::Shaft
