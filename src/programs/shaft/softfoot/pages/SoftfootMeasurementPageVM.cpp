#include "programs/shaft/softfoot/pages/SoftfootMeasurementPageVM.h"

#include "devices/services/detectors/PsdDetectorModel.h"
#include "foundation/texts/Lexicon.h"
#include "foundation/units/UnitAndResolutionHandler.h"
#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "programs/framework/Alerts.h"
#include "programs/shaft/softfoot/SoftfootProgram.h"

namespace Kavrel::Orvo::Shaft {
namespace {

using SequenceStep = SoftfootMeasurementPageVM::MeasurementStep;

// The step is shown until the condition holds for the foot.
struct SequenceWait {
  SequenceStep Step;
  bool (SimpleSoftfootModel::*Condition)(SoftfootFootName) const;
};

constexpr std::array AutomaticSequence{
    SequenceWait{SequenceStep::Loosen, &SimpleSoftfootModel::FootMovementDetected},
    SequenceWait{SequenceStep::Moving, &SimpleSoftfootModel::FootIsStable},
    SequenceWait{SequenceStep::Tighten, &SimpleSoftfootModel::FootIsMoving},
    SequenceWait{SequenceStep::Moving, &SimpleSoftfootModel::FootIsStable},
    SequenceWait{SequenceStep::Stable, &SimpleSoftfootModel::FootIsBackAtStartValue}};

// In seconds. Nobody loosens a bolt, waits and tightens it in less.
constexpr double HarmlessGap = 5;

}  // namespace

SoftfootMeasurementPageVM::SoftfootMeasurementPageVM(SoftfootProgram& owner)
    : SoftfootPageVM(owner),
      m_Question(owner.Services.Dialogs.Popups),
      m_Connecting(owner.Services.Frames, [this] { UpdateMessage(); }) {}

FilterSelectionVM* SoftfootMeasurementPageVM::Filter() const { return &Owner.FilterSelection; }
int SoftfootMeasurementPageVM::MinimumFilterLevel() const { return Owner.MinimumFilterLevel(); }

void SoftfootMeasurementPageVM::OnEnter() {
  SoftfootPageVM::OnEnter();
  WhileShown(Owner.Services.Frames.Frame, [this] { Tick(); });
  WhileShown(Owner.DataModel.ValueChanged, [this](int foot, double) { AddPoint(foot); });
  OnFootChanged();
}

void SoftfootMeasurementPageVM::OnExit() {
  m_Question.Withdraw();
  m_Connecting.Stop();
  if (IsFocused()) {
    SoftfootDataModel const& model = Owner.DataModel;
    bool const isReturning = model.MeasurementObject().FootIsReturning(FootModel(model.CurrentFoot()));
    FinishSequence(isReturning && m_LongestGap < HarmlessGap);
  }
  SoftfootPageVM::OnExit();
}

void SoftfootMeasurementPageVM::UpdateMessage() {
  m_Connecting.Follow({Owner.MeasurementModel.S(), Owner.MeasurementModel.M()});
  NextStep const next = FindNext();
  bool const isOther = next.Message != Message();
  SetMessage(next.Message);
  next.ShowOn(m_Next);
  SetMainIsNext(IsMainNext());
  if (isOther) RefreshCommands();
}

// The first rule that applies. docs/rules.md has the reasons.
NextStep SoftfootMeasurementPageVM::FindNext() {
  Lexicon const& texts = Owner.Services.Lexicon;
  auto const& units = Owner.MeasurementModel;
  QString const noUnits = texts["SoftfootMeasurementPage_Message_NoDetectors"];
  if (IsFocused())
    return {CanTakeValue() ? QString() : noUnits, "ok", "Icon.Ok", texts["Softfoot_FootDone"], OKCommand()};
  bool const areMissing = units.Readiness() <= Readiness::Offline || m_Connecting.IsOver();
  if (areMissing && NextFoot())
    return {noUnits, "ok", "Icon.Prepare.Connect", texts["MeasurementPage_Buttons_ChooseUnits"], ChooseUnitsCommand()};
  char const* const waiting = WaitingMessage(units.Readiness());
  QString const message = areMissing          ? noUnits
                          : waiting           ? texts[waiting]
                          : AreUnitsUpright() ? QString()
                                              : texts["Softfoot_Message_Turned"];
  if (NextFoot())
    return {message, "ok", "Icon.Start", Format(texts["Softfoot_MeasureFoot"], NextFoot()->Name), OKCommand()};
  return {message, "ok", "SoftfootResultIcon", texts["MeasurementPage_Buttons_ShowResult"], OKCommand()};
}

bool SoftfootMeasurementPageVM::IsMainNext() const {
  SoftfootDataModel const& model = Owner.DataModel;
  if (IsFocused()) return model.MeasurementObject().FootMovementDetected(FootModel(model.CurrentFoot()));
  return NextFoot() || Owner.FSM.Current() == SoftfootFSMState::AutoForward;
}

bool SoftfootMeasurementPageVM::CanGoOn() const {
  if (IsFocused()) return m_CanFinish;
  return !NextFoot() || Owner.MeasurementModel.Readiness() != Readiness::Connecting;
}

// A foot whose bolt was not touched yet must not count as measured: neither by the second of two quick taps nor while
// the readings settle. One that was measured can be finished without the detectors.
void SoftfootMeasurementPageVM::UpdateCanFinish(double now) {
  constexpr double DoubleTapTime = 0.6;  // s
  if (!IsFocused() || (Step() == MeasurementStep::Blocked && (IsLive() || !HasReadings()))) m_SettlingTime = now;
  bool const canFinish = now - m_SettlingTime > DoubleTapTime;
  if (std::exchange(m_CanFinish, canFinish) != canFinish) RefreshCommands();
}

void SoftfootMeasurementPageVM::OnOk() {
  if (IsFocused()) return FinishFoot();
  int const foot = Owner.DataModel.FindNextNonFinalizedFoot();
  if (foot < 0) return Send(SoftfootFSMEvent::Result);
  TrySetFootActive(foot);
}

void SoftfootMeasurementPageVM::TrySetFootActive(int foot) {
  SoftfootDataModel& model = Owner.DataModel;
  if (IsFocused() || !model.CanMeasure(foot)) return;
  SoftfootMachine const machine = FootModel(foot).Machine;
  bool const isFromOtherCoupling = model.IsFromOtherCoupling(machine);
  if (!isFromOtherCoupling && !model.HasEarlierDistances(machine)) return SetFootActive(foot);

  Send(SoftfootFSMEvent::Measure);  // with all feet measured, the result page would appear below the question
  Lexicon& texts = Owner.Services.Lexicon;
  ConfirmDialogBuilder(Owner.Services.Dialogs.Popups, Yes::Deletes)
      .Title(texts["SoftfootMeasurementPage_Remeasure_Dialog_Title"])
      .Message(Format(texts[isFromOtherCoupling ? "SoftfootMeasurementPage_Remeasure_Dialog_Body"
                                                : "SoftfootMeasurementPage_Elsewhere_Dialog_Body"],
                      model.Letter(machine)))
      .OnOk([=, this](Dialog&) {
        if (Owner.CurrentVM() != this) return;
        if (TryToStore(Owner.Services, [this, machine] { Owner.DataModel.ClearMachine(machine); })) SetFootActive(foot);
      })
      .Show();
}

void SoftfootMeasurementPageVM::SetFootActive(int foot) {
  TryToStore(Owner.Services, [this, foot] { Owner.DataModel.ChangeFoot(foot); });
  if (!Owner.DataModel.HasSelectedFoot()) return;
  m_MayLoosen = false;
  m_Gap = m_LongestGap = 0;
  Send(SoftfootFSMEvent::GoToFoot);
  OnFootChanged();
  Tick();
}

void SoftfootMeasurementPageVM::OnFootChanged() {
  auto const box = [this](int foot) { return foot > 0 ? Owner.ValueVMs.At(foot - 1) : nullptr; };
  SetActiveFoot(box(Owner.DataModel.CurrentFoot()));
  SetNextFoot(box(Owner.DataModel.FindNextNonFinalizedFoot()));
  SetIsFocused(Owner.DataModel.HasSelectedFoot());
  Graph.Clear();
  UpdateDetectorStatus();
}

void SoftfootMeasurementPageVM::Tick() {
  SetIsLive(Owner.MeasurementModel.BothHaveGoodValues());
  SetIsSilent(Owner.MeasurementModel.Readiness() < Readiness::NoBeam);
  SetHasReadings(!Graph.Points().empty());
  double const now = Owner.Services.Frames.Time(), elapsed = FrameTimes.Next(now);
  UpdateCanFinish(now);
  if (!IsFocused()) return;
  SoftfootDataModel const& model = Owner.DataModel;
  bool const isRecording =
      model.CurrentMode() == SoftfootMode::MeasurementOngoing && IsLive() && Owner.MeasurementModel.AreFiltersFilled();
  m_Gap = m_MayLoosen ? m_Gap + elapsed : 0;
  m_LongestGap = std::max(m_LongestGap, m_Gap);
  if (isRecording) m_Gap = 0;
  // The bolt must not be touched before readings are recorded. A new filter starts the foot again from here.
  if (model.CurrentMode() != SoftfootMode::MeasurementOngoing) {
    m_Wait = 0;
    if (!Graph.Points().empty()) Graph.Clear();
    return SetStep(MeasurementStep::Blocked);
  }
  m_MayLoosen = true;
  // After a lost beam or connection the run goes on once the filters are filled again.
  if (!Owner.MeasurementModel.AreFiltersFilled()) return SetStep(MeasurementStep::Blocked);
  if (!UseAutomagic()) return SetStep(MeasurementStep::ManualMode);

  for (; m_Wait < AutomaticSequence.size(); ++m_Wait) {
    auto const& [step, condition] = AutomaticSequence[m_Wait];
    if (!(model.MeasurementObject().*condition)(FootModel(model.CurrentFoot()))) return SetStep(step);
  }
  FinishFoot();
}

void SoftfootMeasurementPageVM::FinishFoot() {
  if (m_Question.IsOpen()) return;
  if (m_LongestGap < HarmlessGap || Graph.Points().empty()) return FinishSequence(true);
  Lexicon const& texts = Owner.Services.Lexicon;
  m_Question.Ask([&] {
    auto const again = m_Question.Answering([this, foot = Owner.DataModel.CurrentFoot()] {
      FinishSequence(false);
      SetFootActive(foot);
    });
    return DialogBuilder(Owner.Services.Dialogs.Popups)
        .Title(texts["Softfoot_Gap_Title"])
        .Message(Format(texts["Softfoot_Gap_Body"], static_cast<int>(m_LongestGap)))
        .AddButton(texts["Softfoot_Remeasure"], again, "Icon.Redo", "again")
        .AddButton(texts["Softfoot_Gap_Keep"], m_Question.Answering([this] { FinishSequence(true); }), "Icon.Ok",
                   "keep")
        .OnClose(again)
        .Show();
  });
}

void SoftfootMeasurementPageVM::FinishSequence(bool isMeasured) {
  SetStep(MeasurementStep::Done);
  if (isMeasured)
    Owner.DataModel.FinalizeCurrentFoot();
  else
    Owner.DataModel.CancelCurrentFoot();
  Send(SoftfootFSMEvent::BackToSelect);
  if (isMeasured && Owner.DataModel.AllFeetMeasured()) Send(SoftfootFSMEvent::MeasureDone);
  OnFootChanged();
}

void SoftfootMeasurementPageVM::AddPoint(int foot) {
  if (foot != Owner.DataModel.CurrentFoot()) return;
  FootModel const current(foot);
  double const value = Owner.Services.Units.ConvertSystemToUserDefaultUnitAndResolution(
      2 * Owner.DataModel.MeasurementObject().FootValueLive(current.Machine, current.End), Quantity::Length,
      Classification::Small);
  if (std::isfinite(value)) Graph.AddPoint(value);
}

}  // namespace Kavrel::Orvo::Shaft
