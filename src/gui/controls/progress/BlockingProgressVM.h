#pragma once

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// Shown in a popup during work that the user has to wait for. The caller closes it.
class BlockingProgressVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Controls/BlockingProgressDialog.qml")
  NOTIFIED(QString, Label)
  NOTIFIED(int, Progress)  // percent
  NOTIFIED(Kavrel::Orvo::Command*, AbortCommand)
  NOTIFIED(bool, CanCancel, true)
};

}  // namespace Kavrel::Orvo
