// The states and transitions of the measuring machine; its work on the devices is in StraightnessMeasurementFSM.cpp.

#include "programs/straightness/model/StraightnessMeasurementFSM.h"

namespace Kavrel::Orvo::Straightness {

using MeasuringState = StraightnessMeasurementState;
using MeasuringEvent = StraightnessMeasurementEvent;

void StraightnessMeasurementFSM::DefineStates() {
  using enum MeasuringState;
  using enum MeasuringEvent;
  Machine& m = m_Machine;
  m.In(Active)
      .Contains({Active_Startup, Active_DistanceInput, Active_AcquiringUnmeasured, Active_Idle,
                 DistanceInput_TryTakeValue, Active_AcquiringRemeasure, Active_RemeasureDialog, Active_Tolerances})
      .OnExit([this] { m_DeviceState = DeviceState::Unknown; });
  m.In(Inactive).On(Activate).GoTo(Active);
  for (On const ignored : {WarningsPresent, WarningsCleared}) m.In(Inactive).On(ignored);
  for (State const state : {Inactive, Active})
    m.In(state).On(SelectPoint).Do([this](QUuid const& id) { m_ActivePoint = id; });
  m.In(Active).On(Inactivate).GoTo(Inactive);
  m.In(Active).On(AbortAcquire).GoTo(Active_Idle_Ready).Do([this] { AcquireAborted(); });
  m.In(Active_Startup)
      .OnEntry([this] { SendEvent(On::Startup_Complete); })
      .On(Startup_Complete)
      .GoTo(Active_Idle_Ready);
  m.In(Active_Tolerances).On(CloseToleranceList).GoTo(Active_Idle);

  auto const check = [this] { CheckDeviceStatus(); };
  for (State const state : {Active_Idle, Active_DistanceInput}) {
    m.In(state).OnEntry([this] { WatchDevices([this](IDevice const*) { CheckDeviceStatus(); }); }).OnEntry(check);
    m.In(state).OnExit([this] { m_DeviceEvents.clear(); }).OnExit(check);
    m.In(state).On(OpenToleranceList).GoTo(Active_Tolerances);
  }
  for (State const state : {Active_Idle_Ready, Active_DistanceInput_Ready}) m.In(state).OnEntry(check);
  // When a device has interrupted a question, its popup still sends "declined" after closing.
  for (State const state :
       {Active_Idle_Obstacles, Active_Idle_Warning, Active_DistanceInput_Obstacles, Active_DistanceInput_Warning}) {
    for (On const ignored : {BorderWarning_Declined, Remeasure_Declined}) m.In(state).On(ignored);
  }
  DefineIdle();
  DefineAcquiring();
  DefineDistanceInput();
}

void StraightnessMeasurementFSM::DefineIdle() {
  using enum MeasuringState;
  using enum MeasuringEvent;
  Machine& m = m_Machine;
  m.In(Active_Idle)
      .Contains({Active_Idle_Ready, Active_Idle_Obstacles, Active_Idle_DetectorDisconnected, Active_Idle_BorderWarning,
                 Active_Idle_Warning});
  m.In(Active_Idle_Obstacles).On(ObstaclesDetected);
  for (State const state :
       {Active_Idle, Active_AcquiringUnmeasured, Active_AcquiringRemeasure, Active_RemeasureDialog}) {
    m.In(state).On(DetectorDisconnected).GoTo(Active_Idle_DetectorDisconnected);
    m.In(state).On(WarningsPresent).GoTo(Active_Idle_Warning);
    m.In(state).On(ObstaclesDetected).GoTo(Active_Idle_Obstacles);
  }
  m.In(Active_Idle_DetectorDisconnected).On(DetectorConnected).GoTo(Active_Idle_Ready);
  m.In(Active_Idle_Obstacles).On(ObstaclesCleared).GoTo(Active_Idle_Ready);
  m.In(Active_Idle_Warning).On(WarningsCleared).GoTo(Active_Idle_Ready);
}

void StraightnessMeasurementFSM::DefineAcquiring() {
  using enum MeasuringState;
  using enum MeasuringEvent;
  Machine& m = m_Machine;
  auto const isMeasured = [this] { return m_DataModel.IsMeasured(m_ActivePoint); };
  auto const isNearBorder = [this] { return HasBorderWarning(); };
  // A further reading of a bore replaces nothing, so it needs no question.
  auto const replacesReading = [this, isMeasured] {
    return m_AppMode == StraightnessAppMode::Straightness && isMeasured();
  };
  m.In(Active_Idle_Ready).On(TakeValue).If(replacesReading).GoTo(Active_RemeasureDialog);
  m.In(Active_Idle_Ready).On(TakeValue).If(isNearBorder).GoTo(Active_Idle_BorderWarning);
  m.In(Active_Idle_Ready).On(TakeValue).GoTo(Active_AcquiringUnmeasured);

  m.In(Active_Idle_BorderWarning)
      .OnEntry([this] { Ask(BorderWarningUserInteraction, On::BorderWarning_Accepted, On::BorderWarning_Declined); })
      .OnExit([this] { CancelBorderWarningUserInteraction(); });
  m.In(Active_Idle_BorderWarning).On(BorderWarning_Accepted).If(isMeasured).GoTo(Active_AcquiringRemeasure);
  m.In(Active_Idle_BorderWarning).On(BorderWarning_Accepted).GoTo(Active_AcquiringUnmeasured);
  m.In(Active_Idle_BorderWarning).On(BorderWarning_Declined).GoTo(Active_Idle_Ready);

  m.In(Active_RemeasureDialog)
      .OnEntry([this] {
        WatchDevices([this](IDevice const*) { CheckDeviceStatus(); });
        Ask(RemeasureDialogUserInteraction, On::Remeasure_Accepted, On::Remeasure_Declined);
      })
      .OnExit([this] {
        m_DeviceEvents.clear();
        CancelRemeasureDialogUserInteraction();
      });
  m.In(Active_RemeasureDialog).On(Remeasure_Accepted).If(isNearBorder).GoTo(Active_Idle_BorderWarning);
  m.In(Active_RemeasureDialog).On(Remeasure_Accepted).GoTo(Active_AcquiringRemeasure);
  m.In(Active_RemeasureDialog).On(Remeasure_Declined).GoTo(Active_Idle);

  for (State const state : {Active_AcquiringUnmeasured, Active_AcquiringRemeasure}) {
    m.In(state).OnEntry([this] { StartAcquiring(); }).OnExit([this] { EndAcquiring(); });
    m.In(state).On(AcquiringComplete).GoTo(Active_Idle).Do([this] { CompletedAcquire(); });
  }
}

void StraightnessMeasurementFSM::DefineDistanceInput() {
  using enum MeasuringState;
  using enum MeasuringEvent;
  Machine& m = m_Machine;
  m.In(Active_Idle)
      .On(Distances_EditDistance)
      .If([this] { return m_DeviceState == DeviceState::Disconnected; })
      .GoTo(Active_DistanceInput_DetectorDisconnected);
  m.In(Active_Idle).On(Distances_EditDistance).GoTo(Active_DistanceInput);

  auto input = m.In(Active_DistanceInput);
  input.Contains({Active_DistanceInput_Ready, Active_DistanceInput_Obstacles, Active_DistanceInput_DetectorDisconnected,
                  Active_DistanceInput_Warning});
  input.On(Distances_TakeValue).GoTo(DistanceInput_TryTakeValue);
  input.On(Distances_CommitInput).GoTo(Active_Idle).Do([this](PointDistance const& typed) {
    m_DataModel.SetDistanceForPoint(typed.Id, typed.Distance);
    m_DeviceState = DeviceState::Unknown;
  });
  input.On(Distances_EditDistance).GoTo(Active_DistanceInput);
  input.On(DetectorDisconnected).GoTo(Active_DistanceInput_DetectorDisconnected);
  input.On(WarningsPresent).GoTo(Active_DistanceInput_Warning);
  input.On(ObstaclesDetected).GoTo(Active_DistanceInput_Obstacles);
  m.In(Active_DistanceInput_Obstacles).On(ObstaclesDetected);
  m.In(Active_DistanceInput_Obstacles).On(ObstaclesCleared).GoTo(Active_DistanceInput_Ready);
  m.In(Active_DistanceInput_DetectorDisconnected).On(DetectorConnected).GoTo(Active_DistanceInput_Ready);
  m.In(Active_DistanceInput_Warning).On(WarningsCleared).GoTo(Active_DistanceInput_Ready);
}

}  // namespace Kavrel::Orvo::Straightness
