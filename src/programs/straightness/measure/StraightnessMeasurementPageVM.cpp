#include "programs/straightness/measure/StraightnessMeasurementPageVM.h"

#include "gui/controls/devices/PsdDeviceVM.h"

namespace Kavrel::Orvo::Straightness {

void StraightnessMeasurementPageVM::OnEnter() {
  BaseMeasurementPageVM::OnEnter();
  // The first reading of a point moves on; a repeated or an aborted one does not. The machine is still in its
  // acquiring state here.
  WhileShown(Logic().MeasurementFSM.AcquireComplete, [this] {
    if (Logic().MeasurementFSM.CurrentState() == State::Active_AcquiringUnmeasured) ResultTable.SetActiveRowToNext();
  });
}

void StraightnessMeasurementPageVM::UpdateStatus(State state) {
  char const* const hint = ResultTable.ActiveRow() ? "Straightness_MeasurementPage_RegisterValue" : nullptr;
  switch (state) {
    case State::Active_Idle_DetectorDisconnected:
    case State::Active_DistanceInput_DetectorDisconnected:
      return SetStatus("MeasurementPage_Message_DetectorDisconnected", false);
    case State::Active_Idle_Warning:
    case State::Active_DistanceInput_Warning:
      return SetStatus("Straightness_MeasurementPage_LaserWarning", false);
    case State::Active_Idle_Obstacles:
      return SetStatus("MeasurementPage_Message_Obstructed", false);
    case State::Active_Idle_Ready:
      return SetStatus(hint, true);
    case State::Active_AcquiringUnmeasured:
      return SetStatus(hint, false);
    default:
      return SetStatus(nullptr, false);
  }
}

void StraightnessMeasurementPageVM::ShowActivePoint() {
  auto* const view = DetectorView<PsdDeviceVM>();
  if (!view || !ResultTable.ActiveRow()) return;
  RefOffset const offset = Logic().GetRefOffsetForDistance(ResultTable.ActiveRow()->Distance);
  view->SetVRefOffset(offset.V);
  if (auto* const spot = DetectorView<Point2DVM>()) spot->SetHRefOffset(offset.H);
}

}  // namespace Kavrel::Orvo::Straightness
