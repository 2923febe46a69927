/*
 * Describes the whole indexing as one constant table, in which each step has its state, its kind,
 * its message key and the angle of the laser's body. Other code gets a row from a state through
 * StepOf and then asks the row itself which axis it concerns and whether Back is offered. Those
 * answers are derived from the order of the states and from the kind, so a new step needs a
 * fitting place in the enum as well as a row here.
 */
#include "programs/indexing/LaserIndexSteps.h"

#include "programs/indexing/laser/LaserAxis.h"

namespace Kavrel::Orvo::Indexing {

std::span<LaserIndexStep const> LaserIndexSteps() {
  using enum LaserIndexFSMState;
  using enum StepKind;
  // The two halves of a reversal are 180 degrees apart: X goes from 0 to 180, Y from 90 to 270.
  // The verification takes Y first, because the body still stands at 270 with Y aimed at the
  // detector, and turns it back to 90. The 360 of the last change of axis is the same orientation
  // as the 0 of the step after it. The table is static, so pointers to its rows stay valid.
  static constexpr LaserIndexStep steps[] = {
      {Place_Laser, Place, "LaserCalibration_PlaceLaser", 0},
      {Mark_Base, Mark, "LaserCalibration_MarkBase", 0},

      {Level_Laser_Initial_X, Level, "LaserCalibration_LevelLaser", 0},
      {Center_Detector_X, Center, "LaserCalibration_CenterDetector", 0},
      {Rotate_Body_X, Rotate180, "LaserCalibration_Rotate180", 180},
      {Level_Laser_After_Rotation_X, LevelAfterRotation, "LaserCalibration_LevelLaser", 180},
      {Center_Detector_Horizontally_X, CenterHorizontally, "LaserCalibration_CenterHorizontally", 180},
      {Adjust_Laser_X, Adjust, "LaserCalibration_AdjustLaser", 180},
      {Calibration_X, Calculation, "LaserCalibration_Calibration", 180},

      {Change_Axis_To_Y, Rotate90, "LaserCalibration_Rotate90", 90},
      {Level_Laser_Initial_Y, Level, "LaserCalibration_LevelLaser", 90},
      {Center_Detector_Y, Center, "LaserCalibration_CenterDetectorAfterRotation", 90},
      {Rotate_Body_Y, Rotate180, "LaserCalibration_Rotate180", 270},
      {Level_Laser_After_Rotation_Y, LevelAfterRotation, "LaserCalibration_LevelLaser", 270},
      {Center_Detector_Horizontally_Y, CenterHorizontally, "LaserCalibration_CenterHorizontally", 270},
      {Adjust_Laser_Y, Adjust, "LaserCalibration_AdjustLaser", 270},
      {Calibration_Y, Calculation, "LaserCalibration_Calibration", 270},
      {Index_Finished, Finished, "LaserCalibration_ProceedToVerify", 270},

      {Verification_Center_Detector_Y, LevelAndCenter, "LaserCalibration_CenterDetectorAndLevelLaser", 270},
      {Verification_Rotate_Body_Y, Rotate180, "LaserCalibration_Rotate180", 90},
      {Verification_Level_Laser_After_Rotation_Y, LevelAfterRotation, "LaserCalibration_LevelLaser", 90},
      {Verification_Center_Detector_Horizontally_Y, CenterHorizontally, "LaserCalibration_CenterHorizontally", 90},
      {Verification_Adjust_Laser_Y, Adjust, "LaserCalibration_AdjustLaser_Verification", 90},
      {Verification_Calculation_Y, Calculation, "LaserCalibration_VerifyCalculation", 90},

      {Verification_Change_Axis_To_X, Rotate90, "LaserCalibration_Rotate90", 360},
      {Verification_Level_Laser_Initial_X, Level, "LaserCalibration_LevelLaser", 0},
      {Verification_Center_Detector_X, Center, "LaserCalibration_CenterDetector", 0},
      {Verification_Rotate_Body_X, Rotate180, "LaserCalibration_Rotate180", 180},
      {Verification_Level_Laser_After_Rotation_X, LevelAfterRotation, "LaserCalibration_LevelLaser", 180},
      {Verification_Center_Detector_Horizontally_X, CenterHorizontally, "LaserCalibration_CenterHorizontally", 180},
      {Verification_Adjust_Laser_X, Adjust, "LaserCalibration_AdjustLaser_Verification", 180},
      {Verification_Calculation_X, Calculation, "LaserCalibration_VerifyCalculation", 180},
      {Verification_Done, Done, nullptr, 180}};
  return steps;
}

LaserIndexStep const* StepOf(LaserIndexFSMState state) {
  auto const steps = LaserIndexSteps();
  auto const found = std::ranges::find(steps, state, &LaserIndexStep::State);
  // Calibration, Start, DeviceDisconnected and Exit have no row and give null.
  return found != steps.end() ? &*found : nullptr;
}

SpiritLevelDirection LaserIndexStep::Axis() const {
  // Relies on the order of the enum. Both changes of axis count for the axis they lead to:
  // Change_Axis_To_Y is already Y, and Verification_Change_Axis_To_X is X again. Index_Finished
  // lies between them and is therefore Y.
  bool const isY =
      State >= LaserIndexFSMState::Change_Axis_To_Y && State < LaserIndexFSMState::Verification_Change_Axis_To_X;
  return isY ? SpiritLevelDirection::Y : SpiritLevelDirection::X;
}

bool LaserIndexStep::HasBack() const {
  using enum StepKind;
  // Rotate90, Finished and Done each follow a Calculation, and LevelAndCenter follows Finished, so
  // Back would lead into a reversal that is over. Place has no step before it.
  return Kind != Place && Kind != Rotate90 && Kind != Finished && Kind != LevelAndCenter && Kind != Done;
}

}  // namespace Kavrel::Orvo::Indexing
