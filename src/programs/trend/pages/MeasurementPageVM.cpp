/*
 * Connects the measurement page to the data model, the detectors and the graphs. Changes in these
 * run Update, which derives the page's flags and texts anew from the models. A start goes from
 * Toggle, through a question if records exist, to a routine that waits for good values before it
 * records. The markers live twice: the properties follow the drag, and the data model gets them on
 * the drop. The message depends on the values in the labels, so it is refreshed after them.
 */
#include "programs/trend/pages/MeasurementPageVM.h"

#include "gui/controls/results/ShaftToleranceGradingUtils.h"
#include "gui/dialogs/Dialogs.h"
#include "persistence/session/SessionManager.h"
#include "programs/framework/Alerts.h"

namespace Kavrel::Orvo::Tremora {
namespace {

// The index in this list is what ChooseInterval receives and CurrentIntervalIndex reports, so the
// order matters to both.
QList<float> const IntervalSeconds{1, 10, 60};

GradedLabelVM::Grader OffsetGrader(TremoraDataModel const& model) {
  // The tolerances are read at each grading, so a change counts from the next value on. The model
  // is held by reference and must outlive the labels.
  return [&model](double value) { return model.Tolerances().OffsetGrade(value); };
}

GradedLabelVM::Grader AngleGrader(TremoraDataModel const& model) {
  return [&model](double value) { return model.Tolerances().AngleGrade(value); };
}

}  // namespace

using ShaftToleranceGradingUtils::PrettyGrade;

MeasurementPageVM::MeasurementPageVM(ApplicationServices const& services, TremoraDataModel& dataModel,
                                     TremoraMeasurementModel& model, TremoraGraphs& graphs, TremoraFSM& fsm)
    : m_Services(services),
      m_DataModel(dataModel),
      m_Model(model),
      m_Graphs(graphs),
      m_Fsm(fsm),
      m_OffsetV(services.Units, OffsetGrader(dataModel), PrettyGrade, ResultChannel::Vertical),
      m_OffsetH(services.Units, OffsetGrader(dataModel), PrettyGrade, ResultChannel::Horizontal),
      m_AngleV(services.Units, AngleGrader(dataModel), PrettyGrade, ResultChannel::Vertical, false),
      m_AngleH(services.Units, AngleGrader(dataModel), PrettyGrade, ResultChannel::Horizontal, false),
      m_Question(services.Dialogs.Popups),
      m_Starting(services.Frames) {}

void MeasurementPageVM::OnEnter() {
  WhileShown(m_Model.DetectorsChanged, [this] { Update(); });
  WhileShown(m_Services.Sessions, &SessionManager::IsLockedChanged, [this] { Update(); });
  WhileShown(m_DataModel, "AutoRecord", [this] {
    Update();
    ShowStoredMarkers();
  });
  WhileShown(m_DataModel.UpdateNeeded, [this] { SetDeltaResultValues(); });
  // Once there are records, the labels belong to the markers, and live values must not overwrite
  // them.
  WhileShown(m_Model.LiveOffsetAngleValuesChanged, [this](IOffsetAngle const& values) {
    if (!MeasurementWasStarted()) ShowValues(values);
  });
  m_Graphs.ReDrawStoredGraph();
  // Update comes first, because the message that ShowStoredMarkers refreshes depends on
  // MeasurementWasStarted.
  Update();
  ShowStoredMarkers();
}

void MeasurementPageVM::OnExit() {
  ViewModelBase::OnExit();
  m_DataModel.StopRecording();
  m_Graphs.StopRedraw();
  // A start that still waits for good values could otherwise begin a recording after the page was
  // left.
  m_Starting.StopAll();
  m_Question.Withdraw();
}

// The one condition for a new recording: it enables the button, is checked again in Toggle, and is
// tested in each frame while StartMeasurement waits.
bool MeasurementPageVM::CanTakeValue() const {
  return !m_DataModel.IsLocked() && m_Model.AllDistancesEntered() && m_Model.CanStartTakeValues() &&
         m_Model.CanExpectGoodValues();
}

void MeasurementPageVM::Update() {
  bool const isEnabled = !m_DataModel.IsLocked();
  SetAutoRecord(m_DataModel.AutoRecord());
  // The order counts, as each of these properties is derived from those set before it. The markers
  // can be moved only when records exist, nothing is being recorded and the data is not locked.
  SetMeasurementWasStarted(AutoRecord() || m_DataModel.XAxisMax() > 0);
  SetCanChangeInterval(isEnabled && !AutoRecord());
  SetIntervalBarsEnabled(CanChangeInterval() && MeasurementWasStarted());
  bool const isReady = m_Model.CanStartTakeValues() && m_Model.CanExpectGoodValues();
  SetWarning(isEnabled && MeasurementWasStarted() && !isReady ? m_Services.Lexicon[MissingKey()] : QString());
  // No live values come from missing detectors, so the last reading would otherwise stay in the
  // labels.
  if (!MeasurementWasStarted() && !m_Model.DetectorsAreConnected()) ShowValues(OffsetAngleOperations(NAN));
  // Only the first obstacle is named: distances come before devices. Once a measurement exists,
  // the text stays empty and Warning reports a lost connection or beam instead.
  char const* const missing = !m_Model.AllDistancesEntered()  ? "ResultPage_EnterDistances"
                              : !m_Model.CanStartTakeValues() ? "MeasurementPage_Buttons_ChooseUnits"
                                                              : nullptr;
  SetMissing(missing && isEnabled && !MeasurementWasStarted() ? m_Services.Lexicon[missing] : QString());
  SetCurrentIntervalIndex(static_cast<int>(IntervalSeconds.indexOf(m_DataModel.WantedInterval())));
  UpdateMessage();
  RefreshCommands();
}

void MeasurementPageVM::UpdateMessage() {
  char const* const key = m_DataModel.IsLocked() ? nullptr : MessageKey();
  SetMessage(key ? m_Services.Lexicon[key] : QString());
}

char const* MeasurementPageVM::MessageKey() const {
  // The vertical offset stands for the whole difference: if it is NaN, a marker has no value to
  // compare. This reads the label, so the label must be set before the message is chosen.
  char const* const stopped = std::isnan(m_OffsetV.RealValue()) ? "Tremora_MeasurementPage_MarkerInGap"
                                                                : "Tremora_MeasurementPage_DragStartAndStop";
  switch (m_Model.MeasurementState()) {
    case TremoraMeasurementState::EnterDistancesOrConnectDetectors:
      return "Tremora_PreparePage_EnterDistancesOrConnectDetectors";
    case TremoraMeasurementState::ConnectDetectors:
      // Recorded values need no device. Why a new recording can't start is beside its button.
      return MeasurementWasStarted()
                 ? stopped
                 : WaitingMessage(m_Model.DetectorReadiness(), "Tremora_PreparePage_ConnectDetectors");
    case TremoraMeasurementState::StartMeasurement:
      return m_Model.AreUpright() ? "Tremora_MeasurementPage_StartMeasurement" : "Softfoot_Message_Turned";
    case TremoraMeasurementState::MeasurementRunning:
      return "Tremora_MeasurementPage_StopMeasurement";
    case TremoraMeasurementState::MeasurementStopped:
      return stopped;
    case TremoraMeasurementState::EnterDistances:
      return "Tremora_EnterDistances";
    case TremoraMeasurementState::Obstacles:
      return "MeasurementPage_Message_Obstructed";
    default:
      return nullptr;
  }
}

QStringList MeasurementPageVM::Intervals() const {
  QStringList texts;
  for (float const seconds : IntervalSeconds) texts << QString::number(seconds) + 's';
  return texts;
}

void MeasurementPageVM::ChooseInterval(int index) {
  if (!CanChangeInterval()) return;
  // An index outside the list falls back to 1 second.
  m_DataModel.SetWantedInterval(IntervalSeconds.value(index, 1));
  // Without records the new interval applies at once, and the empty graph gets a new axis: 10
  // seconds make it 600 seconds long. Existing records keep the interval they were taken with, as
  // their times are computed from it.
  if (!MeasurementWasStarted()) {
    m_DataModel.SetUsedInterval(m_DataModel.WantedInterval());
    m_Graphs.ReDrawStoredGraph();
  }
  Update();
}

void MeasurementPageVM::Toggle() {
  if (m_DataModel.AutoRecord()) return AskToStop();
  if (!CanTakeValue()) return;
  // A start replaces the stored records, so the user is asked only if there are some.
  if (!m_Model.HasExistingMeasurement()) return Start();
  Ask("Tremora_MeasurementPage_StartMeasurement_Title", "Tremora_MeasurementPage_StartMeasurement_Body", Yes::Deletes,
      [this] { Start(); });
}

void MeasurementPageVM::Start() {
  // A second start replaces one that is still waiting, so that two routines never wait side by
  // side.
  m_Starting.StopAll();
  m_Starting.Start(StartMeasurement());
}

// The beam may have been lost while the question was open. Every result needs a complete first record, and the recorded
// trend is kept until there can be one.
Routine MeasurementPageVM::StartMeasurement() {
  constexpr double Patience = 2;  // s, for units that only pause
  // The condition is tested before the deadline, so ready detectors start without delay. If the
  // wait begins at 100 s, the alert comes in the first frame from 102 s on.
  for (double const end = m_Services.Frames.Time() + Patience; !CanTakeValue() || !m_Model.DetectorsHaveGoodValues();
       co_await NextFrame()) {
    if (m_Services.Frames.Time() < end) continue;
    ShowAlert(m_Services, "Tremora_MeasurementPage_NotStarted", MissingKey());
    co_return;
  }
  TryToStore(m_Services, [this] { m_DataModel.StartRecording(); });
}

char const* MeasurementPageVM::MissingKey() const {
  return m_Model.DetectorsAreConnected()
             ? "Tremora_MeasurementPage_BeamLost"
             : WaitingMessage(m_Model.DetectorReadiness(), "Tremora_MeasurementPage_ConnectionLost");
}

void MeasurementPageVM::AskToStop(std::function<void()> const& then) {
  // The answer comes later, so the callback is captured by value. It may be empty. If another
  // question is open, Ask drops this one together with its callback.
  Ask("Tremora_MeasurementPage_StopMeasurement_Title", "Tremora_MeasurementPage_StopMeasurement_Body", Yes::IsHarmless,
      [this, then] {
        m_DataModel.StopRecording();
        if (then) then();
      });
}

void MeasurementPageVM::Ask(char const* titleKey, char const* messageKey, Yes effect,
                            std::function<void()> const& onYes) {
  if (!m_Question.IsOpen()) m_Question.Confirm(titleKey, messageKey, effect, onYes);
}

void MeasurementPageVM::DragMarkers(double startRatio, double endRatio) {
  if (!IntervalBarsEnabled()) return;
  // Only the properties change here, and the labels are computed from them, so the stored markers
  // stay as they were until DropMarkers.
  SetGraphStartMarkerPositionRatio(startRatio);
  SetGraphEndMarkerPositionRatio(endRatio);
  SetDeltaResultValues();
}

void MeasurementPageVM::DropMarkers() {
  if (!IntervalBarsEnabled()) return;
  // Stores what the last drag left in the properties; the drop itself brings no position.
  m_DataModel.SetGraphIntervalStartPositionRatio(GraphStartMarkerPositionRatio());
  m_DataModel.SetGraphIntervalEndPositionRatio(GraphEndMarkerPositionRatio());
}

void MeasurementPageVM::ShowStoredMarkers() {
  SetGraphStartMarkerPositionRatio(m_DataModel.GraphIntervalStartPositionRatio());
  SetGraphEndMarkerPositionRatio(m_DataModel.GraphIntervalEndPositionRatio());
  SetDeltaResultValues();
}

void MeasurementPageVM::SetDeltaResultValues() {
  // Uses the markers as shown, not as stored, so that the labels follow a drag. The message is
  // renewed afterwards because a marker may have entered or left a gap.
  ShowValues(m_Model.GetDeltaValues(GraphStartMarkerPositionRatio(), GraphEndMarkerPositionRatio()));
  UpdateMessage();
}

void MeasurementPageVM::ShowValues(IOffsetAngle const& values) {
  m_OffsetV.SetRealValue(values.VerticalOffset());
  m_OffsetH.SetRealValue(values.HorizontalOffset());
  m_AngleV.SetRealValue(values.VerticalAngle());
  m_AngleH.SetRealValue(values.HorizontalAngle());
}

}  // namespace Kavrel::Orvo::Tremora
