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
  StraightnessMeasurementFSM& fsm = Logic().MeasurementFSM;
  ShowActivePoint();
  fsm.SendEvent(StraightnessMeasurementEvent::SelectPoint, ActivePoint());
}

void BaseMeasurementPageVM::OnStateChanged(State state) {
  if (auto* const detector = Slots.Named(DetectorSlotName)) detector->SetForceNoZero(!Logic().CanZero());
  UpdateStatus(state);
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
