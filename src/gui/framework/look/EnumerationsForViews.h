#pragma once

#include <QtQml/qqml.h>

#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo::EnumerationsForViews {
Q_NAMESPACE
QML_FOREIGN_NAMESPACE(Kavrel::Orvo)
QML_NAMED_ELEMENT(Enum)
}  // namespace Kavrel::Orvo::EnumerationsForViews
