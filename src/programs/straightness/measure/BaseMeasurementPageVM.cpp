#include "programs/straightness/measure/BaseMeasurementPageVM.h"

#include "devices/services/devices/DeviceMarketInfo.h"
#include "devices/services/devices/Readiness.h"
#include "gui/dialogs/Dialogs.h"
#include "programs/framework/Alerts.h"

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

// The user has entered the distances from the far end, and begins there.
static bool StartsAtFarEnd(StraightnessDataModel const& data) {
  if (data.HasReadings() || data.CurrentData().empty()) return false;
  double const first = data.CurrentData().front().Distance;
  auto const isFarther = [first](auto const& point) { return point.Distance > first; };
  return !std::isnan(first) && std::ranges::none_of(data.CurrentData(), isFarther);
}

bool BaseMeasurementPageVM::IsMissing(ResultTableRow const& row) const {
  return Logic().IsBoreCenter() ? std::isnan(row.V) && std::isnan(row.H) : !m_Context.DataModel.IsMeasured(row.Id);
}

// The detector may still be at the last point, and a value must not go to another one. If that is not in the table: the
// first one that is missing.
int BaseMeasurementPageVM::PositionToContinue() const {
  auto const& rows = ResultTable.Rows;
  StraightnessDataModel const& data = m_Context.DataModel;
  QUuid last = ActivePoint();
  if (!data.Find(last) && StartsAtFarEnd(data)) last = data.CurrentData().front().Id;
  auto row = std::ranges::find(rows, last, [](auto const& one) { return one->Id; });
  if (row == rows.end()) row = std::ranges::find_if(rows, [this](auto const& one) { return IsMissing(*one); });
  return row == rows.end() ? 0 : (*row)->Index - 1;
}

int BaseMeasurementPageVM::FindNextRow() const {
  int const active = ResultTable.PositionOf(ActivePoint(), ResultTable.ActiveIndex());
  for (int row = active + 1; row < ResultTable.Rows.Count(); ++row)
    if (IsMissing(*ResultTable.Rows.At(row))) return row;
  for (int row = active - 1; row >= 0; --row)
    if (IsMissing(*ResultTable.Rows.At(row))) return row;
  return -1;
}

void BaseMeasurementPageVM::OnEnter() {
  ViewModelBase::OnEnter();
  m_Dialogs.emplace(m_Context, ResultTable);
  WhileShown(Logic().MeasurementFSM.StateChanged, [this](State state) { OnStateChanged(state); });
  DeviceManager& devices = m_Context.Services.DeviceManager;
  for (auto* const event : {&devices.DeviceStateChanged, &devices.DeviceUpdated})
    WhileShown(*event, [this](IDevice&) { OnStateChanged(Logic().MeasurementFSM.CurrentState()); });
  WhileShown(Logic().MeasurementFSM.AcquireComplete, [this] { m_DoubleTap.OnValueTaken(); });
  ResultTable.OnEnter();
  ResultTable.SetActiveRow(PositionToContinue());
  WhileShown(ResultTable.ActiveRowChanged, [this] { OnActiveRowChanged(); });
  WhileShown(ResultTable, "OpenDistanceKeyboard", [this] {
    if (!ResultTable.OpenDistanceKeyboard()) ResultTable.SetActiveRow(PositionToContinue());
  });
  OnActiveRowChanged();
  Slots.OnEnter();
  Logic().MeasurementFSM.SendEvent(StraightnessMeasurementEvent::Activate);
}

// The machine stops first, so that its open question or progress is closed.
void BaseMeasurementPageVM::OnExit() {
  Logic().MeasurementFSM.SendEvent(StraightnessMeasurementEvent::Inactivate);
  m_Dialogs.reset();
  ViewModelBase::OnExit();
  m_Wait.Stop();
  Slots.OnExit();
  ResultTable.OnExit();
}

void BaseMeasurementPageVM::OnActiveRowChanged() {
  // The detector stays where it is while distances are typed.
  if (ResultTable.OpenDistanceKeyboard()) return ShowActivePoint();
  SetActivePoint(ResultTable.ActiveRow() ? ResultTable.ActiveRow()->Id : QUuid());
}

void BaseMeasurementPageVM::SetActivePoint(QUuid const& point) {
  m_Context.DataModel.StorePoint(point.toString());
  Logic().MeasurementFSM.SendEvent(StraightnessMeasurementEvent::SelectPoint, point);
  ShowActivePoint();
}

void BaseMeasurementPageVM::OnStateChanged(State state) {
  SetIsComplete(Logic().IsComplete());
  SetNeedsDistances(Logic().IsBoreCenter() ? !Logic().DistancesReady() : m_Context.DataModel.CurrentData().empty());
  SetNeedsDevices(!Logic().MeasurementFSM.Selected(DetectorSlotName) && !m_Context.DataModel.HasReadings());
  auto *const detector = Slots.Named(DetectorSlotName), *const laser = Slots.Named(LaserSlotName);
  if (detector && laser) {
    detector->SetForceNoZero(!Logic().CanZero());
    laser->SetIsInvisible(!ShowsLaser(*laser));
    detector->SetIsInvisible(Logic().IsBoreCenter() && ShowsLaser(*laser));  // that page has space for one view
  }
  m_Wait.Follow({Logic().MeasurementFSM.Selected(DetectorSlotName)});
  switch (state) {
    case State::Active_Idle_DetectorDisconnected:
    case State::Active_DistanceInput_DetectorDisconnected:
      SetStatus(nullptr, false);
      return SetMessage(FindDetectorMessage());
    case State::Active_Idle_Warning:
    case State::Active_DistanceInput_Warning:
      return SetStatus("Straightness_MeasurementPage_LaserWarning", false);
    case State::Active_Idle_Obstacles:
      return SetStatus(LacksValue() ? "MeasurementPage_Message_NoValue" : "MeasurementPage_Message_Obstructed", false);
    default:
      return UpdateStatus(state);
  }
}

QString BaseMeasurementPageVM::FindDetectorMessage() const {
  Lexicon const& texts = m_Context.Services.Lexicon;
  // The values of a measurement all come from one detector.
  auto const& detector = m_Context.DataModel.Detector();
  Readiness const readiness = ReadinessOf(Logic().MeasurementFSM.Selected(DetectorSlotName));
  bool const isLost = m_Wait.IsOver() && m_Context.DataModel.HasReadings();
  if (char const* const waiting = WaitingMessage(readiness); waiting && !isLost) return texts[waiting];
  if (!m_Context.DataModel.HasReadings() || !detector) return texts["MeasurementPage_Message_DetectorDisconnected"];
  return Format(texts["Straightness_MeasurementPage_DetectorMissing"],
                DeviceMarketInfo::GetDeviceProductName(*detector, texts), detector->SerialNumber);
}

void BaseMeasurementPageVM::SetStatus(char const* message, bool canTakeValue) {
  SetMessage(message ? m_Context.Services.Lexicon[message] : QString());
  SetCanTakeValue(canTakeValue && ResultTable.ActiveRow());
  RefreshCommands();
}

// Asks when a tap would cost more than one reading.
void BaseMeasurementPageVM::ClearValues() {
  QUuid const id = ActivePoint();
  ResultTable.CloseAndSubmit();
  if (!Logic().IsBoreCenter() || Logic().MeasuredValuesForPoint(id).size() < 2) return Logic().ClearPoint(id);
  AskToConfirm(m_Context.Services, "BoreCenter_ConfirmClear_Header", "BoreCenter_ConfirmClear_Body", Yes::Deletes,
               [this, id] { Logic().ClearPoint(id); });
}

void BaseMeasurementPageVM::TakeValue() {
  if (!m_DoubleTap.Accepts()) return;
  ResultTable.CloseAndSubmit();
  Logic().MeasurementFSM.SendEvent(StraightnessMeasurementEvent::TakeValue);
}

}  // namespace Kavrel::Orvo::Straightness
