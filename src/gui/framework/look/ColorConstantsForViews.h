#pragma once

#include <QtQml/qqml.h>

#include "foundation/types/ColorConstants.h"

namespace Kavrel::Orvo {

struct ColorConstantsForViews {
  Q_GADGET
  // With its namespace, or the linter does not find the colours.
  QML_FOREIGN(Kavrel::Orvo::ColorConstants)
  QML_NAMED_ELEMENT(ColorConstants)
  QML_SINGLETON
};

}  // namespace Kavrel::Orvo
