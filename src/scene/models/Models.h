#pragma once

#include <QMap>
#include <QStringList>

#include "scene/Pose.h"

// The 3D models of assets/machines/. Each TrainItemType but NoMachine has one of its name.
//
// A machine is built as the first of a row: its shaft is the x axis and ends at x = 0, its body is to the left, the
// floor is at y = -1. Its points:
//   "RightShaft"   the shaft's end, at the coupling's centre
//   "R-Conn"       where the detector is, on the floor line of the dimensions; it meets the coupling's "S" in x
//   "LeftShaft", "L-Conn"   the same at the other end, only where the shaft runs through
//   "F1"…          the feet from left to right, on the floor at the -z side
//   "F1_Pivot"…    the feet from the shaft's end, on the shaft's axis
// A coupling is centred on x = 0 and has "S", "M" and "RPM", and "C" (ShortFlex) or "A" and "B" (SpacerShaft). To move
// or turn its halves separately, draw a "Hub" at each machine's shaft end and a "Spacer" in place of a SpacerShaft.
// DetachedCardanFixture has "SDetectorPosition" and "MDetectorPosition".
// "DetectorS" (looks along +x) and "DetectorM" (along -x) are clamped to the x axis at x = 0 and point up. They have
// "Laser", where the beam leaves, and "Top".
namespace Kavrel::Orvo::Models {

inline constexpr float Floor = -1;
inline constexpr int MaxFeet = 6;

struct Info {
  Bounds Box;
  QMap<QString, QVector3D> Points;
  int Count = 0;  // of foot pairs or bolts; 0 for a model without such variants
};

QStringList Names();
// In the model's own coordinates. A count of -1 is the model's usual one; machines with feet take 0 to MaxFeet. An
// unknown name is logged and has an empty model. Main thread only; results are cached.
Info const& Get(QString const& name, int count = -1);

}  // namespace Kavrel::Orvo::Models
