// What the adjust page tells the user to do next.
#include "calculations/tolerances/ShaftToleranceGrading.h"
#include "foundation/texts/Lexicon.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/shaft/model/ShaftCalcContext.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftMeasurementModel.h"
#include "programs/shaft/result/AdjustPageViewModel.h"

namespace Kavrel::Orvo::Shaft {
namespace {

constexpr int Green = static_cast<int>(ShaftToleranceGrading::Standard);

// The worse grade of a direction. Sliding a flange changes its offset only; its angle needs shims.
int GradeOf(CalcResult const& result, Direction direction, bool isFlange = false) {
  bool const isV = direction == Direction::V;
  int const first = isV ? result.VerticalToleranceValue1 : result.HorizontalToleranceValue1;
  int const second = isV ? result.VerticalToleranceValue2 : result.HorizontalToleranceValue2;
  // A cardan shaft has no offsets, and a single limit for its angles.
  bool const hasFirst = !std::isnan(isV ? result.VerticalResult1 : result.HorizontalResult1);
  return isFlange ? first : hasFirst ? std::min(first, second) : second >= 0 ? Green : second;
}

bool IsGreen(CalcResult const& result) {
  return GradeOf(result, Direction::V) >= Green && GradeOf(result, Direction::H) >= Green;
}

bool IsMeasuredAndNotGreen(CalcContextCoupling const& coupling) {
  CalcResult const result = coupling.CalcResult();
  return !std::isnan(result.VerticalResult2 + result.HorizontalResult2) && !IsGreen(result);
}

}  // namespace

QString AdjustPageViewModel::FindMessage() const { return FindStep().Message; }

auto AdjustPageViewModel::FindStep() const -> Step {
  if (m_Context.Program.AdjustCouplingActive()) return {QString(), false};
  Lexicon const& texts = m_Context.Services.Lexicon;
  if (LockFeetEnabled()) return texts[IsFootPairLocked() ? "Shaft_LockFeet_UnlockInfo" : "Shaft_LockFeet_LockInfo"];
  if (QString missing = FindMissingData(m_Model.MachineCount(), [](int) { return true; }); !missing.isEmpty())
    return missing;
  // The handler reports a missing measurement as disconnected detectors.
  if (!IsMeasured()) {
    bool const isBegun = m_Model.IsMeasured(m_Model.ActiveCouplingIndex());
    return texts[isBegun ? "AdjustPage_Message_FinishMeasurement" : "ResultPage_NoValues"];
  }
  if (m_Live.DeviceState() == DeviceState::Disconnected) return texts["AdjustPage_Message_ConnectDetectors"];
  if (m_Live.DeviceState() == DeviceState::WrongDevices) return texts["MeasurementPage_Message_WrongDetectors"];
  if (!m_Live.LiveAvailable()) return texts["ResultPage_NoValues"];
  if (m_Model.IsShimmed()) return texts["ResultPage_Remeasure_Coupling"];
  if (HasStopped()) return texts["AdjustPage_Message_MountedAgain"];
  if (IsTrainMode() && !AdjustToTheLeft() && !AdjustToTheRight()) return FindMachineToMove();
  if (BadValues()) {
    bool const isSilent = m_Context.MeasurementModel.AnyIsSilent();
    return texts[isSilent ? "MeasurementPage_Message_OldValues" : "MeasurementPage_Message_NoValues"];
  }
  // Only a warning: after 9-12-3 the live values are not corrected by the angle sensors, which a ship's motion
  // disturbs.
  if (m_Live.DistanceFromPosition() > ShaftLiveHandler::PositionWarning)
    return {Format(texts["AdjustPage_Message_OutOfPosition"], ClockPosition()), false};
  return FindNextStep();
}

auto AdjustPageViewModel::FindNextStep() const -> Step {
  Lexicon const& texts = m_Context.Services.Lexicon;
  auto const& couplings = m_Live.Context()->Couplings();
  CalcResult const result = couplings.at(m_Model.ActiveCouplingIndex()).CalcResult();
  if (std::ranges::none_of(couplings, IsMeasuredAndNotGreen)) return texts["AdjustPage_Message_Aligned"];
  if (Step const next = IsTrainMode() ? FindNextStepOfTrain(IsGreen(result)) : Step(); !next.Message.isEmpty())
    return next;

  bool const isLive = m_Live.CurrentLiveMethod() != OffsetAngleLiveMethod::None;
  bool const isAtAnyAngle =
      m_Live.SupportsInclinometerBasedLive() && m_Live.LiveMethod() == InclinometerLiveMethods::Live360;
  if (isAtAnyAngle || (isLive && m_Live.VLive() == m_Live.HLive())) return texts["AdjustPage_Message_Adjusting"];

  int const vGrade = GradeOf(result, Direction::V, IsVertical()), hGrade = GradeOf(result, Direction::H, IsVertical());
  bool const vIsDone = vGrade >= Green || AreFeetInPlace(Direction::V);
  bool const hIsDone = hGrade >= Green || AreFeetInPlace(Direction::H);
  if (isLive && IsVertical()) {
    bool const otherIsOutside = (m_Live.VLive() ? hGrade : vGrade) == ToleranceVector::Fail;
    if (!(m_Live.VLive() ? vIsDone : hIsDone)) return {texts["AdjustPage_Message_Adjusting"], !otherIsOutside};
    return {Format(texts["AdjustPage_Message_FlangeDone"], m_Live.VLive() ? "12–6" : "9–3"), false};
  }
  // In a train, another machine or coupling may come after this direction.
  bool const isLast = m_Live.VLive() ? !vIsDone && hIsDone : !hIsDone && vIsDone;
  if (isLive && isLast && IsTrainMode()) return {texts["AdjustPage_Message_Adjusting"], false};
  if (isLive && m_Live.VLive()) {
    if (!vIsDone && hIsDone) return texts["AdjustPage_Message_HeightLast"];
    return {texts[vIsDone ? "AdjustPage_Message_HeightDone" : "AdjustPage_Message_AdjustingHeight"], false};
  }
  if (isLive) {
    if (!hIsDone && (vIsDone || vGrade == ToleranceVector::NoTolerance))
      return texts["AdjustPage_Message_AdjustingSideways"];
    return {texts[hIsDone ? "AdjustPage_Message_SidewaysDone" : "AdjustPage_Message_SidewaysFirst"], false};
  }
  return FindNextTurn(vGrade, hGrade);
}

// Without a grade, the feet of a train say it.
bool AdjustPageViewModel::IsDone(int coupling) const {
  CalcResult const result = m_Live.Context()->Couplings().at(coupling).CalcResult();
  return IsGreen(result) || (GradeOf(result, Direction::V) == ToleranceVector::NoTolerance &&
                             m_Live.Context()->AreMachinesInPlace(coupling));
}

// The couplings after this one come first, then those before it.
int AdjustPageViewModel::FindNextCoupling() const {
  if (!IsTrainMode() || !IsMeasured() || !m_Live.Context()) return 0;
  auto const& couplings = m_Live.Context()->Couplings();
  int const active = m_Model.ActiveCouplingIndex(), count = static_cast<int>(couplings.size());
  if (!IsDone(active)) return 0;
  for (int i = 1; i < count; ++i) {
    int const next = (active + i) % count;
    if (IsMeasuredAndNotGreen(couplings.at(next)) && !IsDone(next)) return next + 1;
  }
  return 0;
}

// The other machine may be in place already, after the coupling at its other end was adjusted.
auto AdjustPageViewModel::FindMachineToMove() const -> Step {
  int const left = m_Model.ActiveCouplingIndex();
  if (int const next = FindNextCoupling(); next > 0) return GoOnWith(next);
  bool const leftIsInPlace = m_Live.Context()->IsInPlace(left);
  if (leftIsInPlace == m_Live.Context()->IsInPlace(left + 1) ||
      !(leftIsInPlace ? AdjustmentToRightAvailable() : AdjustmentToLeftAvailable()))
    return {m_Context.Services.Lexicon["AdjustPage_Train_Message"], false};
  return MoveMachine(!leftIsInPlace);
}

// Without a message while the chosen machine is not where it should be.
auto AdjustPageViewModel::FindNextStepOfTrain(bool isAligned) const -> Step {
  Lexicon const& texts = m_Context.Services.Lexicon;
  int const active = m_Model.ActiveCouplingIndex(), next = FindNextCoupling();
  if (next > 0) return GoOnWith(next);
  if (isAligned || m_Live.Context()->AreMachinesInPlace(active)) return texts["AdjustPage_Message_Adjusted"];
  bool const canMoveOther = AdjustToTheLeft() ? AdjustmentToRightAvailable() : AdjustmentToLeftAvailable();
  if (!m_Live.Context()->IsInPlace(active + AdjustToTheRight()) || !canMoveOther) return {};
  return MoveMachine(!AdjustToTheLeft());
}

auto AdjustPageViewModel::GoOnWith(int coupling) const -> Step {
  Lexicon const& texts = m_Context.Services.Lexicon;
  return {Format(texts["AdjustPage_Message_NextCoupling"], m_Model.ActiveCouplingIndex() + 1, coupling), false};
}

auto AdjustPageViewModel::MoveMachine(bool isLeft) const -> Step {
  QString const machine = isLeft ? LeftMachineLabel() : RightMachineLabel();
  return {Format(m_Context.Services.Lexicon["AdjustPage_Message_MoveOther"], machine), false, machine};
}

// While nothing is live.
auto AdjustPageViewModel::FindNextTurn(int vGrade, int hGrade) const -> Step {
  Lexicon const& texts = m_Context.Services.Lexicon;
  if (NeedsShims()) return texts["AdjustPage_Message_ShimsFirst"];
  // In a train, other couplings may be adjusted already.
  bool const isAdjusted = m_Live.CurrentMeasurement()->AdjustmentCollection().Count() > 0;
  bool const mustTap = AdjustmentModeSelectionAvailable();
  bool const vIsOutside = vGrade == ToleranceVector::Fail, hIsOutside = hGrade == ToleranceVector::Fail;
  if (vIsOutside != hIsOutside && (isAdjusted || !mustTap)) {
    return {Format(texts[mustTap ? "AdjustPage_Message_TurnAndTap" : "AdjustPage_Message_Turn"],
                   texts[vIsOutside ? "AdjustPage_TwelveOrSix" : "AdjustPage_ThreeOrNine"]),
            false};
  }
  if (isAdjusted && !vIsOutside) return texts["AdjustPage_Message_Adjusted"];
  return {texts[mustTap ? "AdjustPage_Message_ChoosePosition" : "AdjustPage_Message_Adjust"], false};
}

// In a train: the machine that is being moved is where it should be against the locked feet.
bool AdjustPageViewModel::AreFeetInPlace(Direction direction) const {
  return m_Live.Context()->IsInPlace(m_Model.ActiveCouplingIndex() + AdjustToTheRight(), direction);
}

}  // namespace Kavrel::Orvo::Shaft
