#pragma once

#include "programs/shaft/softfoot/pages/SoftfootPageVM.h"

namespace Kavrel::Orvo::Shaft {

// The final values, in the program's value boxes.
class SoftfootResultPageVM : public SoftfootPageVM {
  Q_OBJECT
  Q_CLASSINFO("View", "Orvo/Softfoot/SoftfootResultPage.qml")
  QML_ELEMENT
  QML_UNCREATABLE("The program makes its pages")
  COMMAND(
      RemeasureCommand, [this] { Send(SoftfootFSMEvent::Measure); }, [this] { return CanRemeasure(); })

 public:
  using SoftfootPageVM::SoftfootPageVM;

  void OnEnter() override;

 private:
  char const* MessageKey() const override;
  bool CanRemeasure() const;
};

}  // namespace Kavrel::Orvo::Shaft
