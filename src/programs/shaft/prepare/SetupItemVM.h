#pragma once

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo::Shaft {

// The heading of a machine or coupling on the prepare page, beside its "+" button.
class SetupItemVM : public VM {
  Q_OBJECT
  FOR_VIEWS
  // Machine i is 2i, coupling i is 2i + 1.
  NOTIFIED(int, Slot)
  // Empty for a coupling.
  NOTIFIED(QString, Letter)
  NOTIFIED(QString, Name)
  NOTIFIED(QString, Detail)
};

}  // namespace Kavrel::Orvo::Shaft
