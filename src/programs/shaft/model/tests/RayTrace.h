#pragma once

#include <QMatrix4x4>
#include <cmath>
#include <optional>

#include "devices/demo/ModelMachine.h"

namespace Kavrel::Orvo::Shaft {

// Two detectors as rigid bodies on rods: a reading is a beam that meets a plane. On rods of 0 mm, which is how it
// starts, they read as the model machine does.
struct RayTrace {
  struct Body {
    double Rod = 0;             // mm from the centre of the shaft
    double Apart = 0;           // degrees by which it stands further round its shaft
    double Pitch = 0, Yaw = 0;  // degrees by which it is crooked
    double Roll = 0;            // degrees by which its angle sensor is crooked
  };
  struct Spot {
    double X, Y;
  };

  Body S, M;
  // Where the beams meet the detectors on aligned shafts. It must not change any result.
  double Aim = 0.7;
  // mm by which M is further away than it was.
  double AxialMove = 0;
  // The laser is a line across the detectors, which read only its height.
  bool IsLine = false;
  // In somebody's hand, M stays where it was and turns about itself.
  std::optional<double> HeldAt{};

  Spot OnS(ModelMachine const& machine, double angleS, double angleM) const {
    auto const spot = Meet(PoseM(machine, angleM), AimOf(machine, false), PoseS(machine, angleS));
    return {spot.X, -spot.Y};  // it is mounted the other way round
  }
  Spot OnM(ModelMachine const& machine, double angleS, double angleM) const {
    return Meet(PoseS(machine, angleS), AimOf(machine, true), PoseM(machine, angleM));
  }

 private:
  // x counts towards 3 o'clock, y upwards and z from S to M.
  static constexpr QVector3D X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};
  static float Degrees(double slope) { return static_cast<float>(qRadiansToDegrees(std::atan(slope))); }
  static void Stand(QMatrix4x4& pose, Body const& body, double angle, double roll) {
    pose.rotate(static_cast<float>(angle + body.Apart), Z);
    pose.translate(0, static_cast<float>(body.Rod));
    pose.rotate(static_cast<float>(roll), Z);
    pose.rotate(static_cast<float>(body.Pitch), X);
    pose.rotate(static_cast<float>(body.Yaw), Y);
  }
  QMatrix4x4 PoseS(ModelMachine const& machine, double angle) const {
    QMatrix4x4 pose;
    pose.translate(0, 0, static_cast<float>(machine.FixtureOffset));
    Stand(pose, S, angle, 0);
    return pose;
  }
  QMatrix4x4 PoseM(ModelMachine const& machine, double angle) const {
    double const z = machine.SM - machine.FixtureOffset;
    QMatrix4x4 pose;
    pose.translate(static_cast<float>(machine.At(machine.H, z)), static_cast<float>(machine.At(machine.V, z)),
                   static_cast<float>(z + AxialMove));
    pose.rotate(Degrees(machine.H.Angle), Y);
    pose.rotate(-Degrees(machine.V.Angle), X);
    Stand(pose, M, HeldAt.value_or(angle), HeldAt ? angle - *HeldAt : 0);
    return pose;
  }
  // The direction of the laser in its detector, which was set before the work began.
  QVector3D AimOf(ModelMachine machine, bool isOfS) const {
    machine.V = machine.H = {};
    RayTrace before = *this;
    before.AxialMove = 0;
    before.HeldAt.reset();
    auto const s = before.PoseS(machine, 0), m = before.PoseM(machine, 0);
    auto const aim = static_cast<float>(Aim);
    return isOfS ? s.inverted().map(m.map(QVector3D(aim, aim, 0))) : m.inverted().map(s.map(QVector3D(aim, -aim, 0)));
  }
  Spot Meet(QMatrix4x4 const& laser, QVector3D const& aim, QMatrix4x4 const& detector) const {
    QMatrix4x4 const there = detector.inverted() * laser;
    QVector3D const start = there.map(QVector3D()), beam = there.mapVector(aim), line = there.mapVector(X);
    QVector3D const spot = start - beam * (start.z() / beam.z());
    if (!IsLine) return {spot.x(), spot.y()};
    QVector3D const along = line - beam * (line.z() / beam.z());
    return {NAN, spot.y() - along.y() * spot.x() / along.x()};
  }
};

}  // namespace Kavrel::Orvo::Shaft
