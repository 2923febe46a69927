#pragma once

#include <QString>
#include <optional>

#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo {

// Measurement files carry their program as a tag among others: "@" and the member's name.
QString ToTag(ProgramType program);
// The program that a tag names; empty for any other tag.
std::optional<ProgramType> AsProgramType(QStringView tag);

QString ToSceneName(ProgramType program);
// Programs that load quickly: the session waits a shorter time before it shows them.
bool IsFastLoading(ProgramType program);

}  // namespace Kavrel::Orvo
