#pragma once

#include <memory>

#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo {
class Session;
struct HorizontalShaftPart;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Shaft {

ShaftAppMode AppModeOf(ProgramType program);

// The session's part in its current form, or a new one with the machines of the app mode. Throws
// std::invalid_argument for a stored part that is no row of machines and couplings.
std::shared_ptr<HorizontalShaftPart> GetSessionPart(Session& session, ShaftAppMode mode);

}  // namespace Kavrel::Orvo::Shaft
