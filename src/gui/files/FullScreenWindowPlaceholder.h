#pragma once

#include <QRectF>

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// An empty popup that reserves the screen for a view of the operating system.
class FullScreenWindowPlaceholder : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Files/FullScreenPlaceholderView.qml")
  // In the window's coordinates; set by the view.
  NOTIFIED(QRectF, Area)
};

}  // namespace Kavrel::Orvo
