/*
 * Turns misalignment values into rigid motions in the vertical or the horizontal plane. Values are
 * first put on the display scale; the machine is then laid on a line through two of its stations,
 * and TurnAndLift makes a turn and a shift of that line. Stations decides which positions and
 * values can be used, both for the motion and for SceneSlope, from which the scale for
 * RotateMachineInTrain is worked out.
 */
#include "programs/shaft/scene/misalignment/RotateAndTransform.h"

#include <QtMath>
#include <algorithm>

#include "calculations/shaft/OffsetAngleTransform.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo::Shaft {
namespace {

using OffsetAngleTransform::SemiLogAngle, OffsetAngleTransform::SemiLogOffset;

// NaN is caught before the clamp, as it would otherwise spread through the whole pose.
float SceneAngle(double angle) { return std::isnan(angle) ? 0 : std::clamp(SemiLogAngle(angle), -45.0, 45.0); }
float SceneOffset(double offset) { return std::isnan(offset) ? 0 : std::clamp(SemiLogOffset(offset), -7.0, 7.0); }

// The direction of positive values.
QVector3D PlaneUp(Direction plane) { return plane == Direction::V ? QVector3D(0, 1, 0) : QVector3D(0, 0, 1); }

// About the point of the shaft axis at x. A positive angle moves the right side up.
Pose TurnAndLift(Direction plane, float x, float degrees, float lift) {
  // A positive turn about +y would take the right side towards -z, so the horizontal plane turns
  // about -y and ends at +z, its positive direction.
  QVector3D const axis = plane == Direction::V ? QVector3D(0, 0, 1) : QVector3D(0, -1, 0);
  // The turn leaves the pivot where it is, so the shift that follows is exactly the pivot's
  // displacement.
  return Pose{}.Turned({x, 0, 0}, axis, degrees).Moved(lift * PlaneUp(plane));
}

// A value at a position along the shaft.
struct Station {
  float X = NAN;
  double Value = NAN;

  explicit operator bool() const { return !std::isnan(X) && !std::isnan(Value); }
};

struct Stations {
  Stations(ShaftMachineSlot const& machine, MachineValues const& values) {
    auto const x = [&](char const* name) { return machine.Point(name).value_or(QVector3D(NAN, 0, 0)).x(); };
    LeftEnd = {x("LeftShaft"), values.LeftEnd};
    RightEnd = {x("RightShaft"), values.RightEnd};
    QList<QVector3D> const feet = machine.Feet();
    // A single NaN discards all foot values: both foot stations stay empty and both flags false,
    // so the callers fall back on the shaft ends.
    if (values.Feet.empty() || std::ranges::any_of(values.Feet, [](double v) { return std::isnan(v); })) return;
    // A model without foot points lends the edges of its box as the positions of the outer values.
    FirstFoot = {(feet.isEmpty() ? machine.Box.Min : feet.first()).x(), values.Feet.front()};
    LastFoot = {(feet.isEmpty() ? machine.Box.Max : feet.last()).x(), values.Feet.back()};
    HasFootPairs = values.Feet.size() > 1 && feet.size() > 1;
    HasOneFoot = values.Feet.size() == 1;
  }

  bool HasBothShafts() const { return !std::isnan(LeftEnd.X) && !std::isnan(RightEnd.X); }

  Station LeftEnd, RightEnd, FirstFoot, LastFoot;
  bool HasFootPairs = false, HasOneFoot = false;
};

}  // namespace

Pose RotateNoLock(ShaftMachineSlot const& machine, Direction plane, double angle, double offset, bool aboutLeftEnd) {
  QString const name = aboutLeftEnd ? "LeftShaft" : "RightShaft";
  auto const pivot = machine.Point(name);
  if (pivot) return TurnAndLift(plane, pivot->x(), SceneAngle(angle), SceneOffset(offset));
  Log::Error("Shaft", u"This machine doesn't have {0}", name);
  return {};
}

Pose RotateMachineInTrain(ShaftMachineSlot const& machine, Direction plane, MachineValues const& values, float scale) {
  auto const through = [&](Station pivot, Station other) {
    // With scene offsets of 1 at x = 0 and 3 at x = 4, and a scale of 0.5, the slope is 0.25: a
    // turn of about 14 degrees and a lift of 0.5.
    float const slope = (SceneOffset(other.Value) - SceneOffset(pivot.Value)) * scale / (other.X - pivot.X);
    return TurnAndLift(plane, pivot.X, qRadiansToDegrees(std::atan(slope)), SceneOffset(pivot.Value) * scale);
  };
  Stations const at(machine, values);
  if (at.HasFootPairs) return through(at.FirstFoot, at.LastFoot);
  if (at.LeftEnd && at.RightEnd) return through(at.LeftEnd, at.RightEnd);
  // One foot value needs a shaft end as its partner. On a machine with two shafts it is applied at
  // the opposite shaft end, otherwise at the foot itself.
  if (at.HasOneFoot && at.RightEnd)
    return through(at.RightEnd, {at.HasBothShafts() ? at.LeftEnd.X : at.FirstFoot.X, at.FirstFoot.Value});
  if (at.HasOneFoot && at.LeftEnd)
    return through(at.LeftEnd, {at.HasBothShafts() ? at.RightEnd.X : at.LastFoot.X, at.LastFoot.Value});
  return {};
}

Pose RotateSpacerShaft(QVector3D centre, Direction plane, QVector3D leftEnd, QVector3D rightEnd) {
  float const left = QVector3D::dotProduct(leftEnd, PlaneUp(plane));
  float const slope = (QVector3D::dotProduct(rightEnd, PlaneUp(plane)) - left) / (rightEnd.x() - leftEnd.x());
  // The lift is the line's height at the centre: ends at heights 0 and 1, 4 apart, lift a centre
  // that is 1 from the left end by 0.25.
  return TurnAndLift(plane, centre.x(), qRadiansToDegrees(std::atan(slope)), left + slope * (centre.x() - leftEnd.x()));
}

double SceneSlope(ShaftMachineSlot const& machine, MachineValues const& values) {
  Stations const at(machine, values);
  double steepest = 0;
  auto const add = [&](Station left, Station right, float distance) {
    // fmax passes over NaN.
    steepest = std::fmax(steepest, std::abs((SemiLogOffset(right.Value) - SemiLogOffset(left.Value)) / distance));
  };
  // The outer foot replaces a shaft end that the model does not have.
  float const shaftDistance = (std::isnan(at.RightEnd.X) ? at.LastFoot : at.RightEnd).X -
                              (std::isnan(at.LeftEnd.X) ? at.FirstFoot : at.LeftEnd).X;
  if (at.HasFootPairs) add(at.FirstFoot, at.LastFoot, at.LastFoot.X - at.FirstFoot.X);
  if (at.HasFootPairs || (at.LeftEnd && at.RightEnd))
    add(at.LeftEnd ? at.LeftEnd : at.FirstFoot, at.RightEnd ? at.RightEnd : at.LastFoot, shaftDistance);
  return steepest;
}

}  // namespace Kavrel::Orvo::Shaft
