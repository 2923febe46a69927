#pragma once

#include "scene/SceneContent.h"

namespace Kavrel::Orvo::Pulvo {

// The models of a belt drive, seen from the side of the sheaves: the shafts run along z, and the face of the
// stationary sheave is at z = 0.
class BeltDrive {
 public:
  // `deflection` is a ResultPose.
  explicit BeltDrive(bool isLeft, Pose const& deflection = {});

  // "M", "M_Sheave", "M_Belt" and "M_Unit", or the same for S.
  QList<SceneObject> Machine(bool isM) const;
  // The straight parts of the belt, from one sheave to the other wherever they are.
  QList<SceneObject> Strands() const;
  // The laser's plane, up to the movable sheave.
  SceneObject LaserPlane() const;
  SceneObject Plate() const;
  // Both machines with all of the above but the plate.
  QList<SceneObject> All() const;

  // The outer bolt of the movable machine's foot 1 or 2, on the floor.
  QVector3D Foot(int number) const;
  // From the axes of a machine's model, with +x out of the sheave's face, to the scene.
  Pose const& Place(bool isM) const { return isM ? m_M : m_S; }
  // The direction of x from the stationary to the movable machine: 1 or -1.
  float const Side;

 private:
  // The same, turned about the shaft so that the model's +z points at the other machine.
  Pose Facing(bool isM) const;

  Pose m_M, m_S;
};

}  // namespace Kavrel::Orvo::Pulvo
