#pragma once

#include "programs/shaft/scene/setup/ShaftSetupArranger.h"

namespace Kavrel::Orvo::Shaft {

// One detector on its shaft.
struct DetectorMount {
  QString UnitName{};  // of the device in its slot; empty without one
  float Angle = 0;     // clock angle
  Pose Motion{};       // of the machine that carries it
};

// The model that looks like the device of that name.
QString SelectDetectorModel(bool isM, QString const& unitName);

// Adds the objects "DetectorS" and "DetectorM" at a coupling.
void DrawDetectors(SceneContent& content, ShaftSetupArranger const& row, int coupling, DetectorMount const& s = {},
                   DetectorMount const& m = {});
// Adds "BeamS" and "BeamM" from the detectors in `content` to the first thing that each one meets.
void DrawBeams(SceneContent& content, ShaftSetupArranger const& row);

}  // namespace Kavrel::Orvo::Shaft
