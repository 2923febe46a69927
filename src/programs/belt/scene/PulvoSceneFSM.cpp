#include "programs/belt/scene/PulvoSceneFSM.h"

#include "programs/belt/PulvoDataModel.h"
#include "programs/belt/PulvoMeasurementModel.h"
#include "programs/belt/scene/BeltPictures.h"

namespace Kavrel::Orvo::Pulvo {

PulvoSceneFSM::PulvoSceneFSM(FrameLoop& frames, PulvoFSM& fsm, PulvoDataModel const& dataModel,
                             PulvoMeasurementModel const& measurementModel, UnitAndResolutionHandler const& units)
    : Main(frames),
      Vertical(frames),
      Horizontal(frames),
      m_FSM(fsm),
      m_DataModel(dataModel),
      m_Result(measurementModel.Live()),
      m_Units(units),
      m_CurrentSceneIsLeft(dataModel.IsLeft()),
      m_Routines(frames),
      m_Entered(fsm.Entered.Subscribe([this](PulvoFSMState state) { OnEntered(state); })),
      m_Ticked(Main.Ticked.Subscribe([this](double seconds) { ShowResult(seconds, false); })) {}

void PulvoSceneFSM::OnEntered(PulvoFSMState state) {
  using State = PulvoFSMState;
  m_State = state;
  m_Routines.StopAll();
  if (state == State::Prepare) m_CurrentSceneIsLeft = m_DataModel.IsLeft();
  if (state == State::PrepareIdle) {
    Main.Show(BeltPictures::Prepare(m_CurrentSceneIsLeft));
    if (m_CurrentSceneIsLeft != m_DataModel.IsLeft()) m_FSM.Fire(PulvoFSMEvent::SceneConfig);
  }
  if (state == State::SceneConfig) ChangeSides();
  if (state == State::VeruMenu) Main.Show(BeltPictures::Menu(m_CurrentSceneIsLeft, IsMenuOfM));
  if (state == State::DistanceInputField) Main.Show(BeltPictures::Distance(m_CurrentSceneIsLeft));
  ShowResult(1, true);
}

void PulvoSceneFSM::ChangeSides() {
  m_CurrentSceneIsLeft = m_DataModel.IsLeft();
  SceneContent content = BeltPictures::Prepare(m_CurrentSceneIsLeft);
  for (SceneObject& object : content.Objects) object.MoveTime = TweenTime;
  Main.Show(content);
  m_Routines.Start(FinishSceneConfig());
}

Routine PulvoSceneFSM::FinishSceneConfig() {
  co_await Seconds(TweenTime);
  m_FSM.Fire(PulvoFSMEvent::SceneConfigDone);
}

void PulvoSceneFSM::ShowResult(double seconds, bool jump) {
  if (m_State != PulvoFSMState::Measure3D && m_State != PulvoFSMState::MeasureGrid) return;
  m_Arrows.SetArrows(ArrowsOf(m_Result, m_DataModel.Tolerances(), m_Units), seconds);
  auto const step = [&](Pose& pose, ResultPlane plane) {
    Pose const target = ResultPose(m_Result, plane);
    return pose = jump ? target : Approach(pose, target);
  };
  if (m_State == PulvoFSMState::Measure3D)
    return Main.Show(BeltPictures::Measure3D(m_Result, step(m_Pose3D, ResultPlane::Both), m_Arrows.Current()), jump);
  Vertical.Show(BeltPictures::Grid(m_Result, ResultPlane::V, step(m_PoseV, ResultPlane::V), m_Arrows.Current()), jump);
  Horizontal.Show(BeltPictures::Grid(m_Result, ResultPlane::H, step(m_PoseH, ResultPlane::H), m_Arrows.Current()),
                  jump);
}

}  // namespace Kavrel::Orvo::Pulvo
