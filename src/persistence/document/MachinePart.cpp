#include "persistence/document/MachinePart.h"

#include "persistence/document/GeoBasePart.h"
#include "persistence/document/HorizontalShaftPart.h"
#include "persistence/document/PulvoPart.h"
#include "persistence/document/StraightnessPart.h"
#include "persistence/document/TremoraPart.h"
#include "persistence/document/ValuesPart.h"
#include "persistence/document/VibPart.h"

namespace Kavrel::Orvo {

void DescribeXml(XmlTable<MachinePart>&) {}

void DescribeXml(XmlTypes<MachinePart>& types) {
  types.Add<HorizontalShaftPart>("Kavrel.Orvo.Serialization.HorizontalShaftPart");
  types.Add<StraightnessPart>("Kavrel.Orvo.Serialization.StraightnessPart");
  types.Add<ValuesPart>("Kavrel.Orvo.Serialization.ValuesPart");
  types.Add<GeoBasePart>("Kavrel.Orvo.Serialization.GeoBasePart");
  types.Add<VibPart>("Kavrel.Orvo.Serialization.VibPart");
  types.Add<PulvoPart>("Kavrel.Orvo.Serialization.PulvoPart");
  types.Add<TremoraPart>("Kavrel.Orvo.Serialization.TremoraPart");
  types.Add<CalibrationPart>("Kavrel.Orvo.Serialization.CalibrationPart");
}

}  // namespace Kavrel::Orvo
