#pragma once

#include "programs/shaft/softfoot/pages/SoftfootPageVM.h"

namespace Kavrel::Orvo::Shaft {

// The final values, in the program's value boxes.
class SoftfootResultPageVM : public SoftfootPageVM {
  Q_OBJECT
  VIEW("Orvo/Softfoot/SoftfootResultPage.qml")
  // There is no result yet, and feet can still be measured.
  NOTIFIED_READONLY(bool, IsUnfinished)
  COMMAND(
      RemeasureCommand, [this] { Send(SoftfootFSMEvent::Measure); }, [this] { return CanRemeasure(); })

 public:
  using SoftfootPageVM::SoftfootPageVM;

  void OnEnter() override;

 private:
  char const* MessageKey() const override;
  bool HasResult() const;
  bool CanRemeasure() const;
  void OnLockedChanged();
};

}  // namespace Kavrel::Orvo::Shaft
