#pragma once

#include <span>

namespace Kavrel::Orvo::Indexing {

enum class SpiritLevelDirection;

enum class LaserIndexFSMState {
  Calibration,  // encloses Start and all steps
  Start,
  Place_Laser,
  Mark_Base,
  Level_Laser_Initial_X,
  Center_Detector_X,
  Rotate_Body_X,
  Level_Laser_After_Rotation_X,
  Center_Detector_Horizontally_X,
  Adjust_Laser_X,
  Calibration_X,
  Change_Axis_To_Y,
  Level_Laser_Initial_Y,
  Center_Detector_Y,
  Rotate_Body_Y,
  Level_Laser_After_Rotation_Y,
  Center_Detector_Horizontally_Y,
  Adjust_Laser_Y,
  Calibration_Y,
  Index_Finished,
  Verification_Center_Detector_Y,
  Verification_Rotate_Body_Y,
  Verification_Level_Laser_After_Rotation_Y,
  Verification_Center_Detector_Horizontally_Y,
  Verification_Adjust_Laser_Y,
  Verification_Calculation_Y,
  Verification_Change_Axis_To_X,
  Verification_Level_Laser_Initial_X,
  Verification_Center_Detector_X,
  Verification_Rotate_Body_X,
  Verification_Level_Laser_After_Rotation_X,
  Verification_Center_Detector_Horizontally_X,
  Verification_Adjust_Laser_X,
  Verification_Calculation_X,
  Verification_Done,
  DeviceDisconnected = 36,
  Exit
};

// What happens in a step. One reversal goes from Level to Calculation; there are four of them.
enum class StepKind {
  Place,
  Mark,
  Level,
  Center,  // Proceed zeroes the detector
  LevelAndCenter,
  Rotate180,
  LevelAfterRotation,
  CenterHorizontally,  // Proceed halves the detector's reading
  Adjust,
  Calculation,
  Rotate90,
  Finished,
  Done
};

struct LaserIndexStep {
  LaserIndexFSMState State;
  StepKind Kind;
  char const* Message;  // a lexicon key, or null
  // Degrees about the vertical axis by which the laser's body is turned at the end of the step.
  float BodyAngle;

  // The axis that is aimed at the detector at the end of the step.
  SpiritLevelDirection Axis() const;
  bool IsVerification() const { return State > LaserIndexFSMState::Index_Finished; }
  bool ZeroesDetector() const { return Kind == StepKind::Center || Kind == StepKind::LevelAndCenter; }
  bool NeedsDetector() const {
    return ZeroesDetector() || Kind == StepKind::CenterHorizontally || Kind == StepKind::Adjust;
  }
  bool IsLevelling() const {
    return Kind == StepKind::Level || Kind == StepKind::LevelAndCenter || Kind == StepKind::LevelAfterRotation;
  }
  // The user cannot go back into a finished reversal.
  bool HasBack() const;
};

// In the order in which the user goes through them.
std::span<LaserIndexStep const> LaserIndexSteps();
// Null for a state that is no step.
LaserIndexStep const* StepOf(LaserIndexFSMState state);

}  // namespace Kavrel::Orvo::Indexing
