// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// One live or result value in a box.
class ValueBoxVM : public ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("View models come from C++")
  NOTIFIED(double, Value)
};

// The same with a state, an enumeration of the program that shows it.
class ValueBoxWithStateVM : public ValueBoxVM {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("View models come from C++")
  NOTIFIED(int, State)
};

}  // namespace Kavrel::Orvo
