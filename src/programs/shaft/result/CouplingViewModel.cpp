#include "programs/shaft/result/CouplingViewModel.h"

#include "foundation/units/LocalizedUnit.h"
#include "gui/controls/results/IconSelector.h"
#include "programs/shaft/model/ShaftCalcContext.h"
#include "programs/shaft/model/ShaftCoupling.h"
#include "programs/shaft/model/ShaftMeasurementResult.h"

namespace Kavrel::Orvo::Shaft {

void CouplingViewModel::UpdateResult(CalcContextCoupling const& coupling) {
  using enum ShaftMeasurementType;
  ShaftMeasurementType const type = coupling.ResultType();
  bool const showGap = coupling.ShowGap() && coupling.InstanceMethod() != MeasurementMethod::Manual;
  bool const isSwapped = SetupIsMirrored() && type != OffsetAngle;
  ShaftMeasurementResult const both(coupling.CalcResult(), isSwapped);
  ShaftResult const& result = IsHorizontalView() ? both.H : both.V;

  auto const fill = [&](ResultBoxVM& box, FormattedResult const& value, int grade) {
    bool const isOffset = type == OffsetAngle && box.IsLeft;
    auto const kind = isOffset ? CalculationType::Offset : showGap ? CalculationType::Gap : CalculationType::Angle;
    QString title = m_Lexicon[isOffset ? "ResultPage_Offset" : showGap ? "ResultPage_Gap" : "ResultPage_Angle"];
    if (type == AngleAngle) title += box.IsLeft != isSwapped ? " A" : " B";
    box.SetInfoText(title);
    box.SetResult(value.ToString(m_Units));
    box.SetTable(coupling.Meta->Tolerances().CurrentTable());
    box.SetToleranceValue(std::isnan(value.Value) ? ToleranceVector::NoTolerance : grade);
    box.SetToleranceIcon(IconSelector::GetToleranceIcon(box.ToleranceValue()));
    // No picture without a value: it would show aligned shafts.
    Sign const sign = SignOf(box.Result().toDouble());
    box.SetResultIcon(std::isnan(value.Value) ? "" : IconSelector::GetResultBoxIcon(IsHorizontal(), sign, kind, type));
    bool const flipX =
        IconSelector::ResultIconFlipX(IsHorizontal(), type, IsHorizontalView(), box.IsLeft, SetupIsMirrored());
    box.SetIconScaleX(flipX ? -1 : 1);
    box.SetIconScaleY(IconSelector::ResultIconFlipY(IsHorizontal(), type, IsHorizontalView(), SetupIsMirrored()) ? -1
                                                                                                                 : 1);
  };
  fill(m_Left, result.Result1, result.ToleranceGrading1);
  fill(m_Right, result.Result2, result.ToleranceGrading2);

  auto const unit = [&](Quantity quantity) {
    return LocalizedUnit::AsLocalizedString(m_Units, m_Lexicon, quantity, Classification::Small);
  };
  SetRightUnit(showGap ? m_Units.GetDefaultGAPUnitString(true, coupling.Meta->Diameter()) : unit(Quantity::Angle));
  SetLeftUnit(type == OffsetAngle ? unit(Quantity::Length) : RightUnit());
  SetOffset(type == OffsetAngle ? result.Result1.Value : NAN);
  SetShowLeft(type != Angle || isSwapped);
  SetShowRight(type != Angle || !isSwapped);
  SetCouplingLabel(m_Lexicon["ResultPage_CouplingLabel"] + ' ' + QString::number(Index() + 1));
  SetHasThermalCompensation(coupling.ThermalCompensationEnabled && coupling.HasThermalCompensation);
}

}  // namespace Kavrel::Orvo::Shaft
