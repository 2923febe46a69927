#pragma once

#include "programs/geometry/model/GeoBaseDataModel.h"
#include "scene/SceneContent.h"

namespace Kavrel::Orvo {
class UnitAndResolutionHandler;
}

// What the scene shows on each page. The marker of a point is the object that has the point's label as its name.
namespace Kavrel::Orvo::GeoBase {

// The foundation with its points and distances. The camera is on the distance of that key, if there is one.
SceneContent PrepareScene(GeoBaseDataModel const& model, QString const& focusedFieldKey);
// The detectors at the active point; -1: no point is active. Twist has an arrow along each section measured so far.
SceneContent MeasureScene(GeoBaseDataModel const& model, int activeSection, int activePoint);
// The surface above and below the outline of the reference plane, with the values of its highest and lowest point.
SceneContent ResultScene(GeoBaseDataModel const& model, UnitAndResolutionHandler const& units);

}  // namespace Kavrel::Orvo::GeoBase
