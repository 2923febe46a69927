/*
 * Finds the motion of each slot in the row for one plane. Rotate picks the display scale,
 * RotateTrain moves the machines on the even slots by their values, and SpacerShaftRotate then
 * fits the spacer shafts between them. The result replaces the motions kept for that plane only if
 * it differs visibly.
 */
#include "programs/shaft/scene/misalignment/ShaftMachineRotator.h"

#include <algorithm>

#include "calculations/shaft/OffsetAngleTransform.h"

namespace Kavrel::Orvo::Shaft {
namespace {

constexpr double MaxAllowedMachineSceneOffset = 1.5;
constexpr double MaxAllowedSceneSlope = 0.8;
// About one pixel. Live values that move no machine further than this are not drawn.
constexpr float SmallestVisibleMove = 0.012f;

// Compares two opposite corners of each slot's box. Lists of equal size must have an entry for
// each slot of the row.
bool DiffersVisibly(ShaftSetupArranger const& row, QList<Pose> const& a, QList<Pose> const& b) {
  if (a.size() != b.size()) return true;
  for (int i = 0; i < row.Count(); ++i) {
    for (QVector3D const& corner : {row[i].Box.Min, row[i].Box.Max}) {
      if (a[i].Map(corner).distanceToPoint(b[i].Map(corner)) > SmallestVisibleMove) return true;
    }
  }
  return false;
}

}  // namespace

float GetOffsetAngleScaleFactor(ShaftSetupArranger const& row, std::vector<MachineValues> const& machines) {
  double offset = 0, slope = 0;
  for (int i = 0; i < std::ssize(machines) && 2 * i < row.Count(); ++i) {
    for (double const foot : machines[i].Feet)
      offset = std::fmax(offset, OffsetAngleTransform::SemiLogOffset(std::abs(foot)));
    slope = std::fmax(slope, SceneSlope(row[2 * i], machines[i]));
  }
  // Zeros need no special case: the division gives infinity and 1.0 wins. A foot offset of 3 and a
  // slope of 0.4 give the smallest of 0.5, 2 and 1, which is 0.5.
  return std::min({MaxAllowedMachineSceneOffset / offset, MaxAllowedSceneSlope / slope, 1.0});
}

QList<Pose> RotateTrain(ShaftSetupArranger const& row, Direction plane, std::vector<MachineValues> const& machines,
                        float scale) {
  QList<Pose> motions(row.Count());
  for (int i = 0; i < std::ssize(machines) && 2 * i < row.Count(); ++i) {
    MachineValues const& values = machines[i];
    bool const hasBothEnds = !std::isnan(values.LeftEnd) && !std::isnan(values.RightEnd);
    if (!values.Feet.empty() || hasBothEnds)
      motions[2 * i] = RotateMachineInTrain(row[2 * i], plane, values, scale);
    else if (!std::isnan(values.Angle) && !std::isnan(values.Offset))
      motions[2 * i] = RotateNoLock(row[2 * i], plane, values.Angle, i == 0 ? values.RightEnd : values.LeftEnd, i > 0);
  }
  // Comes last because it reads the finished motions of the machines on both sides.
  SpacerShaftRotate(row, plane, motions);
  return motions;
}

void SpacerShaftRotate(ShaftSetupArranger const& row, Direction plane, QList<Pose>& motions) {
  for (int i = 1; i + 1 < row.Count(); i += 2) {
    auto const left = row[i - 1].Point("RightShaft"), right = row[i + 1].Point("LeftShaft");
    if (row[i].Type != TrainItemType::SpacerShaft || !left || !right) continue;
    motions[i] =
        RotateSpacerShaft(row[i].Model.Place.Position, plane, motions[i - 1].Map(*left), motions[i + 1].Map(*right));
  }
}

QList<Pose> const& ShaftMachineRotator::Rotate(ShaftSetupArranger const& row, Direction plane,
                                               std::vector<MachineValues> const& machines) {
  // The first call for a plane finds NaN and works out a scale even with DoScale off.
  if (DoScale || std::isnan(m_Scale[plane])) m_Scale[plane] = GetOffsetAngleScaleFactor(row, machines);
  QList<Pose> const motions = RotateTrain(row, plane, machines, m_Scale[plane]);
  // The comparison is with the motions last kept, not last computed, so a slow drift adds up:
  // steps of 0.005 show at the third.
  if (DiffersVisibly(row, motions, m_Motions[plane])) m_Motions[plane] = motions;
  return m_Motions[plane];
}

}  // namespace Kavrel::Orvo::Shaft
