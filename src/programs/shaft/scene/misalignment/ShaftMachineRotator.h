#pragma once

#include "programs/shaft/scene/misalignment/RotateAndTransform.h"

namespace Kavrel::Orvo::Shaft {

// The factor, at most 1, that keeps the largest foot value and the steepest slope in view. One entry for each machine.
float GetOffsetAngleScaleFactor(ShaftSetupArranger const& row, std::vector<MachineValues> const& machines);
// The motion of each slot. Machines without an entry stay at rest.
QList<Pose> RotateTrain(ShaftSetupArranger const& row, Direction plane, std::vector<MachineValues> const& machines,
                        float scale);
// Lays the spacer shafts between the machines' shaft ends.
void SpacerShaftRotate(ShaftSetupArranger const& row, Direction plane, QList<Pose>& motions);

// Shows results on the row, with one display scale for each plane.
class ShaftMachineRotator {
 public:
  // Off while adjusting: with the scale of the result kept, a machine that is moved closer is drawn closer.
  bool DoScale = true;

  QList<Pose> const& Rotate(ShaftSetupArranger const& row, Direction plane, std::vector<MachineValues> const& machines);

 private:
  ByDirection<float> m_Scale{NAN, NAN};
  ByDirection<QList<Pose>> m_Motions;
};

}  // namespace Kavrel::Orvo::Shaft
