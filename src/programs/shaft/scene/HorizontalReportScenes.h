#pragma once

#include "calculations/shaft/IOffsetAngle.h"
#include "scene/SceneContent.h"

// What the report's pictures of horizontal machines, trains and cardan shafts show; ImageGenerator draws it. The scene
// on the screen and the data model are not touched.
namespace Kavrel::Orvo::Shaft {

class ShaftDataModel;

// The whole row with its as-left result.
SceneContent ReportResultImage(ShaftDataModel const& model, Direction plane);
// The whole row with its dimensions. The caller fills in Label and Value of the inputs.
SceneContent ReportMachineImage(ShaftDataModel const& model);
// One machine of a train with its dimensions, beside its dimmed neighbour. A bad index gives the row without
// dimensions.
SceneContent ReportMachineImage(ShaftDataModel const& model, int machineIndex);
// The whole row from above.
SceneContent ReportSoftfootImage(ShaftDataModel const& model);
// One machine from above. A bad index gives an empty picture.
SceneContent ReportSoftfootImage(ShaftDataModel const& model, int machineIndex);

}  // namespace Kavrel::Orvo::Shaft
