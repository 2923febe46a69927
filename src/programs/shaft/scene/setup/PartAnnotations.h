#pragma once

#include <QFlags>

#include "programs/shaft/scene/setup/ShaftSetupArranger.h"

namespace Kavrel::Orvo::Shaft {

// Middle asks for a part's own dimensions, and for those towards neighbours that show theirs. Left and Right ask for
// the dimension on that side in any case.
enum class EnabledAnnotation { None = 0, Left = 1, Right = 2, Middle = 4, All = 7 };
using EnabledAnnotations = QFlags<EnabledAnnotation>;

// The dimensions of the row's machines and couplings. `enabled` has one entry for each slot.
QList<Dimensions::Annotation> DeclareAnnotations(ShaftSetupArranger const& row,
                                                 QList<EnabledAnnotations> const& enabled);

// The prepare page shows three machines; a report picture shows one machine and the coupling after it.
QList<EnabledAnnotations> PrepareAnnotations(int slotCount, int firstMachine, bool showSDistances);
QList<EnabledAnnotations> ReportAnnotations(int slotCount, int machine, bool showSDistances);

}  // namespace Kavrel::Orvo::Shaft
