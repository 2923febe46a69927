#pragma once

#include "platform/Routine.h"
#include "programs/belt/PulvoFSM.h"
#include "programs/belt/scene/AdjustmentArrow.h"
#include "scene/Scene.h"

namespace Kavrel::Orvo::Pulvo {

class PulvoDataModel;
class PulvoMeasurementModel;

// Keeps the scenes in step with the program's state, the side of the movable machine and the live result.
class PulvoSceneFSM {
 public:
  // Seconds in which the machines change sides.
  static constexpr float TweenTime = 0.6f;

  PulvoSceneFSM(FrameLoop& frames, PulvoFSM& fsm, PulvoDataModel const& dataModel,
                PulvoMeasurementModel const& measurementModel, UnitAndResolutionHandler const& units);

  // The prepare page and the 3D view show Main, the grid view the other two.
  Scene Main, Vertical, Horizontal;
  // Whose "+" menu is open, or is about to be.
  bool IsMenuOfM = true;

 private:
  void OnEntered(PulvoFSMState state);
  void ChangeSides();
  Routine FinishSceneConfig();
  // With `jump` the machine is in its pose at once; otherwise it makes one step towards it.
  void ShowResult(double seconds, bool jump);

  PulvoFSM& m_FSM;
  PulvoDataModel const& m_DataModel;
  PulvoCalc const& m_Result;
  UnitAndResolutionHandler const& m_Units;
  PulvoFSMState m_State = PulvoFSMState::Start;
  bool m_CurrentSceneIsLeft;
  Pose m_Pose3D, m_PoseV, m_PoseH;
  AdjustmentArrow m_Arrows;
  Routines m_Routines;
  Subscription m_Entered, m_Ticked;
};

}  // namespace Kavrel::Orvo::Pulvo
