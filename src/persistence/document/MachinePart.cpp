#include "persistence/document/MachinePart.h"

#include "persistence/document/StraightnessPart.h"
#include "persistence/document/ValuesPart.h"

namespace Kavrel::Orvo {

void DescribeXml(XmlTable<MachinePart>&) {}

void DescribeXml(XmlTypes<MachinePart>& types) {
  types.Add<StraightnessPart>("Kavrel.Orvo.Serialization.StraightnessPart");
  types.Add<ValuesPart>("Kavrel.Orvo.Serialization.ValuesPart");
}

}  // namespace Kavrel::Orvo
