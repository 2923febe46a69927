#pragma once

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo::Shaft {

// The value of one foot, shown beside it in the scene.
class SoftfootValueBoxVM : public VM {
  Q_OBJECT
  FOR_VIEWS

 public:
  // Blocked: selected, and waiting for the noise level.
  enum class FootState { Measuring, Done, Blocked, Inactive, Selectable };
  Q_ENUM(FootState)

  SoftfootValueBoxVM(int index, QString name) : Index(index), Name(std::move(name)) {}

  int const Index;
  QString const Name;  // "M1"

 private:
  Q_PROPERTY(int Index MEMBER Index CONSTANT)
  Q_PROPERTY(QString Name MEMBER Name CONSTANT)
  NOTIFIED(double, Value, NAN)
  NOTIFIED(FootState, State, FootState::Selectable)
};

}  // namespace Kavrel::Orvo::Shaft
