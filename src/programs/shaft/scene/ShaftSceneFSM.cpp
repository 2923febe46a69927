#include "programs/shaft/scene/ShaftSceneFSM.h"

#include <algorithm>

#include "platform/FrameLoop.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftMeasurementModel.h"
#include "programs/shaft/scene/HorizontalSceneFSM.h"
#include "programs/shaft/scene/vertical/VerticalSceneFSM.h"
#include "scene/Scene.h"

namespace Kavrel::Orvo::Shaft {
namespace {

bool IsAnyOf(ShaftFSMState state, std::initializer_list<ShaftFSMState> states) {
  return std::ranges::find(states, state) != states.end();
}

bool IsThermalPlane(ShaftFSMState state) {
  using enum ShaftFSMState;
  return IsAnyOf(state, {ThermalCompCouplingV, ThermalCompCouplingH, ThermalCompMachineV, ThermalCompMachineH});
}

// The state machine does not report the exit from these; the next state replaces them.
bool EndsSilently(ShaftFSMState state) {
  using enum ShaftFSMState;
  return IsThermalPlane(state) || IsAnyOf(state, {DistanceInputField, ReportResultImageV, ReportResultImageH, Mirror});
}

// Within a page the camera glides; on a new page it is in place at once.
bool StaysOnPage(ShaftFSMState state) {
  using enum ShaftFSMState;
  return IsThermalPlane(state) || IsAnyOf(state, {PrepareIdle, VeruMenu, DistanceInput, DistanceInputField, Mirror});
}

}  // namespace

ShaftSceneFSM::ShaftSceneFSM(ShaftDataModel& model, ShaftMeasurementModel& measurementModel, FrameLoop& frames)
    : m_Model(model),
      m_MeasurementModel(measurementModel),
      m_Main(std::make_unique<Scene>(frames)),
      m_Planes{std::make_unique<Scene>(frames), std::make_unique<Scene>(frames)} {
  auto const invalidate = [this](auto&&...) { Invalidate(); };
  m_Subscriptions.push_back(model.SubscribePropertyChanged(invalidate));
  m_Subscriptions.push_back(model.UpdateNeeded.Subscribe(invalidate));
  m_Subscriptions.push_back(model.DataModelChanged.Subscribe(invalidate));
  m_Subscriptions.push_back(measurementModel.GlobalResultChanged.Subscribe(invalidate));
  m_Subscriptions.push_back(measurementModel.SubscribePropertyChanged(invalidate));
  m_Subscriptions.push_back(frames.Frame.Subscribe([this] { Update(); }));
}

ShaftSceneFSM::~ShaftSceneFSM() = default;

void ShaftSceneFSM::EnterState(ShaftFSMState state) {
  if (state == ShaftFSMState::Exit || state == ShaftFSMState::SoftFoot) return m_Subscriptions.clear();
  if (!StaysOnPage(state) && !IsIn(ShaftFSMState::Mirror)) m_QuickCamera = true;
  if (!m_States.empty() && EndsSilently(m_States.back())) m_States.pop_back();
  m_States.push_back(state);
  OnEntered(state);
  Invalidate();
}

void ShaftSceneFSM::ExitState(ShaftFSMState state) {
  m_States.erase(std::ranges::find(m_States, state), m_States.end());
  Invalidate();
}

void ShaftSceneFSM::SetFocusedFieldKey(QString const& key) {
  m_FocusedFieldKey = key;
  Invalidate();
}

bool ShaftSceneFSM::IsIn(ShaftFSMState state) const { return std::ranges::find(m_States, state) != m_States.end(); }

bool ShaftSceneFSM::TurnDetectors() {
  using Phase = ShaftDetectorRotator::Phase;
  Phase const phase = IsIn(ShaftFSMState::Measure)  ? Phase::Measure
                      : IsIn(ShaftFSMState::Adjust) ? Phase::Adjust
                                                    : Phase::Other;
  bool const hasSMoved = m_S.Tick(m_MeasurementModel, phase);
  return m_M.Tick(m_MeasurementModel, phase) || hasSMoved;
}

void ShaftSceneFSM::Update() {
  // The report's pictures are made apart from the screen's scenes.
  if (m_States.empty() || IsIn(ShaftFSMState::Report) || m_Model.MachineCount() < 2) return;
  bool const hasMoved = Tick();
  if (!std::exchange(m_IsStale, false) && !hasMoved) return;
  bool const isQuick = std::exchange(m_QuickCamera, false);
  m_Main->Show(Compose({}), isQuick);
  if (!IsIn(ShaftFSMState::Result) && !IsIn(ShaftFSMState::Adjust)) return;
  for (Direction const plane : Directions) m_Planes[plane]->Show(Compose(plane), isQuick);
}

std::unique_ptr<ShaftSceneFSM> CreateShaftScene(ShaftDataModel& model, ShaftMeasurementModel& measurementModel,
                                                FrameLoop& frames) {
  if (!model.IsHorizontal()) return std::make_unique<VerticalSceneFSM>(model, measurementModel, frames);
  return std::make_unique<HorizontalSceneFSM>(model, measurementModel, frames);
}

}  // namespace Kavrel::Orvo::Shaft
