// The state machine of GeoSectionMeasurementHandler.

#include "foundation/Log.h"
#include "programs/geometry/model/GeoSectionMeasurementHandler.h"

namespace Kavrel::Orvo::GeoBase {

GeoSectionMeasurementHandler::GeoSectionMeasurementHandler(GeoBaseDataModel& dataModel) : m_DataModel(dataModel) {
  m_FsmEvents = {m_Fsm.Failed.Subscribe([](auto const& error) { Log::Exception(MODULE, error); }),
                 m_Fsm.Completed.Subscribe([this](States, States state) { UpdateProperties(state); })};
  m_Fsm.In(States::Active)
      .Contains({States::Obstacles, States::Idle, States::Acquiring, States::Done, States::BorderWarning,
                 States::RemoveSectionOrPoint, States::ConfirmRemove, States::ConfirmNewDetector})
      .OnEntry([this] { OnActivated(); });
  m_Fsm.In(States::Inactive).OnEntry([this] { MoveTo({}); });
  m_Fsm.In(States::Inactive).On(Events::Activate).GoTo(States::Active);
  m_Fsm.In(States::Active).On(Events::Inactivate).GoTo(States::Inactive);
  DefineMeasuring();
  DefineRemoving();
  m_Fsm.Start(States::Inactive);
}

void GeoSectionMeasurementHandler::UpdateProperties(States state) {
  using enum States;
  bool const isAsking = state == RemoveSectionOrPoint || state == ConfirmRemove || state == ConfirmNewDetector;
  SetAcquiring(state == Acquiring);
  SetCanTakeValue(state == Idle && (m_Current.Point == 0 || !IsMeasured(m_Current)));
  SetCanRemoveLastValue(!isAsking && (m_Current.Point > 0 || m_Current.Section > 0));
}

void GeoSectionMeasurementHandler::DefineMeasuring() {
  auto obstacles = m_Fsm.In(States::Obstacles);
  obstacles.OnEntry([this] {
    if (CheckObstacles()) m_Fsm.Fire(Events::Idle);
  });
  obstacles.On(Events::Idle).GoTo(States::Idle);

  auto idle = m_Fsm.In(States::Idle);
  idle.On(Events::Obstacles).GoTo(States::Obstacles);
  idle.On(Events::BeginAcquire).If([this] { return WouldMixValues(); }).GoTo(States::ConfirmNewDetector);
  idle.On(Events::BeginAcquire)
      .If([this] { return CanTakeValue() && m_M->BorderWarningPresent(); })
      .GoTo(States::BorderWarning);
  idle.On(Events::BeginAcquire).If([this] { return CanTakeValue(); }).GoTo(States::Acquiring);

  auto warning = m_Fsm.In(States::BorderWarning);
  warning.OnEntry([this] {
    if (!BorderWarningUserInteraction.HasSubscribers()) return m_Fsm.Fire(Events::BorderWarningAccepted);
    BorderWarningUserInteraction(AnswerWith(Events::BorderWarningAccepted), AnswerWith(Events::BorderWarningDeclined));
  });
  warning.On(Events::BorderWarningAccepted).GoTo(States::Acquiring);
  warning.On(Events::BorderWarningDeclined).GoTo(States::Obstacles).Do([this] {
    CancelBorderWarningUserInteraction();
  });

  // The displayed value follows jumps of the spot at all times, except during an acquisition.
  auto acquiring = m_Fsm.In(States::Acquiring);
  acquiring.OnEntry([this] {
    m_AcquiringDetector = m_M;
    m_Attempt.Begin(*m_M);
    m_IsPointRequested = false;
    SetAcquireProgress(0);
  });
  acquiring.OnExit([this] {
    if (m_AcquiringDetector) m_AcquiringDetector->SetThresholdActive();
    m_Attempt.HasFailed = true;  // unless it is stored now
  });
  for (Events const event : {Events::AbortAcquire, Events::RemoveLastValue})
    acquiring.On(event).GoTo(States::Obstacles);
  acquiring.On(Events::RemeasurePoint).Do([this] { m_IsPointRequested = true; });
  acquiring.On(Events::AcquireDone).If([this] { return IsDoneInNext(); }).GoTo(States::Done).Do([this] {
    StoreValue();
  });
  acquiring.On(Events::AcquireDone).GoTo(States::Obstacles).Do([this] { StoreValue(); });

  m_Fsm.In(States::Done).OnEntry([this] { SetMeasurementStatus(MeasurementState::Positioning); });
}

void GeoSectionMeasurementHandler::DefineRemoving() {
  auto active = m_Fsm.In(States::Active);
  active.On(Events::RemoveLastValue)
      .If([this] { return m_Current.Section > 0 && m_Current.Point == 0; })
      .GoTo(States::RemoveSectionOrPoint);
  active.On(Events::RemoveLastValue).If([this] { return CanRemoveLastValue(); }).GoTo(States::Active).Do([this] {
    DeletePoint();
  });
  active.On(Events::RemeasurePoint).GoTo(States::ConfirmRemove);

  auto removing = m_Fsm.In(States::RemoveSectionOrPoint);
  removing.OnEntry([this] {
    if (!RemoveSectionOrPointUserInteraction.HasSubscribers()) return m_Fsm.Fire(Events::RemoveCancel);
    RemoveSectionOrPointUserInteraction(AnswerWith(Events::RemoveSection), AnswerWith(Events::RemovePoint),
                                        AnswerWith(Events::RemoveCancel));
  });
  removing.On(Events::RemoveSection).GoTo(States::Active).Do([this] { ClearSection(m_Current.Section - 1); });
  removing.On(Events::RemovePoint).GoTo(States::Active).Do([this] { DeletePoint(); });
  removing.On(Events::RemoveCancel).GoTo(States::Active);

  auto confirming = m_Fsm.In(States::ConfirmRemove);
  confirming.OnEntry([this] {
    if (!IsMeasured(m_Requested)) return m_Fsm.Fire(Events::RemovePoint);
    if (!ConfirmRemovePointUserInteraction.HasSubscribers()) return m_Fsm.Fire(Events::RemoveCancel);
    ConfirmRemovePointUserInteraction(AnswerWith(Events::RemovePoint), AnswerWith(Events::RemoveCancel));
  });
  confirming.On(Events::RemovePoint).GoTo(States::Active).Do([this] { Clear(m_Requested); });
  confirming.On(Events::RemoveCancel).GoTo(States::Active);

  auto newDetector = m_Fsm.In(States::ConfirmNewDetector);
  newDetector.OnEntry([this] {
    if (!ConfirmNewDetectorUserInteraction.HasSubscribers()) return m_Fsm.Fire(Events::RemoveCancel);
    ConfirmNewDetectorUserInteraction(AnswerWith(Events::RemoveSection), AnswerWith(Events::RemoveCancel));
  });
  newDetector.On(Events::RemoveSection).GoTo(States::Idle).Do([this] { StartSectionAgain(); });
  newDetector.On(Events::RemoveCancel).GoTo(States::Active);
}

}  // namespace Kavrel::Orvo::GeoBase
