#pragma once

#include <QString>

#include "foundation/types/Enumerations.h"
#include "programs/shaft/model/ShaftSuperState.h"

namespace Kavrel::Orvo::Shaft {

// The place in the manual that explains a page, with the current measuring method and result table. Empty for a step
// without a page.
QString ShaftBookmark(ShaftSuperState step, ShaftAppMode mode, MeasurementMethod method, ResultViewTypes table);

}  // namespace Kavrel::Orvo::Shaft
