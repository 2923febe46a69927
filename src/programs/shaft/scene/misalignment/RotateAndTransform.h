#pragma once

#include <vector>

#include "calculations/shaft/IOffsetAngle.h"
#include "programs/shaft/scene/setup/ShaftSetupArranger.h"

// Misalignment is exaggerated on a semi-logarithmic scale, so that a little of it is seen and much of it stays in view.
// Each function returns a motion: `motion * place` is the new place of anything that is mounted on the machine.
namespace Kavrel::Orvo::Shaft {

// Where the calculation has one machine in one plane. NaN means no value.
struct MachineValues {
  double Angle = NAN, Offset = NAN;
  std::vector<double> Feet{};  // from left to right; a single value is that of a virtual foot
  double LeftEnd = NAN, RightEnd = NAN;
};

// Turns the machine about one of its shaft ends and shifts it. NaN leaves out the turn or the shift; a machine without
// that shaft end is logged and stays.
Pose RotateNoLock(ShaftMachineSlot const& machine, Direction plane, double angle, double offset, bool aboutLeftEnd);
// Takes the machine's outer feet to their values, or its shaft ends when the feet have none.
Pose RotateMachineInTrain(ShaftMachineSlot const& machine, Direction plane, MachineValues const& values, float scale);
// Lays a spacer shaft whose centre is at `centre` on the line through two shaft ends.
Pose RotateSpacerShaft(QVector3D centre, Direction plane, QVector3D leftEnd, QVector3D rightEnd);

// The steepest slope that the values give the machine at scale 1; 0 without values.
double SceneSlope(ShaftMachineSlot const& machine, MachineValues const& values);

}  // namespace Kavrel::Orvo::Shaft
