#pragma once

#include "calculations/shaft/IOffsetAngle.h"
#include "programs/shaft/scene/measuring/DetectorModels.h"

namespace Kavrel::Orvo::Shaft {

class RotationDisc;
class ShaftCalcContext;
class ShaftDataModel;

// The pictures of a motor that is flange-mounted on top of another machine. The shafts are the y axis, the coupling is
// at the origin. Seen from above, 12 o'clock is at +z and 3 o'clock at +x.
class FlangePicture {
 public:
  explicit FlangePicture(ShaftDataModel const& model) : m_Model(model) {}

  DetectorMount S{.Angle = 270}, M{.Angle = 270};

  SceneContent Dimensioned(bool inReport) const;
  // The part whose "+" menu is open: 0 the lower machine, 1 the coupling, 2 the motor.
  SceneContent CloseUp(int slot) const;
  // The motor is a ghost, so that the detectors and the disc can be seen from above.
  SceneContent Measure(RotationDisc const& disc) const;
  // V has 12 o'clock on the right, H has 3 o'clock on the left. Without a result the motor is drawn in line.
  SceneContent Result(ShaftCalcContext const* result, Direction plane, bool withDetectors = false) const;
  // The flange from above, without the motor. Bolt 1 is at 9 o'clock, and the numbers rise clockwise.
  SceneContent ShimView() const;

 private:
  bool HasSpacer() const;
  // `motion` is that of the motor, in the axes of a horizontal row.
  SceneContent Machines(Pose const& motion = {}) const;
  void AddDetectors(SceneContent& content, Pose const& motion = {}) const;

  ShaftDataModel const& m_Model;
};

}  // namespace Kavrel::Orvo::Shaft
