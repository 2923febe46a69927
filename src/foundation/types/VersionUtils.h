#pragma once

#include <QString>

namespace Kavrel::Orvo::VersionUtils {

// Whether this version of the application opens a file that the other version wrote: one of the same or an older
// version, compared number by number as far as both go. A text that does not begin with a dotted number is accepted; an
// empty one throws.
bool IsCompatible(QString const& baseVersion, QString const& compatibleWithVersion);

}  // namespace Kavrel::Orvo::VersionUtils
