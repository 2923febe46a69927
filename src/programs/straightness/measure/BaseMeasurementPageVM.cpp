#include "programs/straightness/measure/BaseMeasurementPageVM.h"

namespace Kavrel::Orvo::Straightness {

BaseMeasurementPageVM::BaseMeasurementPageVM(StraightnessContext const& context)
    : Slots(context, context.Logic.IsBoreCenter(), [this](LiveDeviceSlotVM& view) { SetUpView(view); }),
      ResultTable(context),
      ReferenceMode(context),
      m_Context(context) {}

void BaseMeasurementPageVM::SetUpView(LiveDeviceSlotVM& view) {
  if (view.SlotName() == DetectorSlotName) {
    view.SetForceNoZero(!Logic().CanZero());
    WhileShown(view, "DeviceVM", [this] { ShowActivePoint(); });
  } else {
    WhileShown(view, "SelectedHasValue", [this, &view] { view.SetIsInvisible(!ShowsLaser(view)); });
  }
}

void BaseMeasurementPageVM::OnEnter() {
  ViewModelBase::OnEnter();
  m_Dialogs.emplace(m_Context, ResultTable);
  WhileShown(Logic().MeasurementFSM.StateChanged, [this](State state) { OnStateChanged(state); });
  WhileShown(ResultTable.ActiveRowChanged, [this] { OnActiveRowChanged(); });
  ResultTable.OnEnter();
  Slots.OnEnter();
  Logic().MeasurementFSM.SendEvent(StraightnessMeasurementEvent::Activate);
}

// The machine stops first, so that its open question or progress is closed.
void BaseMeasurementPageVM::OnExit() {
  Logic().MeasurementFSM.SendEvent(StraightnessMeasurementEvent::Inactivate);
  m_Dialogs.reset();
  ViewModelBase::OnExit();
  Slots.OnExit();
  ResultTable.OnExit();
}

void BaseMeasurementPageVM::OnActiveRowChanged() {
  ShowActivePoint();
  Logic().MeasurementFSM.SendEvent(StraightnessMeasurementEvent::SelectPoint, ActivePoint());
}

void BaseMeasurementPageVM::OnStateChanged(State state) {
  auto *const detector = Slots.Named(DetectorSlotName), *const laser = Slots.Named(LaserSlotName);
  if (detector && laser) {
    detector->SetForceNoZero(!Logic().CanZero());
    laser->SetIsInvisible(!ShowsLaser(*laser));
    detector->SetIsInvisible(Logic().IsBoreCenter() && ShowsLaser(*laser));  // that page has space for one view
  }
  switch (state) {
    case State::Active_Idle_DetectorDisconnected:
    case State::Active_DistanceInput_DetectorDisconnected:
      return SetStatus("MeasurementPage_Message_DetectorDisconnected", false);
    case State::Active_Idle_Warning:
    case State::Active_DistanceInput_Warning:
      return SetStatus("Straightness_MeasurementPage_LaserWarning", false);
    case State::Active_Idle_Obstacles:
      return SetStatus("MeasurementPage_Message_Obstructed", false);
    default:
      return UpdateStatus(state);
  }
}

void BaseMeasurementPageVM::SetStatus(char const* message, bool canTakeValue) {
  SetMessage(message ? m_Context.Services.Lexicon[message] : QString());
  SetCanTakeValue(canTakeValue && ResultTable.ActiveRow());
  RefreshCommands();
}

void BaseMeasurementPageVM::TakeValue() {
  ResultTable.CloseAndSubmit();
  Logic().MeasurementFSM.SendEvent(StraightnessMeasurementEvent::TakeValue);
}

}  // namespace Kavrel::Orvo::Straightness
